import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { test } from './fixture';
import { goTo, settle } from './page-verbs';
import { startQuorvel } from './quorvel';
import { signIn } from './sign-in';

test('the frame stands still, and serves the keyboard and enlarged pages', async () => {
  // Outside macOS the page draws the window's buttons.
  const quorvel = await startQuorvel({ platform: 'win32' });
  const page = await quorvel.forgetEverybody();
  expect(await hasItsFontFromTheStart(page)).toBe(true);

  await signIn(page);
  await expect.poll(() => page.evaluate(() => document.activeElement?.tagName)).toBe('MAIN');
  expect(await lastButtons(page)).toEqual(['最小化', '最大化', '关闭']);
  expect(await overflowWhileEntering(page, '/nowhere')).toBe(0);
  expect(await narrowedByScrollbar(page)).toBe(0);

  // An ordinary window at 200 %.
  await page.setViewportSize({ width: 600, height: 400 });
  const home = page.getByRole('link', { name: '首页', exact: true });
  await expect.poll(async () => (await home.boundingBox())?.width).toBeLessThan(60);
  await page.evaluate(() => location.assign('#/login'));
  await page.getByPlaceholder('请输入手机号').waitFor();
  expect(await page.getByText('AI 面试助手').isVisible()).toBe(false);
});

test('who leaves a menu, or the dialog that it has opened, is back at its button', async ({
  page,
}) => {
  // Marked text keeps the focus from the buttons in it, and must not reach over to the next page.
  await page.keyboard.press('ControlOrMeta+A');
  await goTo(page, '/resume');
  const more = page.getByRole('button', { name: '更多操作' }).first();
  await more.waitFor();
  expect(await page.evaluate(() => `${getSelection()}`)).toBe('');

  const dialog = page.getByRole('dialog');

  await more.press('Enter');
  await page.locator('[role=menuitem]:focus').waitFor();
  // Until the menu has faded away, Escape is its own.
  await settle(page, () => pressAtOnce(page, 'ArrowUp', 'Enter'));
  await dialog.getByText('确认删除').waitFor();
  await dialog.locator(':focus').waitFor();
  await page.keyboard.press('Escape');
  await more.and(page.locator(':focus')).waitFor();

  await goTo(page, '/interview-config');
  await page.getByRole('button', { name: /^检测为/ }).press('Enter');
  await settle(page, () => page.locator('[role=menuitem]:focus').press('Enter'));
  expect(await page.locator('[role=menu]').isVisible()).toBe(false);
  await page.locator('button:focus', { hasText: '已指定' }).waitFor();
});

/** A busy page gets several keys before it draws anything. */
const pressAtOnce = (page: Page, ...keys: string[]) =>
  Promise.all(keys.map((key) => page.keyboard.press(key)));

/** Looks at the login page in the moment in which it is put into the document. */
async function hasItsFontFromTheStart(page: Page): Promise<boolean> {
  await page.getByPlaceholder('请输入手机号').waitFor();
  await page.addInitScript(() => {
    new MutationObserver(() => {
      const login = document.querySelector('.qv-login');
      if (!login) return;
      const font = `1em ${getComputedStyle(login).fontFamily}`;
      document.body.dataset.fontWasThere ??= `${document.fonts.check(font, login.textContent)}`;
    }).observe(document, { childList: true, subtree: true });
  });
  await page.reload();
  await page.getByPlaceholder('请输入手机号').waitFor();
  return (await page.locator('body').getAttribute('data-font-was-there')) === 'true';
}

const lastButtons = (page: Page): Promise<(string | null)[]> =>
  page
    .locator('#root :is(a, button)')
    .evaluateAll((stops) => stops.slice(-3).map((stop) => stop.ariaLabel));

/** By how many pixels a short page sticks out of its column as it begins to enter. */
async function overflowWhileEntering(page: Page, path: string): Promise<number> {
  await page.emulateMedia({ reducedMotion: 'no-preference' });
  await page.addStyleTag({ content: '.qv-page-enter { animation-play-state: paused !important }' });
  await page.evaluate((path) => location.assign(`#${path}`), path);
  await page.getByText('页面不存在').waitFor();
  return page.getByRole('main').evaluate((main) => main.scrollHeight - main.clientHeight);
}

/** By how many pixels a short page gets narrower, and its buttons move, as it grows long. */
const narrowedByScrollbar = (page: Page): Promise<number> =>
  page.getByRole('main').evaluate((main) => {
    const widthBefore = main.clientWidth;
    main.style.paddingBottom = '200vh';
    return widthBefore - main.clientWidth;
  });
