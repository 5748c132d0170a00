/*
 * Two long tests work the application through the viewer's page in a separate Chromium, called the
 * desk. Locators on the application's own windows say where a thing is and whether something has
 * happened there, while pointer and keys go to the desk. placeOf turns a place in a window into
 * one on the desk, and clickAt clicks there. Within a test each step starts from the state that
 * the one before has left, such as a signed-in account or a focused field, so the order matters.
 */
import { once } from 'node:events';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { chromium, type Locator, type Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { WebSocket } from 'ws';
import { LOGIN } from '../stand-ins/server/seed';
import { findChromium } from '../stand-ins/shell/chromium/chromium';
import { askCore } from './ask-core';
import { compose, goTo } from './page-verbs';
import { startQuorvel } from './quorvel';

/** Its page is bundled by the build, so the built one is taken. */
const { startViewer }: typeof import('../stand-ins/shell/viewer/viewer') = await import(
  join(import.meta.dirname, '../.cache/stand-ins/shell/viewer.js')
);

const JOB_PICTURE = join(import.meta.dirname, '../docs/home.png');

/** Somebody sits down at another machine, and opens the address in their browser. */
async function openDesk(): Promise<Page> {
  const browser = await chromium.launch({ executablePath: findChromium(process.env, true) });
  // Registered right after the launch, so the browser is closed even when a later step fails.
  onTestFinished(() => browser.close());
  // The bounds of 780 and 600 and the point beside the window further down are reckoned for this
  // size.
  const desk = await browser.newPage({ viewport: { width: 1000, height: 600 } });
  // The tests read and write the clipboard from within the page, which the browser refuses without
  // these permissions.
  await desk.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  return desk;
}

/**
 * Where the desk shows the middle of something in the only window. The tests look there, and every
 * click and key goes through the desk.
 */
async function placeOf(thing: Locator, desk: Page): Promise<{ x: number; y: number }> {
  // A trial click scrolls the thing into view and waits until it is still and uncovered, but
  // doesn't press. The box is measured only after that, or it could be out of date.
  await thing.click({ trial: true });
  const shown = await desk.getByRole('img').boundingBox();
  const { x = 0, y = 0, width = 0, height = 0 } = (await thing.boundingBox()) ?? {};
  // The picture may be smaller than the window. If 1200 pixels are shown 750 wide, the scale is
  // 0.625, and a button 80 wide at x 400 has its middle at 440, so 275 from the picture's left
  // edge. The same scale serves for the height, so the picture has to keep the window's
  // proportions.
  const scale = (shown?.width ?? 0) / (await thing.page().evaluate(() => innerWidth));
  return {
    x: (shown?.x ?? 0) + (x + width / 2) * scale,
    y: (shown?.y ?? 0) + (y + height / 2) * scale,
  };
}

/**
 * The place is measured anew for each click, since the layout may have changed since the last.
 */
async function clickAt(thing: Locator, desk: Page): Promise<void> {
  const { x, y } = await placeOf(thing, desk);
  await desk.mouse.click(x, y);
}

test('whoever has the viewer’s key works with the application from their own browser, and nobody else', async () => {
  const quorvel = await startQuorvel();
  const address = await startViewer(quorvel.shell);
  const window = await quorvel.mainWindow();

  // Only the origin is kept, so the requests below go out without the key.
  const { origin } = new URL(address);
  const wrongKey = '0'.repeat(32);
  // No path, a path without a key and a path with a wrong key have to get the same empty 404, so
  // the reply doesn't tell them apart.
  for (const path of ['/', '/desk', `/${wrongKey}/task`]) {
    const reply = await fetch(origin + path);
    expect([reply.status, await reply.text()]).toEqual([404, '']);
  }
  // once() rejects when an error comes before the opening. The message expected is that of a
  // connection dropped without any HTTP reply; a reply with a status would give another one.
  const pictures = new WebSocket(`${origin}/${wrongKey}/pictures/1`);
  await expect(once(pictures, 'open')).rejects.toThrow('socket hang up');

  const desk = await openDesk();
  // The first picture comes for longer than a window may take to give it.
  const line = await desk.context().newCDPSession(desk);
  // Throughput is in bytes a second, and -1 means no limit. At 45,000 a picture of 450 kB would
  // take ten seconds.
  const slow = { offline: false, latency: 0, uploadThroughput: -1, downloadThroughput: 45_000 };
  await line.send('Network.emulateNetworkConditions', slow);
  await desk.goto(address);
  const picture = desk.getByRole('img');
  await expect
    .poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth))
    .toBeGreaterThan(0);
  // The slow line belongs to this session and ends with it, so the remaining steps run at full
  // speed.
  await line.detach();
  const shown = await picture.boundingBox();
  // The whole window is there, beside the column with the tray.
  expect((shown?.x ?? 0) + (shown?.width ?? 0)).toBeLessThanOrEqual(780);
  // The lower edge lies within the desk's height, so nobody has to scroll.
  expect((shown?.y ?? 0) + (shown?.height ?? 0)).toBeLessThanOrEqual(600);

  const click = (thing: Locator) => clickAt(thing, desk);
  await click(window.getByRole('button', { name: '密码登录' }));
  await window.getByPlaceholder('请输入密码').waitFor();
  await click(window.getByPlaceholder('请输入手机号'));
  await desk.keyboard.type(LOGIN.phone);
  // Cutting has to bring the text to the desk's clipboard, and pasting has to take it back.
  // Signing in then succeeds only if the field holds the number again.
  await desk.keyboard.press('Control+a');
  await desk.keyboard.press('Control+x');
  await expect.poll(() => desk.evaluate(() => navigator.clipboard.readText())).toBe(LOGIN.phone);
  await desk.keyboard.press('Control+v');
  await click(window.getByPlaceholder('请输入密码'));
  // This puts the text in without any key being pressed, unlike the typing above, so both ways are
  // covered.
  await desk.keyboard.insertText(LOGIN.password);
  // Without the exact match the name would also fit the button 密码登录.
  await click(window.getByRole('button', { name: '登录', exact: true }));
  await window.waitForURL((url) => !url.hash.startsWith('#/login'));

  await goTo(window, '/resume');
  // Its browser's own box would be dismissed, and the viewer's with it.
  desk.on('filechooser', () => {});
  await click(window.getByRole('button', { name: '上传简历' }));
  // The file exists only in memory, with the five bytes that a PDF begins with.
  const resume = { name: '林知夏.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-') };
  await desk.getByLabel('File').setInputFiles(resume);
  await window.getByText(resume.name, { exact: true }).waitFor();

  // The answer is left open while the desk takes the download, and is read only after the
  // application has ended.
  const saving = askCore(window, 'file:save', { defaultPath: '面试.json', content: '{}' });
  // Nothing is awaited between the request and this line, so the download can't come before
  // somebody listens for it.
  const downloading = desk.waitForEvent('download');
  const download = await downloading;
  expect(download.suggestedFilename()).toBe('面试.json');
  expect(readFileSync(await download.path(), 'utf8')).toBe('{}');

  await goTo(window, '/knowledge');
  const countWindows = () => desk.locator('.window').count();
  // The same keys call the floating window up and put it away, so the count goes from one to two
  // and back.
  await desk.keyboard.press('Control+Alt+h');
  await quorvel.floatingWindow();
  await expect.poll(countWindows).toBe(2);
  await desk.keyboard.press('Control+Alt+h');
  await expect.poll(countWindows).toBe(1);
  const search = window.getByPlaceholder('搜索资料名称');
  await click(search);
  // It comes back without the focus, since whoever calls it up may be typing.
  await desk.getByRole('button', { name: 'alt+control+h' }).evaluate((button: HTMLElement) => {
    // The button holds the desk's focus when it is clicked. The typing that follows must still
    // reach the search field.
    button.focus();
    button.click();
  });
  await expect.poll(countWindows).toBe(2);
  await desk.keyboard.type('React');
  await expect.poll(() => search.inputValue()).toBe('React');

  // The menu is drawn anew when its status line changes, which may be between press and release.
  await desk.getByRole('button', { name: /^退出/ }).dispatchEvent('click');
  expect(await quorvel.shell.exited).toBe(0);
  // Where no path was answered, the current folder stands in. It exists, so the check fails
  // instead of passing for want of a path.
  expect(existsSync((await saving)?.filePath ?? '.')).toBe(false);
  await expect
    .poll(() => desk.locator('body').innerText())
    .toBe('The application has ended, or can’t be reached.');
  // Whoever wants to go to the next address needs the keys.
  const taken = await desk.evaluateHandle(() => {
    // The list lives in the page and is read through the handle. It takes only keys whose default
    // was prevented, so an empty list means that the browser got both Control and l.
    const keys: string[] = [];
    addEventListener('keydown', (event) => event.defaultPrevented && keys.push(event.key));
    return keys;
  });
  await desk.keyboard.press('Control+l');
  expect(await taken.jsonValue()).toEqual([]);
});

test('a real hand lets go beside a window, moves it, pastes in every way and drags a file into it', async () => {
  const quorvel = await startQuorvel();
  const window = await quorvel.signIn({ at: '/jobs' });
  const desk = await openDesk();
  await desk.goto(await startViewer(quorvel.shell));
  await desk.getByRole('img').waitFor();
  const click = (thing: Locator) => clickAt(thing, desk);
  // This lies within the desk but is meant to miss the window's picture, for letting go and
  // pointing where no window is.
  const beside = { x: 770, y: 590 };
  // The button stays down at the end, so a test can look at what is in hand before it releases.
  // The five steps give the moves in between that a drag consists of.
  const grab = async (from: { x: number; y: number }, to: { x: number; y: number }) => {
    await desk.mouse.move(from.x, from.y);
    await desk.mouse.down();
    await desk.mouse.move(to.x, to.y, { steps: 5 });
  };
  const button = (name: string) => window.getByRole('button', { name, exact: true });

  await click(window.getByText('看板', { exact: true }));
  const column = (name: string) => window.getByRole('region', { name, exact: true });
  // The card is looked up anew at each use, so the same helper finds it in its new column after
  // the move.
  const cardIn = (name: string) => column(name).getByRole('button', { name: /鹿溪文化/ });
  const inHand = window.locator('[data-dragged=true]');
  await grab(await placeOf(cardIn('想投'), desk), beside);
  await inHand.waitFor();
  // The release happens outside the picture and must still reach the window, or the card would
  // stay in hand. It also has to remain in its column, where the second drag picks it up.
  await desk.mouse.up();
  await inHand.waitFor({ state: 'hidden' });
  await grab(await placeOf(cardIn('想投'), desk), await placeOf(column('笔试'), desk));
  await desk.mouse.up();
  await cardIn('笔试').waitFor();

  const hint = window.getByText('点击查看与切换');
  const { x, y } = await placeOf(window.getByRole('button', { name: /^截屏与共享/ }), desk);
  await desk.mouse.move(x, y);
  await hint.waitFor();
  // Leaving the picture has to count as leaving the button, or its hint would stay.
  await desk.mouse.move(beside.x, beside.y);
  await hint.waitFor({ state: 'hidden' });

  await click(button('添加岗位'));
  const text = window.getByRole('textbox', { name: '岗位描述' });
  await click(text);
  const grip = await desk.locator('.grip').boundingBox();
  const handle = { x: (grip?.x ?? 0) + 5, y: (grip?.y ?? 0) + 3 };
  // Moving the window by its grip must not take the focus from the text field, which the typing
  // afterwards shows.
  await grab(handle, { x: handle.x + 20, y: handle.y });
  await desk.mouse.up();
  await desk.keyboard.type('React ');
  await expect.poll(() => text.inputValue()).toBe('React ');

  // Leaving with text unsaved brings up a question on the desk. Once that is answered and gone,
  // keys must reach the text field again.
  await desk.getByRole('button', { name: /^退出/ }).dispatchEvent('click');
  await desk.getByRole('button', { name: '继续编辑' }).click();
  await desk.getByRole('dialog').waitFor({ state: 'hidden' });
  await compose(desk, 'qianduan', '前端');
  // This fills the clipboard of the desk's browser, from which each of the three pastes below adds
  // the text once.
  await desk.evaluate(() => navigator.clipboard.writeText('，杭州'));
  // The capital is that of Caps Lock.
  for (const keys of ['Control+v', 'Control+V', 'Shift+Insert']) await desk.keyboard.press(keys);
  await expect.poll(() => text.inputValue()).toBe('React 前端，杭州，杭州，杭州');

  await click(window.getByText('截图识别'));
  const zone = await placeOf(window.getByText(/^把岗位页面截图拖到这里/), desk);
  const hand = await desk.context().newCDPSession(desk);
  // The first drop lands beside the window. A browser opens a dropped file that the page doesn't
  // take, which would replace the desk, so the second drop works only if the page has held the
  // first one back.
  for (const place of [beside, zone]) {
    const data = { items: [], files: [JOB_PICTURE], dragOperationsMask: 1 };
    for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
      await hand.send('Input.dispatchDragEvent', { type, ...place, data });
    }
  }
  await window.getByRole('img', { name: '岗位截图' }).waitFor();
});
