import { session } from 'electron';
import type { Clock } from '#shared/time/clock';

/** One click often changes several entries, and a page's change takes a moment to reach the shell. */
const WRITE_DELAY_MS = 100;

/** What the shell still holds in its memory would die with the core. */
export function writePageStorage(): void {
  session.defaultSession.flushStorageData();
}

/** Gives a way to ask for a write a moment later. Whoever asks until then shares it. */
export function writeSoon(clock: Clock, write: () => void): () => void {
  let isDue = false;
  return () => {
    if (isDue) return;
    isDue = true;
    clock.setTimeout(() => {
      isDue = false;
      write();
    }, WRITE_DELAY_MS);
  };
}
