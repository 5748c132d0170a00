import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import {
  defaultPrefsFor,
  mergePrefsPatch,
  type Prefs,
  type PrefsPatch,
  type PrefsUpdateResult,
} from '#shared/prefs/prefs';
import { FakeCore } from '../testing/fake-core';
import { startPreferences, usePreferencesStore } from './preferences-store';

const KEY = 'quorvel-prefs';

let core: FakeCore;
let stop = (): void => {};

/** A core that has these preferences, takes changes over and tells every page of them. */
function playCore(platform = 'darwin', changed: PrefsPatch = {}): void {
  core = new FakeCore(platform);
  let prefs: Prefs = mergePrefsPatch(defaultPrefsFor(platform), changed, platform);
  core.answer('prefs:read', () => prefs);
  core.answer('prefs:update', (patch): PrefsUpdateResult => {
    prefs = mergePrefsPatch(prefs, patch, platform);
    core.tell('prefs:patch', patch);
    return {
      ok: true,
      prefs,
      warnings: { failedShortcuts: patch.shortcuts ? ['markQuestion'] : [] },
    };
  });
}

const open = (): void => {
  stop();
  stop = startPreferences();
};
const store = () => usePreferencesStore.getState();
const sentChanges = () => core.heard.filter(([name]) => name === 'prefs:update').length;

beforeEach(() => localStorage.clear());
afterEach(() => stop());

describe('a page shows the preferences', () => {
  test('of its last visit first, and those of the core as soon as it answers', async () => {
    playCore('darwin', { appearance: { appTheme: 'dark' } });
    localStorage.setItem(
      KEY,
      JSON.stringify({
        version: 1,
        state: {
          appearance: { appTheme: 'light', fontSize: 99 },
          screenshot: { triggerPhrases: 1 },
        },
      }),
    );

    open();
    expect(store().appearance).toMatchObject({ appTheme: 'light', fontSize: 20 });
    expect(store().screenshot.triggerPhrases).toContain('看屏幕');
    await vi.waitFor(() => expect(store().appearance.appTheme).toBe('dark'));
    expect(sentChanges()).toBe(0);
  });

  test.each([
    ['of another version', '{"version":2,"state":{"appearance":{"fontSize":20}}}', 1],
    ['that is broken', '{"version":1,', 0],
  ])('with the defaults in place of a copy %s', (_, copy, warnings) => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    new FakeCore('win32');
    localStorage.setItem(KEY, copy);
    open();
    expect(store()).toMatchObject({
      appearance: { fontSize: 15, backgroundOpacity: 1 },
      shortcuts: { togglePause: 'Control+Alt+Shift+P' },
    });
    expect(warn).toHaveBeenCalledTimes(warnings);
    warn.mockRestore();
  });
});

describe('a change in a page', () => {
  test('shows at once, reaches the core, and says which shortcuts are taken', async () => {
    playCore();
    open();
    const warnings = store().update({ shortcuts: { markQuestion: 'Alt+Q' } });
    expect(store().shortcuts.markQuestion).toBe('Alt+Q');
    expect(await warnings).toEqual({ failedShortcuts: ['markQuestion'] });
  });

  test('stays while the core is out of reach', async () => {
    new FakeCore();
    open();
    expect(await store().update({ app: { keepInTray: false } })).toEqual({ failedShortcuts: [] });
    expect(store().app.keepInTray).toBe(false);
  });

  test('that answers a change of the core is not sent back', async () => {
    playCore();
    open();
    const end = usePreferencesStore.subscribe(({ appearance }) => {
      if (appearance.fontSize === 18) void store().update({ appearance: { fontSize: 17 } });
    });
    core.tell('prefs:patch', { appearance: { fontSize: 18 } });
    end();
    expect(store().appearance.fontSize).toBe(17);
    expect(sentChanges()).toBe(0);
  });

  test('is there at the next visit, but for what the system decides', () => {
    new FakeCore();
    open();
    void store().update({ app: { autoLaunch: true, keepInTray: false } });
    open();
    expect(store().app).toMatchObject({ autoLaunch: false, keepInTray: false });
  });

  test('can be taken back to the defaults, one section at a time', () => {
    playCore();
    open();
    void store().update({ shortcuts: { markQuestion: 'Alt+Q' }, appearance: { fontSize: 18 } });
    store().resetSection('shortcuts');
    expect([store().shortcuts.markQuestion, store().appearance.fontSize]).toEqual([
      'Control+Alt+M',
      18,
    ]);
  });
});
