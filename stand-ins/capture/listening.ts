import type { Clock } from '#shared/time/clock';

export const CHUNK_MS = 20;
/** A real device keeps no more than this for a program that is late; the rest is lost. */
const LONGEST_DELAY_MS = 1000;

/**
 * Calls `hear` for each chunk of time once it has passed, however late the timers are, until the
 * returned end is called or `hear` says that there is nothing more to hear.
 */
export function listen(clock: Clock, hear: (beginMs: number) => boolean): () => void {
  let beginMs = clock.now();
  let open = true;
  let timer = clock.setTimeout(catchUp, CHUNK_MS);

  function catchUp(): void {
    const late = clock.now() - beginMs - LONGEST_DELAY_MS;
    if (late > 0) beginMs += Math.ceil(late / CHUNK_MS) * CHUNK_MS;
    while (open && beginMs + CHUNK_MS <= clock.now()) {
      const chunkBeginMs = beginMs;
      beginMs += CHUNK_MS;
      open = hear(chunkBeginMs) && open;
    }
    if (open) timer = clock.setTimeout(catchUp, beginMs + CHUNK_MS - clock.now());
  }

  return () => {
    open = false;
    clock.clearTimeout(timer);
  };
}
