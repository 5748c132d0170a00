import { type PageStorage, readStored, tryToStore } from '#shared/base/page-storage';
import { DAY_MS } from '#shared/time/local-time';

const POST_INTERVIEW_HINT_GAP_MS = 7 * DAY_MS;

/**
 * Whether this user may be asked now; if so, the next week is spent, whatever they do with it.
 * A clock that was set back never lets it be asked twice.
 */
export function claimPostInterviewHint(
  storage: PageStorage,
  userId: string,
  nowMs: number,
): boolean {
  const key = `qv-fb-post-interview-hint:${userId}`;
  const shownAtMs = Number(readStored(storage, key) ?? Number.NaN);
  if (Number.isFinite(shownAtMs) && nowMs - shownAtMs < POST_INTERVIEW_HINT_GAP_MS) return false;
  tryToStore(storage, key, String(nowMs));
  return true;
}
