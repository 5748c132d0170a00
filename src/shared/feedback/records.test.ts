/*
 * Checks how feedback records are dated, described and sorted, above all when the server sends
 * something unexpected.
 */
import { expect, test } from 'vitest';
import {
  type FeedbackItem,
  feedbackMetaLine,
  feedbackStatusNote,
  filterShowcase,
  formatFeedbackDate,
  sortShowcase,
} from './records';

/**
 * Without an offset this is local time, as are the dates below, so the results don't depend on the
 * time zone.
 */
const NOW_MS = new Date('2026-03-09T18:00').getTime();

const ITEM: FeedbackItem = {
  id: 'f1',
  type: 'BUG',
  content: '复盘打不开',
  status: 'PENDING',
  createdAt: '2026-03-01T09:00',
  replyUnread: false,
};

test.for([
  ['2026-03-09T09:05', '今天 09:05'],
  ['2026-03-08T23:59', '03-08'],
  ['2025-03-09T09:05', '2025-03-09'],
  ['soon', ''],
  [null, ''],
])('%s is dated %j', ([iso, text]) => {
  expect(formatFeedbackDate(iso, NOW_MS)).toBe(text);
});

// "constructor" exists on every plain object, so only a lookup of own keys turns it into the
// fallback label. The unknown module is left out of the line.
test('a type or a module that we don’t know is no harm', () => {
  const item = { ...ITEM, type: 'constructor', module: 'billing' };
  expect(feedbackMetaLine(item, NOW_MS)).toBe('其他 · 03-01 提交');
});

// The last two rows keep the status PENDING of ITEM, which shows that a reply and its confirmation
// outrank the status.
test.for<[Partial<FeedbackItem>, string | undefined]>([
  [{ status: 'PROCESSING' }, 'feedback.mine.processing'],
  [{ status: 'REPLIED' }, undefined],
  [{ reply: '修好了', userConfirmed: null }, 'ask'],
  [{ reply: '修好了', userConfirmed: true }, 'feedback.mine.confirmed'],
])('%j ends with %s', ([change, note]) => {
  expect(feedbackStatusNote({ ...ITEM, ...change })).toBe(note);
});

// "b" has an unknown stage and "c" no summary, so both drop out. "a" isn't moved up, because only
// a real true counts as original.
test('original ideas come first under every filter, and broken entries not at all', () => {
  const items = sortShowcase([
    { id: 'a', summary: '', stage: 'SHIPPED', original: 'yes' },
    { id: 'b', summary: '', stage: 'DONE' },
    { id: 'c', stage: 'SHIPPED' },
    null,
    { id: 'd', summary: '', stage: 'ADOPTED' },
    { id: 'e', summary: '', stage: 'SHIPPED', original: true },
  ]);
  const shown = (['ALL', 'SHIPPED', 'ORIGINAL'] as const).map((filter) =>
    filterShowcase(items, filter).map(({ id }) => id),
  );
  expect(shown).toEqual([[...'ead'], [...'ea'], ['e']]);
});
