import { setTimeout as wait } from 'node:timers/promises';
import { afterAll } from 'vitest';

/*
 * A toast outlives its test by seconds and is drawn anew with every frame, for which it needs a page.
 * So there are no more frames, and what has begun gets some turns to end. On a busy machine a time
 * alone might pass in a single one.
 */
afterAll(async () => {
  Object.assign(globalThis, { requestAnimationFrame: () => 0 });
  for (let turn = 0; turn < 10; turn++) await wait(10);
});
