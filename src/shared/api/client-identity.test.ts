/*
 * Checks that each header is decided alone: an unknown platform or a two-part version drops only
 * its own, and a version with a line break is left out.
 */
import { expect, test } from 'vitest';
import { clientIdentityHeaders } from '#shared/api/client-identity';

test.each([
  ['darwin', '1.2.3', { 'X-Platform': 'darwin', 'X-App-Version': '1.2.3' }],
  ['win32', '1.2.3-beta.1', { 'X-Platform': 'win32', 'X-App-Version': '1.2.3-beta.1' }],
  ['freebsd', '1.2.3+build', { 'X-App-Version': '1.2.3+build' }],
  ['linux', '1.2', { 'X-Platform': 'linux' }],
  [undefined, '1.2.3\r\nX-Evil: 1', {}],
])('%s with version %j tells the server %j', (platform, version, headers) => {
  expect(clientIdentityHeaders(platform, version)).toEqual(headers);
});
