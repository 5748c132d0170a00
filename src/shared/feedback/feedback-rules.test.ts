/*
 * Checks with small tables how raw capabilities, the hash of a page and a stored streak are read,
 * odd input included.
 */
import { expect, test } from 'vitest';
import { FEEDBACK_CAPS_OFF, normalizeFeedbackCapabilities } from './capabilities';
import { feedbackEntryAllowed, moduleForPath, pathFromHash } from './paths';
import { parseDismissStreak } from './rating';

const ALL = { v2: true, satisfaction: true, unreadReplies: 2, showcase: true };

// A value of the wrong type counts as off or as 0. With v2 off, only satisfaction keeps what was
// sent.
test.for([
  [{ ...ALL, unreadReplies: 2.9 }, ALL],
  [
    { ...ALL, v2: 'yes' },
    { ...FEEDBACK_CAPS_OFF, satisfaction: true },
  ],
  [
    { ...ALL, unreadReplies: '2' },
    { ...ALL, unreadReplies: 0 },
  ],
  [null, FEEDBACK_CAPS_OFF],
])('the capabilities %j are reduced, never refused', ([raw, read]) => {
  expect(normalizeFeedbackCapabilities(raw)).toEqual(read);
});

// "#/jobsx" shows that a prefix must match a whole segment, and "#History/9" that case and a
// missing slash don't matter.
test.for([
  ['#/practice/report/3?x=1', 'review', true],
  ['#/practice/sessions', 'practice', true],
  ['#/practice/session/abc', 'practice', false],
  ['#History/9', 'interview', true],
  ['#/jobsx', 'other', true],
  ['', 'other', true],
] as const)('feedback at %j is about %s', ([hash, module, isAllowed]) => {
  const pathname = pathFromHash(hash);
  expect(moduleForPath(pathname)).toBe(module);
  expect(feedbackEntryAllowed({ pathname, interviewActive: false })).toBe(isAllowed);
});

test('a stored streak is a whole number up to three', () => {
  // null gives 0 because Number(null) is 0, and 7 is capped at 3.
  expect(['2', '7', '2.5', '-1', 'x', null].map(parseDismissStreak)).toEqual([2, 3, 0, 0, 0, 0]);
});
