/*
 * Checks recentRow case by case: each row of the table lays a few facts over one base interview
 * and names the parts of the result that matter.
 */
import { expect, test } from 'vitest';
import type { InterviewRecord } from '#shared/api/interview';
import { recentRow } from './recent-interviews-model';

/**
 * Starts at 04:00 UTC, which is still 7 March in time zones from UTC-4 eastwards; further west the
 * expected date would differ.
 */
const INTERVIEW: InterviewRecord = {
  id: '6f1c',
  userId: 'u1',
  mode: 'LIVE',
  status: 'COMPLETED',
  startedAt: '2026-03-07T04:00:00.000Z',
  endedAt: null,
  durationSeconds: null,
  company: '云杉智造',
  position: '前端工程师',
  round: '一面',
};

const reviewed = (overallScore: number | null) => ({ report: { overallScore } });

// 80 and 79 pin the border of the high tier, and 0 against null proves that the lowest score is
// still a score.
test.each<[string, Partial<InterviewRecord>, object]>([
  ['without a review', {}, { initial: '云', date: '2026/3/7', score: undefined }],
  ['without a company', { company: '' }, { initial: '前', company: '未指定公司' }],
  ['that went well', reviewed(80), { score: { text: '8.0 分', tier: 'high' } }],
  ['that went so-so', reviewed(79), { score: { text: '7.9 分', tier: 'middle' } }],
  ['that went badly', reviewed(0), { score: { text: '0.0 分', tier: 'low' } }],
  ['whose review gave no score', reviewed(null), { score: undefined }],
  [
    'that was the first practice',
    { ...reviewed(35), isFirstPractice: true },
    { score: { text: '第一场' } },
  ],
  ['of an unknown day', { startedAt: 'yesterday' }, { date: '' }],
])('the row of an interview %s', (_, facts, row) => {
  // toMatchObject ignores properties a case doesn't list.
  expect(recentRow({ ...INTERVIEW, ...facts })).toMatchObject(row);
});
