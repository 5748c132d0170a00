import type { Clock } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';

/** Windows lets a key be held for about a second, at most, before it repeats it. */
const FIRST_REPEAT_MS = 1200;

/** Then it does so some 30 times a second, which no hand does. */
const NEXT_REPEAT_MS = 200;

/**
 * Windows repeats a shortcut that is held, and nothing tells a repeat from a press. So the first one
 * acts at once, and one that follows soon only if it stays alone: repeats come in a row.
 */
export function oncePerPress(act: () => void, clock: Clock): () => void {
  const following = new Timer(clock);
  let lastMs = Number.NEGATIVE_INFINITY;
  return () => {
    const isFirst = clock.now() - lastMs > FIRST_REPEAT_MS;
    lastMs = clock.now();
    if (isFirst) act();
    else following.set(NEXT_REPEAT_MS, following.isSet ? () => {} : act);
  };
}
