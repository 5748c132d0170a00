/** One thing that was measured, and what it should stay under. */
export interface Figure {
  readonly what: string;
  readonly value: number;
  readonly unit: string;
  readonly aim: number;
}

/** It runs alone, in the project's folder, with the core and the stand-ins built. */
export type Bench = () => Figure[] | Promise<Figure[]>;

export function lineOf({ what, value, unit, aim }: Figure): string {
  const measured = `${value.toFixed(1).padStart(7)} ${unit}`.padEnd(22);
  const verdict = value < aim ? '' : 'MISSED';
  return `${measured}${`aim ${aim}`.padEnd(9)}${verdict.padEnd(8)}${what}`;
}
