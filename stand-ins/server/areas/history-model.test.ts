/*
 * Checks what reviewOf makes of a person's own words, of mere advice and of quoted notes. The
 * helper round builds a stored round; without an answer it takes what answerTo gives for null,
 * which must count as advice. NURSE is the baseline that the first two tests share.
 */
import { expect, test } from 'vitest';
import { answerTo } from './answers-model';
import { reviewOf } from './history-model';

const round = (questionText: string, aiAnswer = answerTo(questionText, null)) => ({
  id: questionText,
  interviewId: 'interview',
  roundNumber: 1,
  questionText,
  aiAnswer,
  sourceType: 'voice' as const,
  createdAt: '2026-03-01T08:00:00.000Z',
});

const NURSE = [
  round('家属情绪很激动，你会怎么处理？', '我先请他坐下，听他说完，再请医生一起说明。 [K1]'),
  round('你能接受倒班吗？', '可以，我现在也是三班倒。 [K2]'),
];

test('plain answers of any trade make a good interview, which is measured by no other trade', () => {
  // The first answer opens with a short sentence and has an order of steps, 82; the second has
  // only the short sentence, 76. Their mean is 79.
  const { overallScore, dimensionScores } = reviewOf(NURSE);
  expect(overallScore).toBeGreaterThan(75);
  expect(dimensionScores).toMatchObject({ technicalDepth: null, projectExperience: null });
});

test('mere advice is worth preparing first, gets no marks, and lowers none', () => {
  const asked = [
    round('你对薪资有什么期望？'),
    round('你有什么优点？', `换一种讲法。\n\n${answerTo('你有什么优点？', null)}`),
  ];
  const { overallScore, weaknesses } = reviewOf([...NURSE, ...asked]);
  expect(overallScore).toBe(reviewOf(NURSE).overallScore);
  // Advice comes before the briefest answer, and its missing score reads as undefined here.
  expect(weaknesses?.map(({ question, score }) => [question, score])).toEqual([
    ['你对薪资有什么期望？', undefined],
    ['你有什么优点？', undefined],
    ['你能接受倒班吗？', expect.any(Number)],
  ]);
  expect(reviewOf(asked)).toMatchObject({ overallScore: null, strengths: [] });
});

test.each(['每月 3 号前关账，原来要 9 天，现在 5 天。', '每周暂估入库'])(
  '"%s" in the person’s own notes is what they can say',
  (passage) => {
    const question = '月结怎么做？';
    const shown = `你的资料里相近的一段：\n\n${passage}`;
    for (const answer of [shown, `换一种讲法。\n\n${shown}`])
      expect(reviewOf([round(question, answer)])).toEqual(reviewOf([round(question, passage)]));
  },
);
