import * as v from 'valibot';
import {
  type PageStorage,
  readStoredJson,
  removeStored,
  tryToStore,
} from '#shared/base/page-storage';

/** Says which scheduled round the interview is, so that its end can ask for that round's result. */
const SCHEDULE_LIVE_KEY = 'qv:schedule-live';
const SCHEDULE_LIVE_MAX_AGE_MS = 6 * 3_600_000;

const marker = v.object({ scheduleId: v.string(), ownerId: v.string(), at: v.number() });

/** Without a round, removes that of an interview whose end this window has never heard of. */
export function writeScheduleLiveMarker(
  storage: PageStorage,
  scheduleId: string | undefined,
  ownerId: string,
  nowMs: number,
): void {
  if (scheduleId === undefined) removeStored(storage, SCHEDULE_LIVE_KEY);
  else tryToStore(storage, SCHEDULE_LIVE_KEY, JSON.stringify({ scheduleId, ownerId, at: nowMs }));
}

/** The round that this user has just been interviewed in; it is handed out once. */
export function consumeScheduleLiveMarker(
  storage: PageStorage,
  ownerId: string,
  nowMs: number,
): string | null {
  const stored = readStoredJson(storage, SCHEDULE_LIVE_KEY);
  removeStored(storage, SCHEDULE_LIVE_KEY);
  if (!v.is(marker, stored) || stored.ownerId !== ownerId) return null;
  return nowMs - stored.at <= SCHEDULE_LIVE_MAX_AGE_MS ? stored.scheduleId : null;
}
