import { expect, test, vi } from 'vitest';
import { ApiFailure } from '#shared/api/failure';
import { stopTime } from '../testing/stop-time';
import { doOnce } from './do-once';

test('what may have been done waits for a line before it is tried again, and isn’t done twice', async () => {
  const pass = stopTime();
  const done: string[] = [];
  let isLineDead = true;
  const overTheLine = async <Reply>(reply: Reply): Promise<Reply> => {
    if (isLineDead) throw new ApiFailure('network');
    return reply;
  };
  const send = () => overTheLine(done.push('done') && 'done');
  const press = () =>
    doOnce({ press: 1 }, send, () => overTheLine(done[0])).catch(({ kind }) => kind);

  for (const _ of ['first', 'second']) {
    const outcome = vi.fn();
    void press().then(outcome);
    await pass(10_000);
    expect(outcome.mock.calls).toEqual([['network']]);
  }
  isLineDead = false;
  expect([await press(), done]).toEqual(['done', ['done']]);
});
