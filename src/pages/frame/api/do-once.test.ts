/*
 * Puts `doOnce` through three failures that leave open whether the work was done: no network, a
 * 500 and a 404 from a page. Two presses fail while the trouble lasts, and a third, after it, must
 * find what the first one did.
 */
import { expect, test, vi } from 'vitest';
import { ApiFailure } from '#shared/api/failure';
import { stopTime } from '../testing/stop-time';
import { doOnce } from './do-once';

test.each([
  new ApiFailure('network'),
  new ApiFailure({ status: 500, body: null }),
  new ApiFailure({ status: 404, body: undefined, isPage: true }),
])(
  'what may have been done isn’t done twice while the server can’t tell: $message',
  async (failure) => {
    const pass = stopTime();
    const done: string[] = [];
    let isInTrouble = true;
    const fromServer = async <Reply>(reply: Reply): Promise<Reply> => {
      if (isInTrouble) throw failure;
      return reply;
    };
    // `push` gives the new length, never 0, so the work is noted before `fromServer` may throw:
    // done, with its reply lost.
    const send = () => fromServer(done.push('done') && 'done');
    const press = () =>
      doOnce({ press: 1 }, send, () => fromServer(done[0])).catch((error) => error);

    for (const _ of ['first', 'second']) {
      const outcome = vi.fn();
      void press().then(outcome);
      await pass(10_000);
      expect(outcome.mock.calls).toEqual([[failure]]);
    }
    isInTrouble = false;
    // One 'done' after three presses: only the first has sent anything.
    expect([await press(), done]).toEqual(['done', ['done']]);
  },
);
