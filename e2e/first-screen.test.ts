/*
 * Checks the screens that a start can lead to: with a silent server, after a sign-in elsewhere,
 * and when a page is unknown or fails to load. `holdLongTimers` stops timers above `SOON_MS` from
 * running out, so a first screen that waits for one doesn't appear and its test fails. The
 * accessibility test walks through its screens in one go, and each step starts from where the last
 * one ended.
 */
import { readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import { describe, expect } from 'vitest';
import { LOGIN } from '../stand-ins/server/seed';
import { accessibilityFaults } from './accessibility';
import { test } from './fixture';
import { goTo } from './page-verbs';
import { startQuorvel } from './quorvel';
import { HOME, signIn } from './sign-in';

const SILENCE = '暂时连不上服务器，部分功能不可用，连上后会自动恢复';

/** No first screen may wait for a timer longer than this. */
const SOON_MS = 3000;

describe('a start', () => {
  test('a silent server keeps nobody waiting, and is named as what doesn’t work', async ({
    quorvel,
    loginPage: page,
  }) => {
    const { server } = quorvel;
    const startWithSilentServer = async (firstScreen: string): Promise<void> => {
      // Silence and held timers must both be in place before the reload, since a script added to a
      // page takes effect only from its next load.
      server.steer.always('*').staySilent();
      const letTimePass = await holdLongTimers(page, SOON_MS);
      await page.reload();
      await page.getByText(firstScreen).waitFor();
      expect(await page.getByRole('alert').textContent()).toBe(SILENCE);
      // Without this, whatever the page does on a long timer would stay undone in the steps that
      // follow.
      await letTimePass();
    };

    await startWithSilentServer('首次使用直接登录即可，无需注册');
    server.steer.reset();
    // Nothing is reloaded here: the notice has to go by itself once the server answers.
    await page.getByText(SILENCE).waitFor({ state: 'hidden' });
    await signIn(page);
    await startWithSilentServer(HOME);
  });

  test('who signs in on another computer is told so here, and signed out', async ({
    quorvel,
    page,
  }) => {
    quorvel.server.steer.signInElsewhere(LOGIN.phone);
    await page.reload();
    await page.getByText('您的账号已在其他设备登录，本设备已下线').waitFor();
    await page.getByPlaceholder('请输入手机号').waitFor();
  });
});

test('layout, dialogs and error screens can be used by everybody, in both themes', async () => {
  // Outside macOS the page draws the window's buttons.
  const page = await (await startQuorvel({ platform: 'win32' })).signIn();
  // Faults are collected and compared once at the end, so a fault on one screen doesn't hide those
  // of the next.
  const faults = await accessibilityFaults(page, 'layout');
  await page.getByRole('button', { name: '林知夏' }).click();
  faults.push(...(await accessibilityFaults(page, 'account')));
  await page.getByRole('button', { name: '退出登录' }).click();
  faults.push(...(await accessibilityFaults(page, 'dialog')));
  // Whatever is open, the window can be closed.
  await page.getByRole('button', { name: '关闭', exact: true }).click({ trial: true });
  await page.getByRole('button', { name: '取消' }).click();

  await goTo(page, '/nowhere');
  await page.getByText('页面不存在').waitFor();
  faults.push(...(await accessibilityFaults(page, 'unknown page')));

  // Code that a page has loaded stays in memory until a reload. Only after that does removing the
  // file make the way to the login fail.
  await page.reload();
  removePage(page, 'login-page');
  await goTo(page, '/login');
  await page.getByText('页面出了点问题').waitFor();
  faults.push(...(await accessibilityFaults(page, 'error screen')));
  expect(faults).toEqual([]);
});

/** From the next load on, no longer timer of the page runs out. Gives the end of that. */
async function holdLongTimers(page: Page, longestMs: number): Promise<() => Promise<void>> {
  // The function is sent to the page as text and can't see the variables around it, so the limit
  // is handed over as an argument.
  const script = await page.addInitScript((longestMs) => {
    const { setTimeout } = window;
    let isHeld = true;
    addEventListener('let-time-pass', () => {
      isHeld = false;
    });
    const held = (run: () => void, delayMs = 0): number => {
      // The limit itself still passes: with 3000, a delay of 3000 runs as usual and one of 3001 is
      // held.
      if (delayMs <= longestMs) return setTimeout(run, delayMs);
      // `clearTimeout` ends an interval, too.
      const timer = window.setInterval(() => {
        // While time is held, each round does nothing; the first round after the release runs the
        // callback once. A timer of 5000 ms set at 0 and released at 7000 runs at 10000.
        if (isHeld) return;
        clearInterval(timer);
        run();
      }, delayMs);
      return timer;
    };
    Object.assign(window, { setTimeout: held });
  }, longestMs);
  return async () => {
    // The script goes first, so later loads have ordinary timers again. The event then frees those
    // of the page that is open.
    await script.dispose();
    await page.evaluate(() => dispatchEvent(new Event('let-time-pass')));
  };
}

/** Takes the code of a page out of this copy of the application. */
function removePage(page: Page, name: string): void {
  // The route after the `#` is cut off, and the folder is found beside the page's own file. This
  // works only for a page loaded from a file address.
  const assets = fileURLToPath(new URL('./assets', page.url().replace(/#.*/, '')));
  for (const file of readdirSync(assets)) {
    // Only the start of the file name is compared, so whatever follows the page's name in it
    // doesn't matter.
    if (file.startsWith(name)) rmSync(join(assets, file));
  }
}
