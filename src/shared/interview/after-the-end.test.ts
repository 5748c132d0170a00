/*
 * Checks the rules that take over once an interview has ended: when to ask why there were no
 * questions, when a review is still due, how a failed review is named and how the poll for it
 * stops. Two of the tables start from facts that give a yes and change one at a time, so each
 * further row proves a single condition. The poll runs on a fake clock, so its three minutes pass
 * without waiting.
 */
import { expect, test } from 'vitest';
import { ApiFailure } from '#shared/api/failure';
import { t } from '#shared/text/i18n';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { shouldAskNoQuestionReason, splitCheckList } from './no-question-reason';
import {
  afterTooFast,
  reviewFailureInputFrom,
  reviewFailureReasonFor,
  startReviewPoll,
} from './review-failure';
import { isReviewPending, readInterviewEndRouteState } from './review-prompt';

// The limit of 180 seconds is included, and 181 is already too long. An unknown duration doesn't
// count as short.
test.each([
  [{}, true],
  [{ durationSeconds: 181 }, false],
  [{ durationSeconds: null }, false],
  [{ questionCount: 1 }, false],
  [{ status: 'IN_PROGRESS' }, false],
])('a short interview without questions, but %j, is asked about: %s', (but, expected) => {
  const interview = { status: 'COMPLETED', questionCount: 0, durationSeconds: 180, ...but };
  expect(shouldAskNoQuestionReason(interview)).toBe(expected);
});

test('the advice on missing sound becomes a list; other texts do not', () => {
  expect(splitCheckList(t('floating.silence.noSoundBody'))).toEqual({
    lead: '请确认：',
    items: [
      '会议是在这台电脑上进行的；',
      '会议声音从电脑默认的扬声器或耳机播放；',
      '会议软件和电脑音量都没有静音。',
    ],
  });
  // Neither a plain sentence nor a lead with nothing behind it makes a list.
  expect(['没有声音。', '请确认：'].map(splitCheckList)).toEqual([null, null]);
});

test.each([
  [{}, true],
  [{ mode: 'PRACTICE' }, false],
  [{ status: 'IN_PROGRESS' }, false],
  [{ qaCount: 0 }, false],
  [{ hasReport: true }, false],
])('an ended interview with one answer, but %j, waits for its review: %s', (but, expected) => {
  const facts = { mode: 'LIVE', status: 'COMPLETED', qaCount: 1, hasReport: false, ...but };
  expect(isReviewPending(facts)).toBe(expected);
});

test('only a plain yes starts a review', () => {
  const states = [{ startReview: true }, { startReview: 'true' }, null];
  expect(states.map(readInterviewEndRouteState)).toEqual([{ startReview: true }, {}, {}]);
});

const refused = (status: number, body?: object) => new ApiFailure({ status, body });

// Being offline outweighs the status: the same 401 is "network" offline and "auth" online. The
// status also splits one error code, as EVALUATION_IN_PROGRESS is "too-fast" with 429 but "still"
// with 409.
test.each([
  ['still', new ApiFailure('timeout'), true],
  ['network', new ApiFailure('network'), true],
  ['network', refused(401), false],
  ['auth', refused(401), true],
  ['too-fast', refused(429, { errorCode: 'EVALUATION_IN_PROGRESS' }), true],
  ['still', refused(409, { errorCode: 'EVALUATION_IN_PROGRESS' }), true],
  ['again', refused(400, { message: 'LEASE_LOST' }), true],
  ['again', refused(502), true],
  ['failed', refused(400, { message: '没有问答' }), true],
  ['failed', new TypeError('ours'), true],
])('a review fails as "%s" for %s, online: %s', (reason, error, online) => {
  expect(reviewFailureReasonFor(reviewFailureInputFrom(error, online))).toBe(reason);
});

// "still" comes back with `pollDone` set although it went in unset; "network" comes back
// unchanged.
test.each([
  [undefined, { reason: 'again', pollDone: false }],
  ['too-fast', { reason: 'again', pollDone: false }],
  ['still', { reason: 'still', pollDone: true }],
  ['network', { reason: 'network', pollDone: false }],
] as const)('after the cooldown, %s becomes %j', (reason, expected) => {
  expect(afterTooFast(reason && { reason, pollDone: false })).toEqual(expected);
});

test.each([
  ['finds the review', 'found', ['found at look 3']],
  ['gives up after three minutes of failures', 'failed', ['gave up at look 12']],
  ['says nothing once it is stopped', 'stopped', []],
])('the poll %s', async (_what, third, expected) => {
  const clock = new FakeClock();
  const story: string[] = [];
  let looks = 0;
  const stop = startReviewPoll({
    clock,
    async hasReport() {
      // The first two looks find nothing, so the third decides how the story goes.
      if (++looks < 3) return false;
      // Looks 3 to 12 all throw here, which shows that a failed look doesn't end the poll.
      if (third === 'failed') throw new ApiFailure('network');
      // Stopped in the middle of a look, the poll must drop even the `true` that this look still
      // returns.
      if (third === 'stopped') stop();
      return true;
    },
    onReport: () => story.push(`found at look ${looks}`),
    onGiveUp: () => story.push(`gave up at look ${looks}`),
  });
  await clock.advance(180_000);
  // With `waiting` at 0, no timer outlives the poll, however it ended.
  expect({ story, waiting: clock.waiting }).toEqual({ story: expected, waiting: 0 });
});
