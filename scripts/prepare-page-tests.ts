import console from 'node:console';
import { setTimeout as wait } from 'node:timers/promises';
import { configure } from '@testing-library/dom';
import { afterAll } from 'vitest';

// A machine that runs all tests at once may take longer than a second to draw what they wait for.
configure({ asyncUtilTimeout: 4000 });

/*
 * Like a browser, the page environment writes down every request that fails, and many tests let
 * requests fail. Its console is the runtime's own, so the one of the tests and of the code under
 * test still speaks.
 */
console.error = () => {};

/*
 * A toast outlives its test by seconds and is drawn anew with every frame, for which it needs a page.
 * So there are no more frames, and what has begun gets some turns to end. On a busy machine a time
 * alone might pass in a single one.
 */
afterAll(async () => {
  Object.assign(globalThis, { requestAnimationFrame: () => 0 });
  for (let turn = 0; turn < 10; turn++) await wait(10);
});
