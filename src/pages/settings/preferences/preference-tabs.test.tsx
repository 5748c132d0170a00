import { act, fireEvent, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import {
  defaultPrefsFor,
  mergePrefsPatch,
  type PrefsPatch,
  type PrefsUpdateResult,
} from '#shared/prefs/prefs';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { FakeCore } from '../../frame/testing/fake-core';
import { openPage } from '../../frame/testing/open-page';
import { type PreferenceTab, PreferenceTabs } from './preference-tabs';

const HELD_BY_OTHERS = 'CommandOrControl+Alt+K';

/** The tabs on Windows, before a core that keeps what it is told. */
async function openTab(tab: PreferenceTab, stored: PrefsPatch = {}) {
  const core = new FakeCore('win32');
  let prefs = mergePrefsPatch(defaultPrefsFor('win32'), stored, 'win32');
  core.answer('prefs:read', () => prefs);
  core.answer('prefs:update', (patch): PrefsUpdateResult => {
    prefs = mergePrefsPatch(prefs, patch, 'win32');
    const isHeld = prefs.shortcuts.togglePause === HELD_BY_OTHERS;
    return { ok: true, prefs, warnings: { failedShortcuts: isHeld ? ['togglePause'] : [] } };
  });
  vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  openPage([{ path: '/', element: <PreferenceTabs variant="page" defaultTab={tab} /> }]);
  await waitFor(() => expect(usePreferencesStore.getState().shortcuts).toBe(prefs.shortcuts));
  return { core, prefs: () => prefs };
}

const row = (name: string) => within(screen.getByRole('listitem', { name }));
const press = (name: string, where: Pick<typeof screen, 'getByRole'> = screen) =>
  userEvent.click(where.getByRole('button', { name }));
const stepUp = (name: string) =>
  fireEvent.keyDown(screen.getByRole('slider', { name }), { key: 'ArrowRight', keyCode: 39 });

test('reading comfort shows in the preview, and its reset leaves the rest of the looks alone', async () => {
  const kept = { appTheme: 'dark', appFontFamily: 'serif', alwaysOnTop: false } as const;
  const { prefs } = await openTab('appearance', {
    appearance: { ...kept, floatingTheme: 'light', brightness: 0.57, backgroundOpacity: 0.9 },
  });
  stepUp('行距');
  stepUp('亮度');

  expect(prefs().appearance).toMatchObject({ lineHeight: 1.7, brightness: 0.58 });
  expect(screen.getByText('1.70', { selector: 'span' })).toBeTruthy();
  expect(screen.getByText('缓存空值').parentElement?.style).toMatchObject({
    lineHeight: '1.7',
    filter: 'brightness(0.58)',
  });
  expect(screen.getByRole('slider', { name: '背景不透明度' }).getAttribute('aria-valuemin')).toBe(
    '85',
  );

  await press('恢复默认');
  expect(prefs().appearance).toEqual({ ...defaultPrefsFor('win32').appearance, ...kept });
});

test('a shortcut is checked before it is saved, and taken back when the system refuses it', async () => {
  const { prefs } = await openTab('shortcuts');
  const pause = row('暂停 / 继续聆听');
  const type = async (keys: string) => {
    await userEvent.keyboard(keys);
    await press('保存');
  };
  await press('修改', pause);
  await type('{Shift>}a{/Shift}');
  expect(within(screen.getByRole('dialog')).getByRole('alert').textContent).toBe(
    '仅用 Shift 作为修饰键太容易误触，请组合 Ctrl 或 Alt',
  );

  await type('{Control>}{Alt>}k{/Alt}{/Control}');
  await screen.findByText(/^快捷键 CommandOrControl\+Alt\+K 无法注册/);
  expect(prefs().shortcuts.togglePause).toBe('Control+Alt+Shift+P');
  expect(pause.queryByRole('button', { name: '重置' })).toBeNull();

  await press('修改', pause);
  await type('{Alt>}j{/Alt}');
  await screen.findByText('快捷键已更新');
  expect(prefs().shortcuts.togglePause).toBe('Alt+J');
  await press('重置', pause);
  expect(prefs().shortcuts.togglePause).toBe('Control+Alt+Shift+P');
});

test('a reset leaves the keys that another action has been given since', async () => {
  const { prefs } = await openTab('shortcuts', {
    shortcuts: { togglePause: 'Alt+J', markQuestion: 'CommandOrControl+Alt+Shift+P' },
  });
  await press('重置', row('暂停 / 继续聆听'));
  await screen.findByText('与其他快捷键冲突，请选择其他组合');
  expect(prefs().shortcuts).toMatchObject({
    togglePause: 'Alt+J',
    markQuestion: 'CommandOrControl+Alt+Shift+P',
  });
});

test('Enter saves new keys from wherever the dialog put the focus, and a button reached by Tab keeps it', async () => {
  const { prefs } = await openTab('shortcuts');
  for (const [buttonKeys, stored] of [
    ['{Tab}{Enter}', 'Control+Alt+Shift+P'],
    ['{Enter}', 'Alt+J'],
  ] as const) {
    await press('修改', row('暂停 / 继续聆听'));
    await userEvent.keyboard('{Alt>}j{/Alt}');
    screen.getByRole('button', { name: '关闭' }).focus();
    await userEvent.keyboard(buttonKeys);
    expect(prefs().shortcuts.togglePause).toBe(stored);
  }
});

test('the global shortcuts stand back only while the dialog gets the keys', async () => {
  const { core } = await openTab('shortcuts');
  await press('修改', row('手动标记问题'));
  for (const focused of [false, true]) {
    vi.spyOn(document, 'hasFocus').mockReturnValue(focused);
    fireEvent(window, new Event(focused ? 'focus' : 'blur'));
  }
  await userEvent.keyboard('{Control>}{Escape}{/Control}');
  const told = () =>
    core.heard.filter(([name]) => name === 'shortcut:listening').map(([, on]) => on);
  expect(told()).toEqual([true, false, true]);

  await userEvent.keyboard('{Escape}');
  expect(told()).toEqual([true, false, true, false]);
});

test('a shortcut that another program holds is marked until it is free', async () => {
  const { core } = await openTab('shortcuts');
  const tell = (actions: 'markQuestion'[]) =>
    act(() => core.tell('shortcut:conflict', { message: '', actions, notify: false }));
  tell(['markQuestion']);
  expect(row('手动标记问题').getByText('被别的软件占用了')).toBeTruthy();
  tell([]);
  expect(screen.queryByText('被别的软件占用了')).toBeNull();
});

test('automatic screenshots need consent, and only then show their rules', async () => {
  const { prefs } = await openTab('screenshot');
  const toggle = () => userEvent.click(screen.getByRole('switch', { name: '自动截图识别' }));
  await toggle();
  await press('取消');
  expect(prefs().screenshot.autoCaptureEnabled).toBe(false);
  expect(screen.queryByRole('slider')).toBeNull();

  await toggle();
  await press('我已了解，开启');
  stepUp('冷却时间');
  stepUp('倒计时窗口');
  await toggle();
  expect(prefs().screenshot).toMatchObject({
    autoCaptureEnabled: false,
    cooldownMs: 16_000,
    countdownMs: 2500,
  });
});

test('a list of phrases takes each once, and thirty at most', async () => {
  const some = Array.from({ length: 29 }, (_, at) => `短语${at}`);
  const { prefs } = await openTab('screenshot', {
    screenshot: { autoCaptureEnabled: true, excludePhrases: some },
  });
  const list = row('排除短语（负向）');
  const input = list.getByRole<HTMLInputElement>('textbox');
  await userEvent.type(input, ' 短语3 {Enter} 稍等 {Enter}太多{Enter}');
  expect([prefs().screenshot.excludePhrases, input.value]).toEqual([[...some, '稍等'], '太多']);

  await press('恢复默认', list);
  await press('删除 别看', list);
  expect(prefs().screenshot.excludePhrases).toEqual(['不要看', "don't look"]);
});
