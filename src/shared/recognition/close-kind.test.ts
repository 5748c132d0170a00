/*
 * Checks by table and by example how close reasons and error texts are sorted into kinds, and what
 * of their counts reaches the report.
 */
import { expect, test } from 'vitest';
import { emptySttCloses, isSttTimeoutError, sttCloseKind, sttClosesInReport } from './close-kind';

// "close:40a1" fails the digits-only pattern, so it falls back to code 1000 and counts as "other",
// as a missing reason does.
test.each([
  ['close:1006', 'abnormal'],
  ['close:1000', 'other'],
  ['close:4001', 'providerError'],
  ['close:40a1', 'other'],
  ['task-failed-timeout:X', 'idleTimeout'],
  ['task-failed:X', 'providerError'],
  ['stream-b:10105', 'providerError'],
  ['stream-b-unstable', 'abnormal'],
  ['send-failed', 'sendFailed'],
  [undefined, 'other'],
])('a close with %s counts as %s', (reason, kind) => {
  expect(sttCloseKind(reason)).toBe(kind);
});

// A code that is no string is skipped, and the "r" in "timer outage" breaks the match.
test.each([
  ['TimedOut', undefined, true],
  [7, 'no audio within 3000ms', true],
  ['E', 'timer outage', false],
])('the error %s (%s) is a time-out: %s', (code, message, expected) => {
  expect(isSttTimeoutError(code, message)).toBe(expected);
});

test('the report names the kinds that happened, capped and in their order', () => {
  const closes = { ...emptySttCloses(), other: 150_000, abnormal: 2 };
  // Compared as a string because toEqual would ignore the order of keys.
  expect(JSON.stringify(sttClosesInReport(closes))).toBe('{"abnormal":2,"other":100000}');
  expect(sttClosesInReport(emptySttCloses())).toBeUndefined();
  expect(sttClosesInReport(closes, false)).toBeUndefined();
});
