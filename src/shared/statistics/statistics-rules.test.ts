import { expect, test } from 'vitest';
import {
  installFunnelAllowed,
  parseFunnelState,
  parseServerFlags,
  shouldPromptConsent,
} from './consent';
import { parseImproveServiceState } from './improve-service';
import { buildInstallEvent, macInstallKind, osMajor, readyElapsedBucket } from './install-events';

const FOUR = { policyVersion: '4', installEvents: true };

test.for([
  ['was never asked', {}, FOUR, 'is asked'],
  ['has agreed', { acceptedPolicyVersion: '4' }, FOUR, 'is counted'],
  ['agreed to an older policy', { acceptedPolicyVersion: '3' }, FOUR, 'is asked'],
  ['has declined', { acceptedPolicyVersion: '3', dismissedPolicyVersion: '4' }, FOUR, 'is left'],
  ['switched off before', { optedOut: true, dismissedPolicyVersion: '3' }, FOUR, 'is asked'],
  ['switched off offline', { optedOut: true }, FOUR, 'is left'],
  ['is not wanted', { acceptedPolicyVersion: '4' }, { ...FOUR, installEvents: false }, 'is left'],
  ['meets no policy', {}, { ...FOUR, policyVersion: null }, 'is left'],
] as const)('who %s', ([, stored, flags, outcome]) => {
  const state = parseFunnelState(stored);
  expect([shouldPromptConsent(state, flags), installFunnelAllowed(state, flags)]).toEqual([
    outcome === 'is asked',
    outcome === 'is counted',
  ]);
});

test('of a damaged state, what can be read is kept', () => {
  const damaged = {
    acceptedPolicyVersion: 4,
    dismissedPolicyVersion: '3',
    optedOut: 'true',
    reported: [7, 'install.first_launch'],
    startedAt: -1,
    pendingWinResult: 'failed',
  };
  expect(parseFunnelState(damaged)).toEqual({
    ...parseFunnelState(null),
    dismissedPolicyVersion: '3',
    reported: ['install.first_launch'],
  });
});

test('a policy version is a few digits', () => {
  const read = (privacyPolicyVersion: unknown) =>
    parseServerFlags({ privacyPolicyVersion }).policyVersion;
  expect([3, '03', 0, 2.5, '1234567', 'v3'].map(read)).toEqual(['3', '03', null, null, null, null]);
});

test.for([
  ['darwin', '23.4.0', 14],
  ['darwin', '9.8.0', null],
  ['win32', '10.0.22000', 11],
  ['win32', '10.0.19045', 10],
  ['win32', '6.3.9600', null],
  ['win32', '10.0', null],
] as const)('%s %s is release %s', ([platform, release, major]) => {
  expect(osMajor(platform, release)).toBe(major);
});

test.for([
  ['/Applications/Quorvel.app/x', 'mac_applications'],
  ['/Users/lin/Applications/Quorvel.app/x', 'mac_applications'],
  ['/Users/lin/Downloads/Applications/Quorvel.app/x', 'mac_other_location'],
] as const)('%s is %s', ([path, kind]) => {
  expect(macInstallKind(path)).toBe(kind);
});

test('a time on the border belongs to the longer bucket', () => {
  const buckets = [59_999, 60_000, 300_000, 1_800_000].map(readyElapsedBucket);
  expect(buckets).toEqual(['lt1m', '1to5m', '5to30m', 'gt30m']);
});

test('a build with a suffix is not counted, and an overlong source is left out', () => {
  const build = (appVersion: string) =>
    buildInstallEvent(
      { event: 'install.logged_in', account: 'new' },
      { platform: 'linux', osRelease: '6.1.0', appVersion, internal: true },
      { installId: 'id', channel: 'a'.repeat(33) },
    );
  expect(build('2.1.0-beta.1')).toBeUndefined();
  expect(build('2.1.0')).toMatchObject({ platform: 'win32', osMajor: null, channel: null });
});

test('a service that is not available is not on either', () => {
  const off = { available: false, enabled: false };
  const replies = [null, { available: 'true', enabled: true }, { available: false, enabled: true }];
  expect(replies.map(parseImproveServiceState)).toEqual([off, off, off]);
});
