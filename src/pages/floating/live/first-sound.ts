/** A click or a notification's ping is shorter than this; a spoken word isn't. */
const SUSTAIN_MS = 300;
/** So much quiet, all told, may lie between the syllables. */
const MAX_GAP_MS = 100;

/** Gives a function that is fed levels, and says true from the first real sound on. */
export function createFirstSoundDetector(threshold: number) {
  let run: { startMs: number; quietMs: number } | undefined;
  let lastMs: number | undefined;
  let detected = false;

  return function feed(level: number, atMs: number): boolean {
    if (detected) return true;
    const sinceLastMs = atMs - (lastMs ?? atMs);
    const isReadable = Number.isFinite(level) && Number.isFinite(atMs);
    lastMs = isReadable ? atMs : undefined;
    if (!isReadable || sinceLastMs < 0) run = undefined;
    if (!isReadable) return false;

    if (level > threshold) {
      run ??= { startMs: atMs, quietMs: 0 };
      detected = atMs - run.startMs >= SUSTAIN_MS;
    } else if (run) {
      run.quietMs += sinceLastMs;
      if (run.quietMs > MAX_GAP_MS) run = undefined;
    }
    return detected;
  };
}
