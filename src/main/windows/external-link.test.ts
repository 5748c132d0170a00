/*
 * Feeds addresses and one non-string to readExternalLink and compares the whole result, the error
 * text included.
 */
import { expect, test } from 'vitest';
import { readExternalLink } from './external-link';

// The long address has 24 + 2048 = 2072 characters, so it is refused for its length before it is
// parsed.
test.each([
  ['https://quorvel.example/help?a=1', { ok: true, address: 'https://quorvel.example/help?a=1' }],
  ['mailto:help@quorvel.example', { ok: true, address: 'mailto:help@quorvel.example' }],
  ['file:///etc/passwd', { ok: false, error: 'protocol file: not allowed' }],
  ['ms-settings:privacy', { ok: false, error: 'protocol ms-settings: not allowed' }],
  ['quorvel.example', { ok: false, error: 'malformed url' }],
  [`https://quorvel.example/${'a'.repeat(2048)}`, { ok: false, error: 'invalid url' }],
  [7, { ok: false, error: 'invalid url' }],
])('%s', (url, link) => {
  expect(readExternalLink(url)).toEqual(link);
});
