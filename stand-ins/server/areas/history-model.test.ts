import { expect, test } from 'vitest';
import { answerTo } from './answers-model';
import { reviewOf } from './history-model';

const round = (questionText: string, aiAnswer: string) => ({
  id: questionText,
  interviewId: 'interview',
  roundNumber: 1,
  questionText,
  aiAnswer,
  sourceType: 'voice' as const,
  createdAt: '2026-03-01T08:00:00.000Z',
});

test('a question with mere advice is worth preparing before one with an answer of one’s own', () => {
  const asked = '你有什么优点？';
  const { weaknesses } = reviewOf([
    round(asked, answerTo(asked, null)),
    round('你有什么缺点？', '我有时过于细致。'),
  ]);
  expect(weaknesses?.map(({ question }) => question)).toEqual([asked, '你有什么缺点？']);
});
