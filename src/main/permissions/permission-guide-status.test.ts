/*
 * Checks the guide's status for macOS and Windows from plain facts, without a real system behind
 * them. The shared `facts` describe a packaged Mac application outside the applications folder
 * whose permissions all read as denied; cases spread that object and override what they are about.
 * The last table checks the step from kernel to macOS number by itself.
 */
import { expect, test } from 'vitest';
import { buildGuideStatus, type GuideFacts, macOSMajorFromDarwin } from './permission-guide-status';

const facts: GuideFacts = {
  platform: 'darwin',
  release: '24.3.0',
  exePath: '/work/quorvel/electron',
  homeFolder: '/Users/zhang',
  isPackaged: true,
  screenAskedThisRun: false,
  statusOf: () => 'denied',
  isInApplicationsFolder: () => false,
};

test('on macOS a screen that was never asked for is not called denied', async () => {
  const before = await buildGuideStatus(facts);
  expect(before).toEqual({
    platform: 'darwin',
    macOSMajor: 15,
    screen: { status: 'not-determined' },
    microphone: { status: 'denied', inUse: null, hasDevice: null },
    inApplications: false,
    staleCopy: null,
  });
  // The reading is the same "denied" as before; only the memory of having asked makes it count as
  // a refusal.
  const after = await buildGuideStatus({ ...facts, screenAskedThisRun: true });
  expect(after.screen.status).toBe('denied');
});

test('what cannot be read is unknown, and the rest is still told', async () => {
  const fail = () => {
    throw new Error('the shell is busy');
  };
  // Both readers throw, yet the call still resolves: the version comes from `release` alone, so it
  // stays 24 - 9 = 15.
  const status = await buildGuideStatus({
    ...facts,
    statusOf: fail,
    isInApplicationsFolder: fail,
  });
  expect(status).toMatchObject({
    macOSMajor: 15,
    screen: { status: 'unknown' },
    microphone: { status: 'unknown' },
    inApplications: null,
  });
});

test('on Windows the consent switches come with the microphone', async () => {
  const windows: GuideFacts = {
    ...facts,
    platform: 'win32',
    release: '10.0.22631',
    statusOf: (kind) => (kind === 'screen' ? 'granted' : 'denied'),
  };
  const switches = { windowsGlobal: true, windowsDesktopApps: false };
  // `isPackaged` is still true here, so it is the platform that keeps `inApplications` and
  // `staleCopy` at null.
  expect(await buildGuideStatus({ ...windows, windowsMicSwitches: async () => switches })).toEqual({
    platform: 'win32',
    macOSMajor: null,
    screen: { status: 'granted' },
    microphone: { status: 'denied', inUse: null, hasDevice: null, ...switches },
    inApplications: null,
    staleCopy: null,
    windowsOutput: { hasDevice: null, muted: null, volumeLow: null },
  });
});

// Kernels 24 and 25 lie on either side of the jump in numbering, and 19 lies just below the lowest
// kernel that has an answer.
test.each([
  ['20.6.0', 11],
  ['24.3.0', 15],
  ['25.0.0', 26],
  ['19.6.0', null],
  ['', null],
])('kernel %s belongs to macOS %s', (release, major) => {
  expect(macOSMajorFromDarwin('darwin', release)).toBe(major);
});
