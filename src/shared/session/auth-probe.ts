import { failureStatus } from '#shared/api/failure-status';

/** So long people look at the first screen while a slow server thinks about their session. */
export const AUTH_PROBE_MAX_WAIT_MS = 8_000;
/** A session that could not be checked is checked once more. */
export const AUTH_PROBE_RETRY_MS = 15_000;

/** "kept": the check failed in a way that says nothing about the session. */
type AuthProbeOutcome = 'ok' | 'kept' | 'signed-out';

export interface AuthProbe {
  /** Asks the server for something that only a signed-in user gets. */
  probe(): Promise<unknown>;
  token(): string | null;
  isLoggedIn(): boolean;
  onUnauthorized(errorCode?: string): void;
}

function isUnauthorizedError(error: unknown): boolean {
  return failureStatus(error) === 401;
}

/** Checks that a stored session still counts, without locking anybody out on a bad connection. */
export async function runAuthProbe(session: AuthProbe): Promise<AuthProbeOutcome> {
  const probed = session.token();
  try {
    await session.probe();
    return session.isLoggedIn() ? 'ok' : 'signed-out';
  } catch (error) {
    if (!session.isLoggedIn()) return 'signed-out';
    // A token that was replaced while the question was under way may well be refused.
    if (!isUnauthorizedError(error) || session.token() !== probed) return 'kept';
    const { errorCode } = error as { errorCode?: string };
    session.onUnauthorized(errorCode);
    return 'signed-out';
  }
}
