/*
 * Checks three readings of a refused launch: the copy key for the session elsewhere, the words for
 * when it began, and whether the refusal was a takeover. The rows hold raw reply data, so parsing
 * and choosing are tested together.
 */
import { expect, test } from 'vitest';
import { conflictCopyKey, conflictStartedAt, readConflictInfo } from '#shared/interview/conflict';
import { takenOverFromBody } from '#shared/interview/takeover';

// An unknown device such as `fridge` is dropped and leaves only the mode; the unreadable date
// leaves no field at all. Both end in `unknown`.
test.each([
  { activeDeviceClass: 'web', activeMode: 'LIVE', key: 'webLive' },
  { activeDeviceClass: 'desktop', activeMode: 'PRACTICE', key: 'desktopPractice' },
  { activeDeviceClass: 'mobile', activeMode: 'PRACTICE', key: 'mobilePractice' },
  { activeDeviceClass: 'mobile', activeMode: 'LIVE', key: 'unknown' },
  { activeDeviceClass: 'fridge', activeMode: 'LIVE', key: 'unknown' },
  { activeStartedAt: 'long ago', key: 'unknown' },
])('$activeDeviceClass and $activeMode are called $key', ({ key, ...data }) => {
  expect(conflictCopyKey(readConflictInfo(data))).toBe(key);
});

/**
 * Built from local parts, month 0 being January, so that "23:50" holds in whatever time zone the
 * tests run.
 */
const local = (day: number, hour: number, minute: number): Date =>
  new Date(2026, 0, day, hour, minute);

// Calendar days count, not hours: twenty minutes across midnight is already yesterday.
test.each([
  { start: local(4, 23, 50), now: local(5, 0, 10), words: { kind: 'yesterday', time: '23:50' } },
  { start: local(5, 9, 5), now: local(5, 9, 0), words: { kind: 'today', time: '09:05' } },
  {
    start: local(2, 8, 0),
    now: local(5, 7, 0),
    words: { kind: 'date', month: 1, day: 2, time: '08:00' },
  },
])('what began at $start is $words.kind', ({ start, now, words }) => {
  expect(conflictStartedAt(start.toISOString(), now.getTime())).toEqual(words);
});

const takenOver = (data?: object) => ({ errorCode: 'INTERVIEW_TAKEN_OVER', data });

test.each([
  { status: 409, body: takenOver({ byDeviceClass: 'web' }), by: 'web' },
  { status: 409, body: takenOver(), by: 'unknown' },
  { status: 403, body: takenOver(), by: undefined },
  { status: 409, body: { errorCode: 'BUSY' }, by: undefined },
])('a takeover is told from other refusals: $status by $by', ({ status, body, by }) => {
  expect(takenOverFromBody(status, body)?.byDeviceClass).toBe(by);
});
