/*
 * Checks which number and name `nextRound` proposes after the rounds that a job already has. `job`
 * builds those rounds from a list of names, one day apart, and the cases vary names, order, ties
 * and status.
 */
import { expect, test } from 'vitest';
import type { ScheduleStatus } from './round';
import { nextRound, presetRoundNo } from './round-names';
import { fakeRound } from './testing/fake-round';

/** The rounds of a job, day after day, with the numbers that the form gives them. */
const job = (names: string) =>
  names.split(', ').map((roundLabel, day) => {
    // "技术面" is no preset, so it gets 1, like a form left as it was.
    return fakeRound(`${10 + day} 10:00`, { roundLabel, roundNo: presetRoundNo(roundLabel) ?? 1 });
  });

test.each([
  ['一面, 二面, HR 面', '四面'],
  ['三面, HR 面', '五面'],
  ['HR 面, 一面', '二面'],
  ['笔试', '一面'],
  ['笔试, 一面', '二面'],
  ['一面, 在线测评', '二面'],
  ['群面, 一面', '二面'],
  ['一面, 交叉面, 终面', '四面'],
  ['复试', '三面'],
  ['HR 初面, 二面 · 技术面', '三面'],
  ['一面, 二面, 主管面', '四面'],
  ['业务二面（主管面）', '三面'],
  ['技术面, 技术面', '三面'],
])('after %s comes %s', (names, next) => {
  // Reversed, so that the right answer depends on `nextRound` sorting by start. "三面, HR 面" counts
  // 3, then one more, and proposes 5.
  expect(nextRound(job(names).reverse()).roundLabel).toBe(next);
});

test('a round without a word that is known tells its number', () => {
  const after = (roundNo: number, roundLabel: string | null = null) =>
    nextRound([fakeRound('21 10:00', { roundNo, roundLabel })]);
  expect([nextRound([]), after(2), after(2, 'Round 2'), after(6, '六面'), after(20)]).toEqual([
    { roundNo: 1, roundLabel: '一面' },
    { roundNo: 3, roundLabel: '三面' },
    { roundNo: 3, roundLabel: '三面' },
    { roundNo: 7, roundLabel: '七面' },
    { roundNo: 20, roundLabel: '第 20 轮' },
  ]);
});

// The tie is broken by `roundNo`, 2 before the preset 5: "二面" counts 2 and "HR 面" makes it 3. The
// other way round it would end at 2 and propose "三面".
test('of two rounds at the same time, an “HR 面” is the later one', () => {
  const startAt = '2026-10-21T02:00:00.000Z';
  const together = job('HR 面, 二面').map((round) => ({ ...round, startAt }));
  expect(nextRound(together).roundLabel).toBe('四面');
});

test.each<ScheduleStatus>(['CANCELLED', 'RESCHEDULED', 'NO_SHOW'])(
  'a round that is %s doesn’t count',
  (status) => {
    const second = fakeRound('12 10:00', { roundLabel: '二面', status });
    expect(nextRound([...job('一面'), second]).roundLabel).toBe('二面');
  },
);
