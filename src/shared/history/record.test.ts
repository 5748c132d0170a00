/*
 * Checks how a stored interview reads in a list: the cell for its score, the label of its round
 * and the line on its status. The score cases each lay a few differences over one completed live
 * interview, so a row names just what sets it apart. Round labels and status texts need only two
 * fields, which their tables pass directly.
 */
import { expect, test } from 'vitest';
import type { InterviewRecord, InterviewStatus } from '#shared/api/interview';
import { historyRoundLabel, scoreCell, statusText } from './record';

const LIVE: InterviewRecord = {
  id: 'i1',
  userId: 'u1',
  mode: 'LIVE',
  status: 'COMPLETED',
  startedAt: '2026-12-26T07:30:00.000Z',
  endedAt: null,
  durationSeconds: 600,
  company: '远山科技',
  position: '前端工程师',
  round: '一面',
  _count: { qaRecords: 2 },
};
const mode = 'PRACTICE';

// Only the listed keys are compared. The practice score shows both sides of rounding: the text is
// "60" while `score` stays 59.6. A score of 0 must still count as a score, not as a missing one.
test.each<[string, Partial<InterviewRecord>, object]>([
  ['a live score', { report: { overallScore: 85 } }, { text: '8.5' }],
  ['a score of nought', { report: { overallScore: 0 } }, { text: '0.0' }],
  ['a practice score', { mode, report: { overallScore: 59.6 } }, { text: '60', score: 59.6 }],
  ['questions without a review', {}, { kind: 'review-pending' }],
  ['an interview that runs', { status: 'IN_PROGRESS' }, { text: '···' }],
  ['no questions', { _count: { qaRecords: 0 } }, { text: '···' }],
  ['a review without a score', { report: { overallScore: null } }, { text: '···' }],
  ['a practice without a report', { mode }, { text: '—' }],
  [
    'a first practice',
    { mode, isFirstPractice: true, report: { overallScore: 40 } },
    { kind: 'first-practice' },
  ],
  [
    'a first practice without answers',
    { mode, isFirstPractice: true, report: { overallScore: 0, noAnswers: true } },
    { text: '未作答' },
  ],
])('the score cell of %s', (_, differences, cell) => {
  expect(scoreCell({ ...LIVE, ...differences })).toMatchObject(cell);
});

// With nothing behind the lead, cutting it would leave an empty label, so the whole round comes
// back.
test.each([
  ['PRACTICE', '模拟面试 · 一面', '一面'],
  ['PRACTICE', '模拟练习·综合', '综合'],
  ['PRACTICE', '模拟练习 · ', '模拟练习 · '],
  ['LIVE', '模拟面试 · 一面', '模拟面试 · 一面'],
] as const)('a %s round "%s" is labelled "%s"', (mode, round, label) => {
  expect(historyRoundLabel({ mode, round })).toBe(label);
});

// Minutes are rounded down: 179 / 60 is 2.98 and reads as 2, while 59 gives 0 and gets a text of
// its own.
test.each([
  ['COMPLETED', 59, '已结束 · 不足1分钟'],
  ['COMPLETED', 60, '1分钟'],
  ['COMPLETED', 179, '2分钟'],
  ['CANCELLED', 600, '已取消'],
  ['ARCHIVED', 600, '状态待确认'],
])('%s after %i s reads "%s"', (status, durationSeconds, text) => {
  expect(statusText({ status: status as InterviewStatus, durationSeconds })).toBe(text);
});
