/*
 * Turns the time since the last action into a stage of idleness, and into whole seconds for the
 * server.
 */
import { clamp } from '#shared/base/clamp';

const PRACTICE_IDLE_REMIND_MS = 15 * 60_000;
const PRACTICE_IDLE_END_MS = 30 * 60_000;

/** The server refuses a larger figure. */
const LAST_ACTION_AGO_MAX_SECONDS = 7200;

export function practiceIdleStage(lastActionAtMs: number, nowMs: number) {
  const idleMs = nowMs - lastActionAtMs;
  // The longer limit is tested first: 20 minutes give "remind", exactly 30 give "end".
  if (idleMs >= PRACTICE_IDLE_END_MS) return 'end';
  return idleMs >= PRACTICE_IDLE_REMIND_MS ? 'remind' : 'active';
}

export function lastActionAgoSeconds(lastActionAtMs: number, nowMs: number): number {
  const seconds = Math.round((nowMs - lastActionAtMs) / 1000);
  // A last action later than nowMs counts as 0.
  return clamp(seconds, 0, LAST_ACTION_AGO_MAX_SECONDS);
}
