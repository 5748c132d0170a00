/*
 * Pins down how `MediaPermissions` judges, requests and remembers access to microphone, camera and
 * screen on each platform. It gets a fake system that holds the statuses and notes each prompt,
 * screen listing and opened link in `done`. The tests compare that list with the returned result
 * and with what the object remembers about the screen.
 */
import { beforeEach, expect, test } from 'vitest';
import type { PermissionKind, PermissionStatus } from '#shared/permissions/permission';
import { MediaPermissions } from './media-permissions';

/** A system whose user answers prompts with `answer`; it notes what was asked of it. */
function systemOn(platform: string, statuses: Partial<Record<PermissionKind, PermissionStatus>>) {
  const done: string[] = [];
  const system = {
    platform,
    done,
    statuses,
    // A fixed time, which comes back below as the 1000 in `lastScreenSettingsOpenedAt`.
    now: () => 1000,
    statusOf: (kind: PermissionKind) => statuses[kind] ?? 'unknown',
    // Changes the shared statuses before it resolves, so a check made after the prompt sees
    // "granted".
    async ask(kind: 'microphone' | 'camera') {
      done.push(`ask ${kind}`);
      statuses[kind] = 'granted';
    },
    // Notes the attempt and then fails, as does `openLink`. The tests await the calls that lead
    // here, so they also require that neither failure gets out.
    async touchScreens() {
      done.push('list screens');
      throw new Error('no access yet');
    },
    async openLink(url: string) {
      done.push(url);
      throw new Error('nothing opens this');
    },
  };
  return system;
}

// Not being granted and blocking are separate: on macOS an undecided microphone isn't granted but
// doesn't stop the feature, since the prompt is still to come. An `undefined` text means that the
// result has no `message` property at all.
test.each<[string, PermissionKind, PermissionStatus, boolean, RegExp | undefined]>([
  ['darwin', 'microphone', 'denied', true, /^麦克风权限被拒绝.*勾选「Quorvel 栖答」/],
  ['darwin', 'screen', 'restricted', true, /^屏幕录制权限被这台电脑的管理设置限制了/],
  ['darwin', 'microphone', 'not-determined', false, /接下来会弹窗请你允许/],
  ['darwin', 'camera', 'unknown', false, /^暂时查不到摄像头权限/],
  ['win32', 'microphone', 'denied', true, /「允许桌面应用访问麦克风」/],
  ['win32', 'microphone', 'restricted', false, undefined],
  ['win32', 'camera', 'not-determined', false, undefined],
])('on %s, a %s that is %s stops the feature: %s', (platform, kind, status, blocks, text) => {
  const result = new MediaPermissions(systemOn(platform, { [kind]: status })).check(kind);
  expect(result).toMatchObject({ granted: false, status, shouldBlock: blocks });
  if (text) expect(result.message).toMatch(text);
  else expect(result).not.toHaveProperty('message');
});

test.each<[string, PermissionKind]>([
  ['win32', 'screen'],
  ['linux', 'microphone'],
])('%s does not guard the %s', async (platform, kind) => {
  // The status says "denied" on purpose: where the platform doesn't guard this kind, it must not
  // count, and no settings are opened.
  const system = systemOn(platform, { [kind]: 'denied' });
  const permissions = new MediaPermissions(system);
  expect(permissions.check(kind).granted).toBe(true);
  expect((await permissions.request(kind)).granted).toBe(true);
  await permissions.openPermissionSettings(kind);
  expect(system.done).toEqual([]);
});

test('only macOS can be asked to prompt, and not for the screen', async () => {
  const mac = systemOn('darwin', { microphone: 'not-determined', screen: 'not-determined' });
  const permissions = new MediaPermissions(mac);
  expect((await permissions.request('microphone')).granted).toBe(true);
  // The screen stays undecided, and the list below shows that only the microphone led to a prompt.
  expect((await permissions.request('screen')).granted).toBe(false);
  expect(mac.done).toEqual(['ask microphone']);

  const windows = systemOn('win32', { microphone: 'denied' });
  expect((await new MediaPermissions(windows).request('microphone')).granted).toBe(false);
  expect(windows.done).toEqual([]);
});

let mac: ReturnType<typeof systemOn>;
let permissions: MediaPermissions;
beforeEach(() => {
  mac = systemOn('darwin', { screen: 'denied', camera: 'denied' });
  permissions = new MediaPermissions(mac);
});
/**
 * A function, so that the values are read after the calls of the test and not before them.
 */
const remembered = () => [
  permissions.wasScreenAskedThisRun,
  permissions.lastScreenSettingsOpenedAt,
  mac.done,
];

test('asking for the screen puts the application into the system list', async () => {
  // Listing the screens threw, and still the request resolves with the current status.
  expect((await permissions.requestScreenAccess()).status).toBe('denied');
  expect(remembered()).toEqual([true, 1000, ['list screens']]);
});

test('so does opening its settings, or the user would not find the application there', async () => {
  await permissions.openPermissionSettings('screen');
  // The order matters: the screens are listed first, so the application is registered by the time
  // the settings open.
  expect(remembered()).toEqual([
    true,
    1000,
    ['list screens', expect.stringContaining('Privacy_ScreenCapture')],
  ]);
});

test('a screen that is granted already needs no registration', async () => {
  mac.statuses.screen = 'granted';
  await permissions.requestScreenAccess();
  // The request is remembered even so, but no time is noted and the screens aren't listed.
  expect(remembered()).toEqual([true, undefined, []]);
});

test('other settings say nothing about the screen', async () => {
  await permissions.openPermissionSettings('camera');
  await permissions.openSoundSettings();
  // Both links were opened, yet the flag and the time for the screen stay as they were at the
  // start.
  expect(remembered()).toEqual([
    false,
    undefined,
    [expect.stringContaining('Privacy_Camera'), expect.stringContaining('sound')],
  ]);
});
