/*
 * Checks what the permission guide is told on each platform, and the pieces it rests on: the
 * kernel's number, the Windows consent switches and the reset of the microphone permission. Facts
 * and tool runs are passed in as plain functions, so no test touches the real system. Throughout,
 * what can't be read has to come out as unknown, null or false and not as an exception.
 */
import { expect, test } from 'vitest';
import { buildGuideStatus, type GuideFacts, macOSMajorFromDarwin } from './permission-guide-status';
import { resetOwnMicPermission } from './reset-mic-permission';
import type { RunTool } from './run-tool';
import { parseConsentValue, readWindowsMicSwitches } from './windows-mic-switches';

/**
 * A packaged Mac copy outside the applications folder, which is refused both permissions. The
 * tests change single facts of it.
 */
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
  // The system's answer is the same "denied"; having asked during this run is what makes it count.
  const after = await buildGuideStatus({ ...facts, screenAskedThisRun: true });
  expect(after.screen.status).toBe('denied');
});

test('what cannot be read is unknown, and the rest is still told', async () => {
  const fail = () => {
    throw new Error('the shell is busy');
  };
  // Both readers throw, yet the macOS version still comes through, since it is worked out from the
  // release alone.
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
  // The switches are laid into the microphone's part, beside its status. What concerns macOS alone
  // is null.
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

// Up to kernel 24 nine is taken off, so 24 gives 15; from 25 on one is added, giving 26. Kernel 19
// is too old, and an empty release has no number.
test.each([
  ['20.6.0', 11],
  ['24.3.0', 15],
  ['25.0.0', 26],
  ['19.6.0', null],
  ['', null],
])('kernel %s belongs to macOS %s', (release, major) => {
  expect(macOSMajorFromDarwin('darwin', release)).toBe(major);
});

/** A registry that holds these consents, in the order machine, user, desktop programs. */
function registry(...consents: (string | undefined)[]): RunTool {
  // Also insists on the exact command, with reg.exe taken from the given system folder.
  return async (file, [action, key, ...rest]) => {
    expect([file, action, ...rest]).toEqual([
      'D:\\Windows\\System32\\reg.exe',
      'query',
      '/v',
      'Value',
    ]);
    // The user's key for desktop programs is told from the general one by its ending.
    const at = key?.startsWith('HKLM\\') ? 0 : key?.endsWith('\\NonPackaged') ? 2 : 1;
    const consent = consents[at];
    if (consent === undefined) throw new Error('The system was unable to find the key');
    return `\r\n${key}\r\n    Value    REG_SZ    ${consent}\r\n\r\n`;
  };
}

// The machine's "Deny" outweighs the user's "Allow", and so does the user's the machine's. Upper
// and lower case are alike, and a missing key or "Prompt" decides nothing.
test.each<[(string | undefined)[], boolean | null, boolean | null]>([
  [['Deny', 'Allow', 'Allow'], false, true],
  [['Allow', 'Deny', 'Deny'], false, false],
  [[undefined, 'ALLOW', undefined], true, null],
  [[undefined, undefined, 'Prompt'], null, null],
])('consents %j switch the microphone', async (consents, windowsGlobal, windowsDesktopApps) => {
  expect(await readWindowsMicSwitches(registry(...consents), 'D:\\Windows')).toEqual({
    windowsGlobal,
    windowsDesktopApps,
  });
});

test('a registry value of another type says nothing', () => {
  expect(parseConsentValue('    Value    REG_DWORD    0x1')).toBeNull();
});

// A killed run is a timeout, a numeric code is the tool's own exit, and a code in letters means it
// never started.
test.each([
  [{ killed: true, signal: 'SIGTERM', code: null }, 'timeout'],
  [{ killed: false, code: 64 }, 'exit-nonzero'],
  [{ code: 'ENOENT' }, 'spawn-failed'],
])('a reset that fails with %j is logged as %s', async (failure, kind) => {
  const lines: unknown[] = [];
  const log = (line: string) => lines.push(line);
  const asked: unknown[] = [];
  const run: RunTool = async (file, args) => {
    asked.push([file, ...args]);
    throw failure;
  };
  // The failure is swallowed: the caller gets false, and the log one line with its kind.
  expect(await resetOwnMicPermission(run, 'com.quorvel.app', log)).toBe(false);
  expect(asked).toEqual([['/usr/bin/tccutil', 'reset', 'Microphone', 'com.quorvel.app']]);
  expect(lines).toEqual([`[permission] reset mic failed ${kind}`]);
});
