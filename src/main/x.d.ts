/**
 * Declares a literal type and two string constants, without their values.
 */
export type Q = 1;
export declare const d: string;
export declare const z: string;
