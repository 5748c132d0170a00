/*
 * Checks how a start at login is recognised, how a restart cleans its arguments, and who holds the
 * auto-launch setting on each platform. The platform is passed in, so all cases run on any machine
 * against a stubbed `app`.
 */
import { app } from 'electron';
import { beforeEach, expect, test, vi } from 'vitest';
import { PROTOCOL_SCHEME } from '#shared/attribution/link-attribution';
import {
  isLaunchedAtLogin,
  type LoginFacts,
  queryOsAutoLaunch,
  setAutoLaunch,
  startAgain,
  syncAutoLaunchPath,
} from './login-item';

vi.mock('electron', () => ({
  app: {
    setLoginItemSettings: vi.fn(),
    getLoginItemSettings: () => ({ openAtLogin: true }),
    relaunch: vi.fn(),
    quit: vi.fn(),
  },
}));

// Only this mock is cleared. Calls of `relaunch` pile up across tests, so a later test has to look
// at the last one.
beforeEach(() => {
  vi.mocked(app.setLoginItemSettings).mockClear();
});

const byUser = ['quorvel'];
const byWindows = ['quorvel', '--hidden-at-login', '--other'];

// On macOS the system's mark suffices; without it the login item must be on and the uptime below
// 180 seconds, so 120 passes and 180 doesn't. On Linux even the hidden flag counts for nothing.
test.each<[LoginFacts, boolean]>([
  [{ platform: 'win32', argv: byWindows }, true],
  [{ platform: 'win32', argv: byUser }, false],
  [{ platform: 'darwin', argv: byUser, wasOpenedAtLogin: true }, true],
  [{ platform: 'darwin', argv: byUser, openAtLogin: true, uptimeSeconds: 120 }, true],
  [{ platform: 'darwin', argv: byUser, openAtLogin: true, uptimeSeconds: 180 }, false],
  [{ platform: 'darwin', argv: byUser, openAtLogin: false, uptimeSeconds: 10 }, false],
  [{ platform: 'linux', argv: byWindows, openAtLogin: true, uptimeSeconds: 10 }, false],
])('%j was started by the login: %s', (facts, atLogin) => {
  expect(isLaunchedAtLogin(facts)).toBe(atLogin);
});

test('a run that the login started is followed by one that shows itself', () => {
  // The program's own name is cut off along with the hidden flag. `relaunch` is reached only while
  // `QUORVEL_RESTART_EXIT_CODE` is unset.
  startAgain(byWindows);
  expect(app.relaunch).toHaveBeenCalledWith({ args: ['--other'] });
});

test('a restart does not follow the link that started this run', () => {
  // The scheme is in capitals to show that a link is recognised whatever its case.
  startAgain(['quorvel', '--other', `${PROTOCOL_SCHEME.toUpperCase()}://jobs`]);
  expect(app.relaunch).toHaveBeenLastCalledWith({ args: ['--other'] });
});

test('on Windows the login item names this program, and the preference holds the truth', () => {
  setAutoLaunch(true, 'win32');
  syncAutoLaunchPath(false, 'win32');
  expect(vi.mocked(app.setLoginItemSettings).mock.calls).toEqual([
    [{ openAtLogin: true, path: process.execPath, args: ['--hidden-at-login'] }],
    [{ openAtLogin: false, path: process.execPath, args: [] }],
  ]);
  // Undefined although the stub says true: on Windows the system isn't asked.
  expect(queryOsAutoLaunch('win32')).toBeUndefined();
});

test('elsewhere the system holds it, and no start of ours sets it again', () => {
  syncAutoLaunchPath(false, 'darwin');
  expect(app.setLoginItemSettings).not.toHaveBeenCalled();
  expect(queryOsAutoLaunch('darwin')).toBe(true);
});
