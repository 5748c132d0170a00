import { expect, test } from 'vitest';
import { withoutTokens } from './without-tokens';

const TOKEN = 'eyJhbGciOiJIUzI1NiJ9.eyJzdWIiOiI3In0.b7Qx-2f_9aZ';

test.each([
  [`Authorization: 'Bearer ${TOKEN}'`, "Authorization: 'Bearer [token]'"],
  ['authorization: bearer 5f1c0d9e8b7a', 'authorization: bearer [token]'],
  [`{"refreshToken":"0123456789abcdef0123"}`, '{"refreshToken":"[token]"}'],
  ['GET /ws?access_token=0123456789abcdef0123&v=2', 'GET /ws?access_token=[token]&v=2'],
  [`jwt malformed: ${TOKEN}, giving up`, 'jwt malformed: [token], giving up'],
  ['Unexpected token: < in JSON', 'Unexpected token: < in JSON'],
  ['token: undefined', 'token: undefined'],
])('%s', (text, kept) => {
  expect(withoutTokens(text)).toBe(kept);
});
