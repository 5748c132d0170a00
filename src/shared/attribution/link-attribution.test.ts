/*
 * Holds the parsers of links, folder names, installer text and stored records to their exact
 * forms. Input that fits gives the slug and the category; one deviation is enough for undefined.
 */
import { expect, test } from 'vitest';
import {
  freshPendingAttribution,
  PENDING_ATTRIBUTION_TTL_MS,
  parseAttributionDeepLink,
  parseAttributionFolder,
  parseInstallSource,
  parseJobsEntryDeepLink,
} from '#shared/attribution/link-attribution';

/**
 * The longest slug: one character at each end and 38 between. The shortest has three, so 'ab'
 * fails.
 */
const FORTY = 'a'.repeat(40);

// Keys are compared as a sorted list, so their order is free, but a second `s` is one key too
// many. A port counts as part of the host, so `attr:80` isn't `attr`.
test.each([
  ['quorvel://attr?c=abc&s=douyin', { c: 'abc', s: 'douyin' }],
  ['quorvel://attr/?s=ai&c=a-1', { c: 'a-1', s: 'ai' }],
  [`quorvel://attr?c=${FORTY}&s=zhihu`, { c: FORTY, s: 'zhihu' }],
  ['quorvel://attr?c=abc&s=douyin&x=1', undefined],
  ['quorvel://attr?c=abc&s=douyin&s=douyin', undefined],
  ['quorvel://attr?c=abc&s=douyin#top', undefined],
  ['quorvel://attr:80?c=abc&s=douyin', undefined],
  ['quorvel://ATTR?c=abc&s=douyin', undefined],
  ['quorvel://me@attr?c=abc&s=douyin', undefined],
  ['quorvel://attr/more?c=abc&s=douyin', undefined],
  ['quorvel://attr?c=ab&s=douyin', undefined],
  [`quorvel://attr?c=${FORTY}a&s=douyin`, undefined],
  ['quorvel://attr?c=abc-&s=douyin', undefined],
  ['quorvel://attr?c=abc&s=elsewhere', undefined],
  ['https://attr?c=abc&s=douyin', undefined],
])('the link %s names the source %j', (link, source) => {
  expect(parseAttributionDeepLink(link)).toEqual(source);
});

test.each([
  ['quorvel://jobs?entry=prep', 'prep'],
  ['quorvel://jobs/?entry=prep', 'prep'],
  ['quorvel://jobs?entry=prep&x=1', undefined],
  ['quorvel://jobs?entry=other', undefined],
  ['quorvel://Jobs?entry=prep', undefined],
])('the link %s opens the jobs page: %s', (link, entry) => {
  expect(parseJobsEntryDeepLink(link)).toBe(entry);
});

test('a folder and an installer name the source behind their own text', () => {
  const source = { c: 'abc', s: 'zhihu' };
  expect(parseAttributionFolder('Quorvel 1.2--c-abc--s-zhihu')).toEqual(source);
  expect(parseAttributionFolder('Quorvel--c-abc--s-zhihu (2)')).toEqual(source);
  // The bracketed number may have three digits at most.
  expect(parseAttributionFolder('Quorvel--c-abc--s-zhihu (1234)')).toBeUndefined();
  expect(parseInstallSource(' --c-abc--s-zhihu\r\n')).toEqual(source);
  // Installer text has to begin with the marker, apart from white space; a folder name may have
  // anything before it.
  expect(parseInstallSource('Quorvel--c-abc--s-zhihu')).toBeUndefined();
});

test('a stored source counts for a week, and may lie a minute ahead', () => {
  const now = Date.UTC(2026, 0, 10);
  // `more` must not come back: the result is built from the known fields alone.
  const savedAt = (at: number) =>
    freshPendingAttribution({ c: 'abc', s: 'ai', via: 'folder', at, more: 1 }, now);

  expect(savedAt(now - PENDING_ATTRIBUTION_TTL_MS)).toEqual({
    c: 'abc',
    s: 'ai',
    via: 'folder',
    at: now - PENDING_ATTRIBUTION_TTL_MS,
  });
  expect(savedAt(now - PENDING_ATTRIBUTION_TTL_MS - 1)).toBeUndefined();
  // Both limits are inclusive; one millisecond beyond either drops the record.
  expect(savedAt(now + 60_000)).toBeDefined();
  expect(savedAt(now + 60_001)).toBeUndefined();
});
