import { expect, test } from 'vitest';
import { emptyScheduleDraft, type ScheduleDraft } from './draft';
import { type RoundEntry, withReading, withTyped } from './entry';

type Fields = Partial<ScheduleDraft>;

const EMPTY = { ...emptyScheduleDraft([60]), timeZone: 'Asia/Shanghai' };
const paste = (entry: RoundEntry, text: string): RoundEntry => ({ ...entry, text });
const blank: RoundEntry = { text: '', draft: EMPTY, byHand: { text: '', fields: [] } };
const TOKYO = { start: '2026-10-21T10:00', timeZone: 'Asia/Tokyo' };

test.each<[typed: Fields, found: Fields, filled: Fields]>([
  [{ meetingCode: '1' }, { meetingCode: '2', passcode: '3' }, { meetingCode: '1', passcode: '3' }],
  [{ meetingCode: '' }, { meetingCode: '2' }, { meetingCode: '2' }],
  [{ newPosition: '前端' }, { jobTargetId: 'known' }, { jobTargetId: null, newPosition: '前端' }],
  [{ meetingCode: '1' }, { mode: 'ONSITE', address: '大厦' }, { mode: 'VIDEO', meetingCode: '1' }],
  [{ start: '2026-10-22 9:00' }, TOKYO, { start: '2026-10-22 9:00', timeZone: 'Asia/Shanghai' }],
  [{ round: '一面' }, { round: '二面', roundNo: 2 }, { round: '一面', roundNo: 1 }],
  [{ timeZone: 'UTC' }, TOKYO, { start: '2026-10-21T01:00', timeZone: 'UTC' }],
])('after %j was typed, a reading of %j leaves %j', (typed, found, filled) => {
  const entry = withReading(withTyped(paste(blank, 'letter'), typed), found, EMPTY);
  expect(entry.draft).toMatchObject(filled);
});

test('a zone that is chosen for a time found says what it means, also to the next reading', () => {
  const found = { start: '2026-10-21T10:00', timeZone: 'Asia/Shanghai' };
  const first = withReading(paste(blank, 'letter'), found, EMPTY);
  const corrected = withTyped(first, { timeZone: 'Asia/Tokyo' });
  const again = withReading(corrected, { ...found, newCompany: '星河' }, EMPTY);
  expect(again.draft).toMatchObject({ ...TOKYO, newCompany: '星河' });
});

test('another text starts anew, but what was typed before any was read stays', () => {
  const typed = withTyped(blank, { interviewer: '王老师', meetingCode: '1' });
  const first = withReading(paste(typed, 'one'), { meetingCode: '2' }, EMPTY);
  expect(first.draft).toMatchObject({ interviewer: '王老师', meetingCode: '2' });

  const corrected = withTyped(first, { meetingCode: '3' });
  const second = withReading(paste(corrected, 'another'), { meetingCode: '4' }, EMPTY);
  expect(second.draft).toEqual({ ...EMPTY, meetingCode: '4' });

  const third = withReading(paste(second, 'one'), {}, EMPTY);
  expect(third.draft).toEqual(EMPTY);
});
