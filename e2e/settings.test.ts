import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test as testAlone } from 'vitest';
import type { Prefs } from '#shared/prefs/prefs';
import { askCore } from './ask-core';
import { test } from './fixture';
import { startInterview } from './in-interview';
import { goTo, setTheme } from './page-verbs';
import { type Quorvel, startQuorvel } from './quorvel';

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

function storedPrefs({ userData }: Quorvel): Prefs {
  return JSON.parse(readFileSync(join(userData, 'prefs.json'), 'utf8'));
}

/** How far below the top of the pages' column a card stands. */
function distanceFromTop(page: Page, card: string): Promise<number> {
  return page.getByRole('region', { name: card }).evaluate((section) => {
    const top = (element: Element | null) => element?.getBoundingClientRect().top ?? 0;
    return Math.round(top(section) - top(section.closest('main')));
  });
}

test('a link to a section brings its card to the top, and opens its tab', async ({ page }) => {
  for (const [section, card, tab] of [
    ['shortcuts', '偏好中心', '快捷键'],
    ['devices', '偏好中心', '设备'],
    ['privacy', '隐私与权限', '外观'],
  ] as const) {
    await goTo(page, `/settings?section=${section}`);
    await page.getByRole('tab', { name: tab, selected: true }).waitFor();
    await expect.poll(() => distanceFromTop(page, card)).toBe(16);
  }
});

test('a contrast theme of the system hides no control, and shows as chosen only what is', async ({
  page,
}) => {
  await setTheme(page, 'dark');
  await page.emulateMedia({ forcedColors: 'active' });
  // As all grounds are in the theme that is played here.
  const isWhite = (shape: string) =>
    page
      .locator(shape)
      .first()
      .evaluate((element) => getComputedStyle(element).backgroundColor === 'rgb(255, 255, 255)');
  const white: string[] = [];
  for (const [at, ...shapes] of [
    ['/settings', '.ant-switch', '.ant-slider-track', '.ant-segmented-item-selected'],
    ['/settings?section=devices', '.qv-meter'],
    ['/about', '.ant-radio-checked', '.ant-radio:not(.ant-radio-checked)', '.qv-status-dot'],
  ] as const) {
    await goTo(page, at);
    for (const shape of shapes) if (await isWhite(shape)) white.push(shape);
  }
  await page.emulateMedia({ forcedColors: null });
  expect(white).toEqual(['.ant-radio:not(.ant-radio-checked)']);
});

test('our shortcuts stand back while one is typed, and one that the system refuses is not kept', async ({
  quorvel,
  page,
}) => {
  const { shell } = quorvel;
  const isHeard = () => shell.ask('pressShortcut', 'Control+Alt+M');
  const changePause = () =>
    page
      .getByRole('listitem', { name: '暂停 / 继续聆听' })
      .getByRole('button', { name: '修改' })
      .click();
  await shell.ask('takeShortcut', 'Alt+K');
  await goTo(page, '/settings?section=shortcuts');
  const before = await shell.ask('listShortcuts');
  const { shortcuts } = await askCore(page, 'prefs:read');

  await changePause();
  await expect.poll(isHeard).toBe(false);
  await page.keyboard.press('Alt+K');
  await page.keyboard.press('Enter');
  await page.getByText(/^快捷键 Alt\+K 无法注册/).waitFor();
  await expect.poll(() => storedPrefs(quorvel).shortcuts.togglePause).toBe(shortcuts.togglePause);
  await expect.poll(() => shell.ask('listShortcuts')).toEqual(expect.arrayContaining(before));
  await expect.poll(isHeard).toBe(true);

  // A page that goes while it listens can't give them back by itself.
  await changePause();
  await expect.poll(isHeard).toBe(false);
  await page.reload();
  await expect.poll(isHeard).toBe(true);
});

test('the word that a shortcut is taken goes by itself, also when it comes again while it fades', async ({
  quorvel: { shell },
  page,
}) => {
  await page.emulateMedia({ reducedMotion: 'no-preference' });
  await page.addStyleTag({
    content: '.ant-message-fade-leave { transition-duration: 1000s !important }',
  });
  const shown = () => page.locator('.ant-message-notice:not(.ant-message-fade-leave)').count();
  await shell.ask('takeShortcut', 'Alt+K');

  for (const shortcuts of [{ markQuestion: 'Alt+K' }, { togglePause: 'Alt+J' }]) {
    await askCore(page, 'prefs:update', { shortcuts });
    await expect.poll(shown).toBe(1);
    await page.evaluate(() => {
      const now = Date.now;
      Date.now = () => now() + 8000;
    });
    await expect.poll(shown).toBe(0);
  }
});

test('the background sound is cut while the devices are tried, and comes back after a wait', async ({
  page,
}) => {
  await goTo(page, '/settings');
  await page.evaluate(() => {
    const ear = { loudness: () => 0 };
    Object.assign(window, { ear });
    // Whatever is sent to the speakers passes a meter as well.
    const { connect } = AudioNode.prototype;
    AudioNode.prototype.connect = function tap(this: AudioNode, to: AudioNode) {
      if (to === this.context.destination) {
        const meter = new AnalyserNode(this.context);
        const samples = new Float32Array(meter.fftSize);
        Reflect.apply(connect, this, [meter]);
        ear.loudness = () => {
          meter.getFloatTimeDomainData(samples);
          return this.context.state === 'running' ? Math.max(...samples) : 0;
        };
      }
      return Reflect.apply(connect, this, [to]);
    } as typeof connect;
  });
  const isAudible = async () => (await page.evaluate<number>('ear.loudness()')) > 0.001;

  await page.getByRole('switch', { name: '放松背景音' }).click();
  await expect.poll(isAudible).toBe(true);
  await page.getByRole('tab', { name: '设备' }).click();
  await expect.poll(isAudible).toBe(false);

  const leftAt = performance.now();
  await page.getByRole('tab', { name: '面试' }).click();
  await expect.poll(isAudible).toBe(true);
  expect(performance.now() - leftAt).toBeGreaterThan(1500);
});

testAlone(
  'a change in the floating window holds at once in both windows, and is stored',
  async () => {
    const quorvel = await startQuorvel();
    const { floating, main } = await startInterview(quorvel);
    await press(floating, '设置');
    await floating.getByRole('region', { name: 'App 外观' }).getByText('深色').click();
    await floating.getByRole('region', { name: '悬浮窗阅读舒适' }).getByText('浅色').click();

    await main.locator('html[data-theme=dark]').waitFor({ state: 'attached' });
    await floating.locator('html[data-theme=light]').waitFor({ state: 'attached' });
    await expect
      .poll(() => storedPrefs(quorvel).appearance)
      .toMatchObject({ appTheme: 'dark', floatingTheme: 'light' });
  },
);
