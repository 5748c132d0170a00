import { isRecord } from '#shared/base/is-record';

/** Once a day is often enough that a session in use never runs out. */
export const REFRESH_AFTER_MS = 86_400_000;

/** When the server issued a token, as far as the token says it. */
function tokenIssuedAtMs(token: string): number | null {
  try {
    const payload = (token.split('.')[1] ?? '').replaceAll('-', '+').replaceAll('_', '/');
    const claims: unknown = JSON.parse(atob(payload));
    if (!isRecord(claims) || !Number.isFinite(claims.iat)) return null;
    return (claims.iat as number) * 1000;
  } catch {
    return null;
  }
}

export function shouldRefreshInBackground(
  token: string | null,
  refreshToken: string | null,
  nowMs: number,
): boolean {
  if (!token || !refreshToken) return false;
  const issuedAtMs = tokenIssuedAtMs(token);
  return issuedAtMs === null || nowMs - issuedAtMs >= REFRESH_AFTER_MS;
}

/** Whoever asks while the operation runs gets the result of that run. */
export function singleFlight<Result>(operation: () => Promise<Result>): () => Promise<Result> {
  let running: Promise<Result> | undefined;
  return () => {
    running ??= operation().finally(() => {
      running = undefined;
    });
    return running;
  };
}
