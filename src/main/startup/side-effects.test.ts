/*
 * Checks which parts of the core a patch touches, in what order, and that one that fails stops no
 * other. The modules that would act are replaced by recorders that write into one shared list.
 * Each patch is merged into the macOS defaults, and runSideEffects gets both.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { defaultPrefsFor, mergePrefsPatch, type PrefsPatch } from '#shared/prefs/prefs';
import { runSideEffects } from './side-effects';

/** What the rest of the core did about a change, in order. */
const { done, does } = vi.hoisted(() => {
  const done: string[] = [];
  // Adds the value only when it is a boolean: true gives 'login item true', while an appearance
  // object leaves just the name.
  const does = (what: string) => (value?: unknown) =>
    void done.push(typeof value === 'boolean' ? `${what} ${value}` : what);
  return { done, does };
});

vi.mock('../config/login-item', () => ({ setAutoLaunch: does('login item') }));
vi.mock('../privacy/content-protection', () => ({
  applyContentProtectionToAll: does('protection'),
}));
vi.mock('../shortcuts/index', () => ({
  reregisterShortcuts: (shortcuts: object) => {
    done.push(`${Object.keys(shortcuts).length} shortcuts`);
    return { failed: ['markQuestion'] };
  },
}));
vi.mock('../floating/floating-window', () => ({
  applyFloatingAppearance: does('floating window'),
}));
vi.mock('../main-window/main-window', () => ({
  // Throws whenever it is called, but only a patch with appTheme gets here, so the table below is
  // not disturbed.
  applyMainWindowTheme: () => {
    throw new Error('no theme today');
  },
}));
vi.mock('../bridge/open-windows', () => ({
  getMainWindow: () => ({ setAlwaysOnTop: does('main window on top') }),
}));
vi.mock('../screenshot/index', () => ({ cancelAutoTrigger: does('countdown off') }));
vi.mock('../tray/tray', () => ({ refreshTrayMenu: does('tray') }));

beforeEach(() => {
  // Emptied in place, since the recorders hold on to this very array.
  done.length = 0;
});

function change(patch: PrefsPatch) {
  return runSideEffects(patch, mergePrefsPatch(defaultPrefsFor('darwin'), patch, 'darwin'));
}

// Each row holds a patch and the exact effects it may have. The last one shows that the order of
// the effects counts, not that of the keys: mainAlwaysOnTop stands first in the patch and comes
// third in the list.
test.each<[PrefsPatch, string[]]>([
  [{ interview: { preflightCheck: false }, reminders: { enabled: false } }, []],
  [{ app: { keepInTray: false } }, ['tray']],
  [{ screenshot: { cooldownMs: 1 } }, []],
  [{ screenshot: { autoCaptureEnabled: false } }, ['countdown off', 'tray']],
  [{ appearance: { fontSize: 16 } }, []],
  [{ appearance: { backgroundOpacity: 0.5 } }, ['floating window']],
  [{ appearance: { alwaysOnTop: false } }, ['floating window', 'tray']],
  [
    { app: { mainAlwaysOnTop: true, contentProtection: false, autoLaunch: true } },
    ['login item true', 'protection false', 'main window on top true', 'tray'],
  ],
])('%j sets in motion %j', (patch, effects) => {
  change(patch);
  expect(done).toEqual(effects);
});

test('shortcuts are registered all together, and those that failed are named', () => {
  expect(change({ shortcuts: { markQuestion: 'Alt+Q' } })).toEqual({
    failedShortcuts: ['markQuestion'],
  });
  // One key was changed, yet all five are handed over, because the merged preferences are
  // registered and not the patch.
  expect(done).toEqual(['5 shortcuts']);
});

test('an effect that fails stops no other', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  change({ appearance: { appTheme: 'light' }, app: { contentProtection: true } });
  expect(log.mock.calls[0]?.[0]).toBe('[prefs] main window theme side-effect failed');
  // Both stand behind the theme in the order of effects, so they show that its throw was
  // contained.
  expect(done).toEqual(['protection true', 'tray']);
  log.mockRestore();
});
