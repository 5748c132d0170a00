import type { Clock } from '#shared/time/clock';

export const CHUNK_MS = 20;
/** A program that is later than this is not given the time between. */
const LONGEST_DELAY_MS = 100;

/** Calls `hear` for each chunk of time once it has passed, until the returned end is called. */
export function listen(clock: Clock, hear: (beginMs: number) => void): () => void {
  let beginMs = clock.now();
  let open = true;
  let timer = clock.setTimeout(catchUp, CHUNK_MS);

  function catchUp(): void {
    const now = clock.now();
    const late = now - beginMs - LONGEST_DELAY_MS;
    if (late > 0) beginMs += Math.ceil(late / CHUNK_MS) * CHUNK_MS;
    for (; open && beginMs + CHUNK_MS <= now; beginMs += CHUNK_MS) hear(beginMs);
    if (open) timer = clock.setTimeout(catchUp, Math.max(0, beginMs + CHUNK_MS - clock.now()));
  }

  return () => {
    open = false;
    clock.clearTimeout(timer);
  };
}
