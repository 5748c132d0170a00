import { session } from 'electron';
import type { Clock } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';

/** One click often changes several entries, and a page's change takes a moment to reach the shell. */
const WRITE_DELAY_MS = 100;

/** What the shell still holds in its memory would die with the core. */
export function writePageStorage(): void {
  session.defaultSession.flushStorageData();
}

/**
 * Gives a way to ask for a write a moment later. Who asks while one is due may come too late for it,
 * so that there is another a moment after the last of them.
 */
export function writeSoon(clock: Clock, write: () => void): () => void {
  const first = new Timer(clock);
  const last = new Timer(clock);
  return () => (first.isSet || last.isSet ? last : first).set(WRITE_DELAY_MS, write);
}
