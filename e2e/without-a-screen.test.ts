import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium, type Locator } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { LOGIN } from '../stand-ins/server/seed';
import { findChromium } from '../stand-ins/shell/chromium/chromium';
import { askCore } from './ask-core';
import { goTo } from './page-verbs';
import { startQuorvel } from './quorvel';

/** Its page is bundled by the build, so the built one is taken. */
const { startViewer }: typeof import('../stand-ins/shell/viewer/viewer') = await import(
  join(import.meta.dirname, '../.cache/stand-ins/shell/viewer.js')
);

test('whoever has the viewer’s key works with the application from their own browser, and nobody else', async () => {
  const quorvel = await startQuorvel();
  const address = await startViewer(quorvel.shell);
  const window = await quorvel.mainWindow();

  const { origin } = new URL(address);
  for (const path of ['/', '/desk', `/${'0'.repeat(32)}/picture/1`]) {
    const reply = await fetch(origin + path);
    expect([reply.status, await reply.text()]).toEqual([404, '']);
  }

  const browser = await chromium.launch({ executablePath: findChromium(process.env, true) });
  onTestFinished(() => browser.close());
  const desk = await browser.newPage({ viewport: { width: 1000, height: 600 } });
  await desk.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  // The first picture comes for longer than a window may take to give it.
  const line = await desk.context().newCDPSession(desk);
  const slow = { offline: false, latency: 0, uploadThroughput: -1, downloadThroughput: 45_000 };
  await line.send('Network.emulateNetworkConditions', slow);
  await desk.goto(address);
  const picture = desk.getByRole('img');
  await expect
    .poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth))
    .toBeGreaterThan(0);
  await line.detach();
  const shown = await picture.boundingBox();
  // The whole window is there, beside the column with the tray.
  expect((shown?.x ?? 0) + (shown?.width ?? 0)).toBeLessThanOrEqual(780);
  expect((shown?.y ?? 0) + (shown?.height ?? 0)).toBeLessThanOrEqual(600);
  const scale = (shown?.width ?? 0) / (await window.evaluate(() => innerWidth));

  // The test only looks where things are; every click and key goes through the viewer.
  const click = async (thing: Locator): Promise<void> => {
    await (await thing.elementHandle())?.waitForElementState('stable');
    const { x = 0, y = 0, width = 0, height = 0 } = (await thing.boundingBox()) ?? {};
    await picture.click({ position: { x: (x + width / 2) * scale, y: (y + height / 2) * scale } });
  };
  await click(window.getByRole('button', { name: '密码登录' }));
  await window.getByPlaceholder('请输入密码').waitFor();
  await click(window.getByPlaceholder('请输入手机号'));
  await desk.keyboard.type(LOGIN.phone);
  await desk.keyboard.press('Control+a');
  await desk.keyboard.press('Control+x');
  await expect.poll(() => desk.evaluate(() => navigator.clipboard.readText())).toBe(LOGIN.phone);
  await desk.keyboard.press('Control+v');
  await click(window.getByPlaceholder('请输入密码'));
  await desk.keyboard.insertText(LOGIN.password);
  await click(window.getByRole('button', { name: '登录', exact: true }));
  await window.waitForURL((url) => !url.hash.startsWith('#/login'));

  await goTo(window, '/resume');
  // Its browser's own box would be dismissed, and the viewer's with it.
  desk.on('filechooser', () => {});
  await click(window.getByRole('button', { name: '上传简历' }));
  const resume = { name: '林知夏.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-') };
  await desk.getByLabel('File').setInputFiles(resume);
  await window.getByText(resume.name, { exact: true }).waitFor();

  const saving = askCore(window, 'file:save', { defaultPath: '面试.json', content: '{}' });
  const downloading = desk.waitForEvent('download');
  const download = await downloading;
  expect(download.suggestedFilename()).toBe('面试.json');
  expect(readFileSync(await download.path(), 'utf8')).toBe('{}');

  await goTo(window, '/knowledge');
  const countWindows = () => desk.locator('.window').count();
  await desk.keyboard.press('Control+Alt+h');
  await quorvel.floatingWindow();
  await expect.poll(countWindows).toBe(2);
  await desk.keyboard.press('Control+Alt+h');
  await expect.poll(countWindows).toBe(1);
  const search = window.getByPlaceholder('搜索资料名称');
  await click(search);
  // It comes back without the focus, since whoever calls it up may be typing.
  await desk.getByRole('button', { name: 'alt+control+h' }).evaluate((button: HTMLElement) => {
    button.focus();
    button.click();
  });
  await expect.poll(countWindows).toBe(2);
  await desk.keyboard.type('React');
  await expect.poll(() => search.inputValue()).toBe('React');

  // The menu is drawn anew when its status line changes, which may be between press and release.
  await desk.getByRole('button', { name: /^退出/ }).dispatchEvent('click');
  expect(await quorvel.shell.exited).toBe(0);
  expect(existsSync((await saving)?.filePath ?? '.')).toBe(false);
  await expect
    .poll(() => desk.locator('body').innerText())
    .toBe('The application has ended, or can’t be reached.');
});
