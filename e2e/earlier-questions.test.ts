import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { asked, openInterview, written } from './told-interview';

const TWO_LINES = '如果消息重复投递了，你会怎么保证同一笔订单不会被扣两次款，又不让用户等太久？';

/** The numbers of the questions that can be read in their list, from its top. */
function inSight(page: Page): Promise<string[]> {
  return page.locator('.qv-question').evaluateAll((rows) => {
    const seen = rows.filter((row) => {
      const { left, top, height } = row.getBoundingClientRect();
      return row.contains(document.elementFromPoint(left + 30, top + height / 2));
    });
    return seen.map((row) => row.querySelector('.qv-question-number')?.textContent ?? '');
  });
}

async function openQuestions() {
  const { quorvel, page, tell } = await openInterview();
  let count = 0;
  const row = (question: number) => page.locator(`.qv-question[data-round="${question}"]`);
  async function ask(text = `第${count + 1}个问题`): Promise<void> {
    count++;
    await tell(...asked(count, text), written(count, '先说结论', true));
    await row(count).waitFor();
  }
  async function takeBack(): Promise<void> {
    await tell(['answer:skipped', { roundNum: count, kind: 'incomplete', message: '' }]);
    await row(count--).waitFor({ state: 'detached' });
  }
  for (let before = 0; before < 5; before++) await ask();
  return { quorvel, page, tell, row, ask, takeBack, newest: () => `Q${count}` };
}

test('the next question comes into sight beside an earlier one that is chosen', async () => {
  const { quorvel, page, row, ask, takeBack, newest } = await openQuestions();
  const list = page.locator('.qv-questions-scroller');
  const place = () => list.evaluate(({ scrollTop }) => scrollTop);
  for (const [width, height] of [
    [720, 560],
    [600, 400],
  ] as const) {
    await quorvel.resize(page, width, height);
    await page.getByRole('button', { name: '回到最新' }).click();
    await expect.poll(() => inSight(page)).toContain(newest());
    const before = (await inSight(page)).at(-2) ?? '';
    await list.getByText(before, { exact: true }).click();
    await ask(TWO_LINES);
    await expect.poll(() => inSight(page)).toEqual(expect.arrayContaining([before, newest()]));

    await page.locator('.qv-transcript-tag').getByText('Q2', { exact: true }).click();
    for (const _next of ['first', 'second']) {
      await ask();
      await expect.poll(() => inSight(page)).toEqual(expect.arrayContaining(['Q2', newest()]));
    }

    // Whoever corrects a question sees what has come meanwhile when they are done…
    await row(2).press('F2');
    await page.getByLabel(/^编辑问题/).waitFor();
    const field = await place();
    await ask();
    expect(await place()).toBe(field);
    await page.keyboard.press('Escape');
    await expect.poll(() => inSight(page)).toEqual(expect.arrayContaining(['Q2', newest()]));

    // …or what comes next…
    await page.locator('.qv-transcript-tag').getByText('Q4', { exact: true }).click();
    await row(4).press('F2');
    await page.getByLabel(/^编辑问题/).press('Escape');
    await page.getByLabel(/^编辑问题/).waitFor({ state: 'detached' });
    await ask();
    await expect.poll(() => inSight(page)).toEqual(expect.arrayContaining(['Q4', newest()]));

    // …and whoever looks for an earlier one isn't taken away from it.
    await list.hover();
    await page.mouse.wheel(0, -5000);
    await expect.poll(place).toBe(0);
    await ask();
    expect(await place()).toBe(0);

    // Once it is found and chosen, the next one comes into sight again, but not the end before it.
    await row(1).dblclick();
    await page.getByLabel(/^编辑问题/).waitFor();
    await page.keyboard.press('Escape');
    await page.getByLabel(/^编辑问题/).waitFor({ state: 'detached' });
    expect(await place()).toBe(0);
    await takeBack();
    expect(await place()).toBe(0);
    await ask();
    await expect.poll(() => inSight(page)).toEqual(expect.arrayContaining(['Q1', newest()]));

    // A field stays where it is, whatever is shown meanwhile.
    await row(1).press('F2');
    await page.getByLabel(/^编辑问题/).waitFor();
    const corrected = await place();
    await page.getByRole('button', { name: '回到最新' }).click();
    expect(await place()).toBe(corrected);
    await page.getByLabel(/^编辑问题/).press('Escape');
  }
});

test('the list stands still while the words of a question at its edge are selected', async () => {
  const { page, row, ask, newest } = await openQuestions();
  const list = page.locator('.qv-questions-scroller');
  const place = () => list.evaluate(({ scrollTop }) => scrollTop);
  await ask(TWO_LINES);
  await page.locator('.qv-transcript-tag').getByText('Q3', { exact: true }).click();
  await ask();
  await expect.poll(() => inSight(page)).toEqual(expect.arrayContaining(['Q3', newest()]));
  const before = await place();

  const { x = 0, y = 0 } = (await row(3).getByText('第3个问题').boundingBox()) ?? {};
  await page.mouse.move(x + 2, y + 8);
  await page.mouse.down();
  // The browser scrolls a little with each frame.
  for (let right = 0; right < 100; right += 5) {
    await page.mouse.move(x + right, y + 8);
    await page.evaluate(() => new Promise(requestAnimationFrame));
  }
  expect(await place()).toBe(before);
  await page.mouse.up();
  expect(await page.evaluate(() => String(getSelection()))).toBe('第3个问题');
  await ask();
  await expect.poll(() => inSight(page)).toEqual(expect.arrayContaining(['Q3', newest()]));
});

test('a double click corrects the question on which it began, and lets an answer go on', async () => {
  const { page, tell, row, ask } = await openQuestions();
  const corrected = () => page.getByLabel(/^编辑问题/).inputValue();
  await ask(TWO_LINES);
  // The newest question gives up its second line at the first click, and the rows move down.
  await row(5).dblclick({ position: { x: 60, y: 4 } });
  expect(await corrected()).toBe('第5个问题');
  await page.keyboard.press('Escape');

  // The first press on a window behind another never reaches the page.
  await page.evaluate(() => window.dispatchEvent(new Event('blur')));
  await row(4).hover();
  await page.mouse.down({ clickCount: 2 });
  await page.mouse.up({ clickCount: 2 });
  expect(await corrected()).toBe('第4个问题');

  // The button goes with its field, and the second click falls on another question.
  await page.getByRole('button', { name: '取消 Esc' }).dblclick();
  await page.getByLabel(/^编辑问题/).waitFor({ state: 'detached' });

  await tell(...asked(7, 'monitoring'), written(7, '先看监控'));
  await row(7).getByText('monitoring').dblclick();
  await tell(written(7, '，再止损'));
  await page.getByText('先看监控，再止损').waitFor();
});
