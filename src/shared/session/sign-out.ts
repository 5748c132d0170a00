/** "logout": the person wanted it. "forced": the server has ended the session. */
export const SIGN_OUT_REASONS = ['logout', 'forced'] as const;

export type SignOutReason = (typeof SIGN_OUT_REASONS)[number];
