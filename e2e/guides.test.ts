/*
 * Walks through two guides, each in an application of its own. A newcomer puts the welcome off in
 * the main window, looks at a preview, and after a reload must still find the way back to the
 * first step. In the floating window the tour is followed to its last card, interrupted, and
 * offered again.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { accessibilityFaults } from './accessibility';
import { startInterview } from './in-interview';
import { startQuorvel } from './quorvel';
import { stretchTimeLimits } from './time-limits';

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click();

test('a newcomer is led to the first steps, leaves them for later, and finds them again at home', async () => {
  const quorvel = await startQuorvel();
  await stretchTimeLimits(await quorvel.mainWindow());
  const page = await quorvel.signIn({ phone: '19900007777', newcomer: true });
  await page.getByText(/^第 1 步 \/ 共/).waitFor();
  expect(await accessibilityFaults(page, 'the welcome')).toEqual([]);

  await press(page, '以后再说');
  await page.getByRole('heading', { name: '先传一份简历，再练一场' }).waitFor();
  await press(page, '看一下 →');
  await page.getByRole('dialog').locator('button:focus', { hasText: '下一步' }).waitFor();
  expect(await accessibilityFaults(page, 'the preview')).toEqual([]);
  // The keys go to whatever has the focus, hence the wait for the focused button above. No press
  // waits for its effect.
  for (let step = 0; step < 5; step += 1) await page.keyboard.press('Enter');
  await page.getByText('1 / 4').waitFor();

  await page.reload();
  await page.getByText('新手引导还差 3 步').waitFor();
  await press(page, '继续');
  await page.getByText('第 1 步 / 共 4 步').waitFor();
});

test('the tour keeps its card inside a small floating window, which stays usable under it', async () => {
  const quorvel = await startQuorvel();
  const { floating } = await startInterview(quorvel);
  await floating.getByRole('timer').waitFor();
  await quorvel.resize(floating, 680, 480);
  await press(floating, '使用帮助');
  await press(floating, '重新看一遍');

  const card = floating.locator('.qv-guide-step');
  for (let step = 1; step <= 15; step += 1) {
    await card.getByText(`${step} / 15`).waitFor();
    await quorvel.until(`the whole card of step ${step}`, async () => {
      const box = await card.boundingBox();
      // No box means no visible card yet. A card 300 px wide at x = 400 would end at 700, past the
      // 680 px of the window.
      return (
        !!box && box.x >= 0 && box.y >= 0 && box.x + box.width <= 680 && box.y + box.height <= 480
      );
    });
    // The last card stays open, so that the typing below is what removes it.
    if (step < 15) await press(floating, '下一步');
  }

  await floating.getByRole('textbox').click();
  await floating.keyboard.type('x');
  await card.waitFor({ state: 'detached' });
  await press(floating, '使用帮助');
  await floating.getByRole('button', { name: '继续看引导（15/15）' }).waitFor();
  expect(await accessibilityFaults(floating, 'the help')).toEqual([]);
});
