export const PREFLIGHT_OUTCOMES = [
  'pass',
  'pass-after-retry',
  'late-pass',
  'slow',
  'fail-http',
  'fail-network',
  'fail-auth',
] as const;

export const PREFLIGHT_DURATION_BUCKETS = [
  'under-1s',
  '1-3s',
  '3-5s',
  '5-10s',
  'over-10s',
] as const;

/** The outcome of one check before an interview: no user data, no text. */
export interface PreflightReport {
  check: 'server' | 'account';
  result: (typeof PREFLIGHT_OUTCOMES)[number];
  duration: (typeof PREFLIGHT_DURATION_BUCKETS)[number];
}
