/*
 * Checks which card a failed launch leads to, with its buttons and its texts. The table covers the
 * choice of card, including failures that match more than one rule, and the tests after it cover
 * the wording.
 */
import { expect, test } from 'vitest';
import type { InterviewStartFailure } from '#shared/interview/start-failure';
import { conflictStartedText, failureCardCopy, startFailureCard } from './start-failure-card';

/**
 * Combined below with a message that has a rule of its own, to show that the message is looked at
 * first.
 */
const elsewhere = { errorCode: 'INTERVIEW_ACTIVE_ELSEWHERE', status: 409 };

test.each<[Partial<InterviewStartFailure>, string]>([
  [{ ...elsewhere, message: 'INTERVIEW_CREATE_PENDING' }, 'fallback retry contact'],
  [{ ...elsewhere, takeoverInterviewId: 'i' }, 'elsewhere start-here contact'],
  [{ errorCode: 'TAKEOVER_TARGET_CHANGED' }, 'elsewhere retry contact'],
  [{ message: 'INTERVIEW_PREVIOUS_ACTIVE' }, 'previous-active retry'],
  [{ status: 429 }, 'throttled retry contact'],
  [{ status: 401 }, 'login relogin'],
  [
    { message: 'KNOWLEDGE_NOT_READY:MODEL_NOT_READY' },
    'knowledge start-without-knowledge open-knowledge',
  ],
  [{ message: 'INTERVIEW_CREATE_UNCONFIRMED' }, 'network retry contact'],
  [{ message: 'INTERVIEW_AUDIO_FAILED' }, 'audio change-output contact'],
  [{}, 'fallback retry contact'],
])('%j is shown as %s', (failure, card) => {
  const { kind, primary, secondary } = startFailureCard(failure);
  // A missing second button joins as an empty string, and `trim` removes the space it leaves.
  expect([kind, primary, secondary].join(' ').trim()).toBe(card);
});

test('the daily limit does not promise that another try will do', () => {
  // The status alone would give the `throttled` card; the error code has to win.
  const card = startFailureCard({ status: 429, errorCode: 'INTERVIEW_DAILY_LIMIT' });
  expect([card.kind, failureCardCopy(card).description]).toEqual([
    'fallback',
    '今天能开始的面试场次已经用完了，北京时间明天 0 点后可以再开。',
  ]);
});

test('a conflict says where the other session runs, and since when', () => {
  // Months count from 0, so this is the 9th of March in local time, and 21:05 is expected in
  // whichever zone the test runs.
  const startedAt = new Date(2026, 2, 9, 21, 5).toISOString();
  const conflict = { deviceClass: 'web', mode: 'LIVE', startedAt } as const;
  // Looks at the same start from 22:00 on the given day of March.
  const on = (day: number) => conflictStartedText(conflict, new Date(2026, 2, day, 22).getTime());
  expect(failureCardCopy(startFailureCard({ ...elsewhere, conflict })).title).toBe(
    '这个账号正在网页版面试中',
  );
  expect([9, 10, 11].map(on)).toEqual([
    '那一场 21:05 开始',
    '昨天 21:05 开始',
    '3月9日 21:05 开始',
  ]);
});
