import { clamp } from '#shared/base/clamp';

export const PRACTICE_LEVEL_INTERVAL_MS = 100;
/** A quiet room; the meter shows nothing below it. */
const FLOOR_DB = -60;

export interface PracticeSpeechEvent {
  active: boolean;
  /** Since the practice began to listen. */
  atMs: number;
}

export interface PracticeLevelEvent {
  level: number;
}

export interface PracticeCaptureErrorEvent {
  code: string;
}

/** A level from 0 to 1 that rises as the ear hears it: by decibels. */
export function micLevelFromRms(rms: number): number {
  if (!Number.isFinite(rms) || rms <= 0) return 0;
  const db = 20 * Math.log10(rms);
  return clamp((db - FLOOR_DB) / -FLOOR_DB, 0, 1);
}

/** Says yes the first time, and then whenever so long has passed since its last yes. */
export function createLevelThrottle(intervalMs: number): (nowMs: number) => boolean {
  let lastMs = Number.NEGATIVE_INFINITY;
  return (nowMs) => {
    if (nowMs - lastMs < intervalMs) return false;
    lastMs = nowMs;
    return true;
  };
}
