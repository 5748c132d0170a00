/*
 * Tells an interview page made-up events and checks where its answer pane stands afterwards.
 * `asked` opens a round and `written` adds text to it, with a third argument that finishes the
 * answer. `place` turns the scroll position into 'beginning', 'end' or the text of a line, which
 * is what the tests compare. The pane reacts a little later than it is told, so they poll or let
 * two frames pass before they trust a position.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { asked, openInterview, type Told, written } from './told-interview';

const LINES = Array.from({ length: 60 }, (_, line) => `第${line + 1}行先看监控`);
const BEGINNING = LINES.slice(0, 40).join('\n\n');
const REST = `\n\n${LINES.slice(40).join('\n\n')}`;

/** The highest line of the answer in sight. The first one sticks there, and says nothing. */
function place(page: Page): Promise<string | undefined> {
  return page.locator('.qv-answer-scroller').evaluate((pane) => {
    const { scrollTop, scrollHeight, clientHeight } = pane;
    if (scrollTop === 0) return 'beginning';
    // Scroll positions can be fractions, so the end has a tolerance: with a height of 3000 and 600
    // in sight, 2398.5 leaves 1.5 and counts as the end.
    if (scrollHeight - scrollTop - clientHeight < 2) return 'end';
    const { top } = pane.getBoundingClientRect();
    const lines = [...pane.querySelectorAll('.qv-answer-text > p + p')];
    // A line that is partly cut off at the top still counts, as its bottom is below the pane's
    // edge.
    return lines.find((line) => line.getBoundingClientRect().bottom > top)?.textContent;
  });
}

/** The pane hears with the next frame that it was scrolled, or that its text has grown. */
async function twoFrames(): Promise<void> {
  // Runs inside the page, so it can't use anything defined outside it. Size observers are called
  // after the animation callbacks of a frame, so one frame alone could be too early.
  for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
}

async function scrollTo(page: Page, line: string): Promise<void> {
  await page.getByText(line).evaluate((element) => element.scrollIntoView());
  await page.evaluate(twoFrames);
  expect(await place(page)).toBe(line);
}

test('a finished answer is read from its beginning, unless somebody has turned elsewhere in it', async () => {
  const { page, tell } = await openInterview();
  // So that the way back takes no time, and who is still there will stay.
  await page.emulateMedia({ reducedMotion: 'reduce' });
  const selectWords = async () => {
    await page.getByText('第40行').dblclick({ position: { x: 8, y: 8 } });
    await page.getByRole('toolbar').waitFor();
  };
  // What a person does while the answer is still being written. The keys return in `places`, and
  // as the message of a failed comparison.
  const turns = {
    nowhere: async () => {},
    'to a click': () => page.locator('.qv-answer-scroller').click(),
    'further up': () => scrollTo(page, LINES[9] ?? ''),
    'to selected words': selectWords,
    async 'to an example'() {
      await selectWords();
      await page.getByRole('button', { name: '举例说明' }).click();
      await page.getByRole('button', { name: '复制展开内容' }).waitFor();
    },
  };

  const places: Record<string, string | undefined> = {};
  let round = 0;
  // Leaves an unfinished answer of 40 lines with the pane following its end, which is where each
  // turn starts.
  async function begin(): Promise<void> {
    await tell(...asked(++round), written(round, BEGINNING));
    await page.getByText('第40行').waitFor();
    await expect.poll(() => place(page)).toBe('end');
  }
  for (const [turn, act] of Object.entries(turns)) {
    await begin();
    await act();
    // The rest comes before the finishing event, with two frames between them, so the pane deals
    // with the growth and with the end separately.
    await tell(written(round, REST));
    await page.evaluate(twoFrames);
    await tell(written(round, '', true));
    await page.locator('[data-phase=done]').waitFor();
    // The whole answer is shown once the selected words are clicked away.
    await page.getByRole('heading', { name: '实时转写' }).click();
    await page.getByText('第60行').waitFor();
    places[turn] = await place(page);

    // A new question takes the answer's place until it is skipped. Then the former answer returns,
    // and has to stand where it stood.
    await tell(...asked(++round, '写得怎么样了？'));
    await page.getByText('第60行').waitFor({ state: 'detached' });
    await tell(['answer:skipped', { roundNum: round, kind: 'incomplete', message: '' }]);
    await page.getByText('第60行').waitFor();
    expect(await place(page), turn).toBe(places[turn]);
  }
  expect(places).toEqual({
    nowhere: 'beginning',
    'to a click': 'beginning',
    'further up': LINES[9],
    'to selected words': expect.stringMatching(/^第/),
    'to an example': 'end',
  });

  // Only a finished answer returns to its beginning; one that breaks off with an error stays at
  // its end.
  await begin();
  await tell(['answer:error', { roundNum: round, reason: 'network', message: '' }]);
  await page.getByRole('button', { name: '重试生成' }).waitFor();
  await expect.poll(() => place(page)).toBe('end');
});

test('an answer comes back as it was left, or from its beginning if it has changed', async () => {
  const { page, tell } = await openInterview();
  const shows = (question: number) =>
    page.getByRole('heading', { name: `参考回答 · Q${question}`, exact: true }).waitFor();
  const show = async (question: number) => {
    await page.getByRole('listbox', { name: '面试官问题' }).getByText(`Q${question}`).click();
    await shows(question);
  };
  await tell(...asked(1), written(1, BEGINNING + REST, true));
  await scrollTo(page, LINES[19] ?? '');

  for (const kind of ['incomplete', 'duplicate'] as const) {
    await tell(...asked(2, '写得怎么样了？'));
    await shows(2);
    await tell(['answer:skipped', { roundNum: 2, kind, message: '' }]);
    await shows(1);
    expect(await place(page)).toBe(LINES[19]);
  }
  expect(await page.getByText('和上一题的参考回答相同，见上一条').isVisible()).toBe(true);

  const update: Told = ['question:round-state', { roundNum: 1, state: 'regenerated', text: '' }];
  const news: Told[][] = [
    [],
    [update, ['answer:error', { roundNum: 1, reason: 'network', message: '' }]],
    [update, written(1, `新${BEGINNING}`, true)],
  ];
  const places: unknown[] = [];
  await tell(...asked(3), written(3, BEGINNING + REST, true));
  // The skipped round 2 has used up no number, so round 3 is shown as Q2. In the same way round 4
  // is Q3 and round 5 is Q4 below.
  await shows(2);
  for (const events of news) {
    await tell(...events);
    await show(1);
    places.push(await place(page));
    await scrollTo(page, LINES[19] ?? '');
    await show(2);
  }
  await show(1);
  places.push(await place(page));
  expect(places).toEqual([LINES[19], 'beginning', 'beginning', LINES[19]]);

  // Who is called away while an answer returns to its beginning finds it there, not halfway.
  await show(2);
  await tell(...asked(4), written(4, BEGINNING));
  await expect.poll(() => place(page)).toBe('end');
  await tell(written(4, REST, true));
  // Motion isn't reduced in this test, so the return takes time. Once the pane has left its end
  // the return is under way, and the next question interrupts it.
  await expect.poll(() => place(page)).not.toBe('end');
  await tell(...asked(5));
  await shows(4);
  await show(3);
  expect(await place(page)).toBe('beginning');
});

test('a button that scrolls the answer leaves the pointer on the text, also after two presses', async () => {
  const { page, tell } = await openInterview();
  await page.emulateMedia({ reducedMotion: 'reduce' });
  // There is a whole word wherever a button has been.
  await tell(...asked(1), written(1, BEGINNING.replaceAll('监控', 'monitoring'), true));
  await page.locator('.qv-answer-text').evaluate((text: HTMLElement) => {
    text.style.textAlign = 'right';
  });
  // `wheel` leads away from the edge that the button scrolls to. At the bottom, -500 goes up until
  // the button is back, and 1000 goes down again, more than enough to reach the end.
  for (const [name, wheel, edge] of [
    ['滚到底部', -500, 'end'],
    ['滚到顶部', 500, 'beginning'],
  ] as const) {
    // With everything selected beforehand, the empty selection expected below shows that the
    // presses cleared it and that the second one picked no word.
    await page.locator('.qv-answer-text').evaluate((text) => {
      getSelection()?.selectAllChildren(text);
    });
    await page.getByRole('button', { name }).click();
    await expect.poll(() => place(page)).toBe(edge);
    await page.evaluate(twoFrames);
    // The second press of a double one comes when the button has gone.
    await page.mouse.down({ clickCount: 2 });
    await page.mouse.up({ clickCount: 2 });
    const selected = await page.evaluate(() => getSelection()?.toString());
    expect([await place(page), selected]).toEqual([edge, '']);
    await page.mouse.wheel(0, wheel);
    await expect.poll(() => place(page)).toMatch(/^第/);
    // The button is back under the pointer.
    await page.getByRole('button', { name }).and(page.locator(':hover')).waitFor();
    await page.mouse.wheel(0, -2 * wheel);
    await expect.poll(() => place(page)).toBe(edge);
  }
  // The first press on a window behind another never reaches the page.
  await page.evaluate(() => window.dispatchEvent(new Event('blur')));
  await page.mouse.down({ clickCount: 2 });
  await page.mouse.up({ clickCount: 2 });
  // The same press has to select a word here, since after the blur it no longer belongs to a press
  // on the button.
  expect(await page.evaluate(() => getSelection()?.toString())).toMatch(/./);
});

test('a folded expansion below an answer can be removed', async () => {
  const { page, tell } = await openInterview();
  await tell(...asked(1), written(1, BEGINNING, true));
  await page.getByText('第2行').dblclick({ position: { x: 60, y: 8 } });
  await page.getByRole('button', { name: '举例说明' }).click();
  await page.getByRole('button', { name: '复制展开内容' }).waitFor();
  // The button that opened the expansion also folds it, and its card stays below the answer until
  // it is removed.
  await page.getByRole('button', { name: '举例说明' }).click();
  await expect.poll(() => place(page)).toBe('end');
  await page.getByRole('button', { name: '移除展开卡片' }).click();
  await page.getByRole('article').waitFor({ state: 'detached' });
});
