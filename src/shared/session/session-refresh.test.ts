import { expect, test } from 'vitest';
import { REFRESH_AFTER_MS, shouldRefreshInBackground } from '#shared/session/session-refresh';

const nowMs = Date.UTC(2026, 0, 5, 9, 30);
const token = (claims: object): string =>
  `head.${btoa(JSON.stringify(claims)).replaceAll('+', '-').replaceAll('/', '_').replace(/=+$/, '')}.x`;
const issued = (agoMs: number): string => token({ iat: (nowMs - agoMs) / 1000, name: '??>>' });

test.each([
  { what: 'a minute short of a day old', of: issued(REFRESH_AFTER_MS - 60_000), due: false },
  { what: 'a day old', of: issued(REFRESH_AFTER_MS), due: true },
  { what: 'of an age written as text', of: token({ iat: '1767605400' }), due: true },
  { what: 'of no readable form', of: 'opaque', due: true },
])('a token $what is due for renewal: $due', ({ of, due }) => {
  expect(shouldRefreshInBackground(of, 'refresh', nowMs)).toBe(due);
  expect(shouldRefreshInBackground(of, null, nowMs)).toBe(false);
});
