/*
 * Drives the floating window through told events and real mouse and keyboard input, and checks
 * what a reader would see or copy. One test walks through the states of an interview and gathers
 * layout and accessibility faults; one follows scrolling, selection and focus through a long
 * interview; two compare copied text with what was told. Within a test the steps build on each
 * other, since the page, its rounds and its selection carry over. Most conditions are polled,
 * because the page draws after an event has been told.
 */
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { accessibilityFaults } from './accessibility';
import { setTheme } from './page-verbs';
import {
  ANSWER,
  asked,
  openInterview,
  said,
  speaking,
  wholeRound,
  written,
} from './told-interview';

/**
 * The last size is the one `look` leaves behind, so the steps between two states run at 720 by
 * 560.
 */
const SIZES = [
  [600, 400],
  [1200, 900],
  [720, 560],
] as const;

/** With a folder named here, the test leaves a picture of each state in it. */
const PICTURES = process.env.QUORVEL_PICTURES;

/** Parts of one bar that lie on each other, and whatever reaches out of the window. */
function layoutFaults(page: Page): Promise<string[]> {
  return page.evaluate(() => {
    const faults: string[] = [];
    const bars = 'header, footer, .qv-floating-tools, .qv-floating-status, .qv-floating-head';
    for (const bar of document.querySelectorAll(bars)) {
      // `edge` is the right side of the part before, at first the left side of the bar. With a
      // part that ends at 100, the next may begin at 99 but not at 98. This relies on the parts
      // standing in the document in the order they have on screen.
      let edge = bar.getBoundingClientRect().left;
      for (const part of bar.children) {
        const { left, right } = part.getBoundingClientRect();
        if (left < edge - 1 || right > innerWidth) faults.push(part.outerHTML.slice(0, 80));
        edge = right;
      }
    }
    for (const layer of document.querySelectorAll('.qv-floating-solid')) {
      const { left, top, right, bottom } = layer.getBoundingClientRect();
      if (left < 0 || top < 0 || right > innerWidth || bottom > innerHeight)
        faults.push(layer.className);
    }
    return faults;
  });
}

/** Copies what is selected, and gives what another program would paste. */
async function copy(page: Page): Promise<string | undefined> {
  // The object stays in the page and is filled when the paste arrives. Listening in the capture
  // phase and preventing the default keeps the pasted words out of any field. An empty clipboard
  // gives an empty string, so undefined means just that no paste has come yet.
  const pasted = await page.evaluateHandle(() => {
    const found: { text?: string } = {};
    const take = (event: ClipboardEvent) => {
      event.preventDefault();
      found.text = event.clipboardData?.getData('text/plain') ?? '';
    };
    addEventListener('paste', take, { once: true, capture: true });
    return found;
  });
  for (const key of ['c', 'v']) await page.keyboard.press(`ControlOrMeta+${key}`);
  await expect.poll(() => pasted.evaluate(({ text }) => text)).toBeDefined();
  return pasted.evaluate(({ text }) => text);
}

// Faults are collected through all states and compared once at the end, so a single run names each
// of them with its state and width.
test('every state can be read at every size, in both themes', async () => {
  const { quorvel, page, tell } = await openInterview();
  const faults: string[] = [];
  async function look(state: string, shown: string): Promise<void> {
    await page.getByText(shown).first().waitFor();
    // What lies under a pointer that was left behind would light up at some moment after a resize.
    await page.mouse.move(0, 0);
    for (const [width, height] of SIZES) {
      await quorvel.resize(page, width, height);
      faults.push(...(await layoutFaults(page)).map((fault) => `${state}, ${width}: ${fault}`));
      // Without a folder the list of themes is empty, and neither the theme nor the disk is
      // touched.
      for (const theme of PICTURES ? (['dark', 'light'] as const) : []) {
        await setTheme(page, theme);
        await page.screenshot({ path: join(PICTURES ?? '', `${state}-${width}-${theme}.png`) });
      }
    }
    faults.push(...(await accessibilityFaults(page, state)));
  }

  await page.getByRole('button', { name: '检查', exact: true }).click();
  await tell(['audio:mic-issue', { issue: 'failed', recovered: false }]);
  await look('silent', '还没听到面试官的声音');
  await page.getByRole('button', { name: '关闭提示' }).click();

  await tell(speaking('interviewer', 'first', '好，我先介绍一下我们团队'));
  await look('listening', '正在听');

  await tell(speaking('interviewer', 'first', ''), ...wholeRound(1), ...wholeRound(2));
  // The third answer is left without its last piece, which keeps the page generating; the error
  // told for the same round then ends it.
  await tell(...asked(3), written(3, ANSWER), speaking('me', 'now', '好的，这个我们正好做过'));
  await look('answering', '正在生成 · Q3');

  await tell(
    ['answer:error', { roundNum: 3, reason: 'network', message: '' }],
    ['stt:status', { channel: 'me', status: 'reconnecting' }],
    ['stt:transcript', { type: 'mark', kind: 'gap', seconds: 12, atMs: 0 }],
  );
  await look('failed', '没连上网络');

  await page
    .getByRole('listbox', { name: '实时转写' })
    .getByRole('option', { name: /^我/ })
    .first()
    .press('Enter');
  await page.getByRole('listbox', { name: '面试官问题' }).getByRole('option').first().press('F2');
  await look('editing', '取消 Esc');
  // Both editors were open for the picture and have to be closed again before the next state is
  // set up.
  for (const field of [/^编辑段落/, /^编辑问题/]) await page.getByLabel(field).press('Escape');

  await page.getByRole('listbox', { name: '面试官问题' }).getByText('Q2').click();
  await tell(['shortcut:toggle-pause']);
  await look('paused', '已暂停，不再转写和生成');

  await page.getByRole('button', { name: '设置', exact: true }).click();
  await look('settings', '本场面试');

  // A depth that is chosen moves into the clear, and leaves another one under the pointer.
  const depth = page.getByRole('button', { name: '架构师', exact: true });
  // The point is measured once, before the first click moves the button. Both clicks land there,
  // and the second must not choose the depth that has come under the pointer.
  const { x = 0, y = 0 } = (await depth.boundingBox()) ?? {};
  await page.mouse.dblclick(x + 40, y + 10);
  expect(await depth.getAttribute('aria-pressed')).toBe('true');
  await page.getByRole('button', { name: '结束', exact: true }).click();
  await look('ending', '结束后这场就不能再继续了');
  // The first Escape answers the question whether to end, the second closes the settings behind
  // it.
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await page.getByText('本场面试').first().waitFor({ state: 'detached' });

  await tell(['interview:expired', { reason: 'ended' }]);
  await look('ended', '这场面试已结束');
  expect(faults).toEqual([]);
});

test('the eye finds the newest words in their place, however long the interview', async () => {
  const { quorvel, page, tell } = await openInterview();
  await quorvel.resize(page, 600, 400);
  const answer = page.locator('.qv-answer-scroller');
  const paragraphs = page.getByRole('listbox', { name: '实时转写' }).getByRole('option');
  // Takes the last element with the text and asks what the browser finds a little inside its first
  // line. That is false when the words are scrolled away or when something else lies over them,
  // which a plain visibility check would miss.
  const isInSight = (text: string) =>
    page
      .getByText(text)
      .last()
      .evaluate((element) => {
        const { left, top, height } = element.getClientRects()[0] ?? new DOMRect();
        return element.contains(document.elementFromPoint(left + 4, top + height / 2));
      });

  for (let round = 1; round <= 40; round++) await tell(...wholeRound(round));
  await tell(...asked(41, '那行高不固定呢？'), written(41, ANSWER), written(41, '\n\n第一句'));
  await tell(speaking('me', 'now', '最新的话'));
  for (const text of ['最新的话', '那行高不固定呢？', '展开后再补量高度', '第一句'])
    await expect.poll(() => isInSight(text), { message: text }).toBe(true);
  // Something above goes away and more words come, all between two frames.
  await page.locator('.qv-transcript-content').evaluate((content) => {
    content.style.marginTop = '-200px';
    // Reading the box forces a layout while the content is shorter, so the scroller really loses
    // height before the content grows again. Without it the browser would see just the final
    // styles.
    content.getBoundingClientRect();
    content.style.marginTop = '';
    content.style.paddingTop = '100px';
  });
  await expect.poll(() => isInSight('最新的话')).toBe(true);
  // Only paragraphs near the view are more than words; the keyboard still reaches the first.
  await expect.poll(() => paragraphs.count()).toBeLessThan(80);
  await paragraphs.last().press('Home');
  await expect.poll(() => page.locator(':focus').textContent()).toMatch(/^Q1面试官/);

  // Who reads further up is left there, until they ask to follow again.
  await page.getByRole('button', { name: '滚到顶部' }).click();
  await expect.poll(() => answer.evaluate(({ scrollTop }) => scrollTop)).toBe(0);
  await tell(written(41, '\n\n第二句'));
  // The words must be in the page first; otherwise the next check would pass because they haven't
  // arrived.
  await page.getByText('第二句').waitFor();
  expect(await isInSight('第二句')).toBe(false);
  await page.getByRole('button', { name: '滚到底部' }).click();
  await tell(written(41, '\n\n第三句'));
  await expect.poll(() => isInSight('第三句')).toBe(true);

  // Selected words stand still while the answer goes on, until they are clicked away…
  const selectSentence = () =>
    page.getByText('第三句').click({ clickCount: 3, position: { x: 8, y: 8 } });
  // A triple click selects the whole paragraph, and the toolbar shows that the page has noticed
  // the selection.
  await selectSentence();
  await page.getByRole('toolbar').waitFor();
  await page.getByText('第三句').click({ position: { x: 8, y: 8 } });
  // This sign appears only if the click above has let go of the selection.
  await tell(written(41, '。'));
  await page.getByText('第三句。').waitFor();

  // …or asked about.
  await selectSentence();
  await tell(written(41, '，还有下文', true));
  // The round is done, yet the answer on screen must still lack its last words, because they are
  // held back while the sentence is selected.
  await page.locator('[data-phase=done]').waitFor();
  expect(await answer.textContent()).not.toContain('还有下文');
  await page.getByRole('toolbar').getByRole('button', { name: '举例说明' }).click();
  await page.getByRole('button', { name: '复制展开内容' }).waitFor();
  // Asking releases the held words, and the question quotes the selected sentence after them. The
  // `s` flag lets the pattern reach across line breaks.
  expect(await answer.textContent()).toMatch(/还有下文.*「第三句。」/s);
  await expect.poll(() => isInSight('举例说明')).toBe(true);

  // A chosen question of two lines leaves the others in reach.
  const questions = page.getByRole('listbox', { name: '面试官问题' });
  // The fortieth question is chosen far down the list; after the wheel has gone to the top, the
  // first one must still be there to click.
  await questions.getByRole('option').nth(39).click();
  await page.mouse.wheel(0, -5000);
  await questions.getByRole('option').first().click();
  await page.getByRole('heading', { name: '参考回答 · Q1', exact: true }).waitFor();
  await page.getByRole('button', { name: '回到最新' }).click();
  await questions.getByRole('option').last().hover();
  await page.mouse.wheel(0, -5000);
  // The wheel has to move the newest question out of sight first, or the button's effect could not
  // be told from no effect.
  await expect.poll(() => isInSight('那行高不固定呢？')).toBe(false);
  await page.getByRole('button', { name: '回到最新' }).click();
  await expect.poll(() => isInSight('那行高不固定呢？')).toBe(true);

  // Words can be clicked together, whatever is selected in the question's field.
  const field = page.getByRole('textbox', { name: /回车生成回答/ });
  await field.fill('说说');
  await field.selectText();
  await page.getByText('最新的话').click();
  // The field's own words were selected, and still the clicked ones are added behind a blank
  // instead of replacing them.
  expect(await field.inputValue()).toBe('说说 最新的话');

  // However low its list is made, the question can be read.
  for (let step = 0; step < 10; step++) await page.getByRole('separator').last().press('ArrowUp');
  await expect.poll(() => isInSight('那行高不固定呢？')).toBe(true);
  await page.getByRole('separator').last().dblclick();

  // What is asked about a long case isn't cut off…
  const ask = '你怎么办？';
  const isAskInSight = (question: string) =>
    page.locator('[data-round="42"] .qv-question-text').evaluate(
      (element, [question, ask]) => {
        const text = document.createTreeWalker(element, NodeFilter.SHOW_TEXT).nextNode();
        // Until the page has taken over the new text the result is false, and the poll tries
        // again.
        if (text?.textContent !== question) return false;
        const words = document.createRange();
        words.selectNodeContents(text);
        // Narrows the range to the closing question: 81 signs of story and 5 of question make 86,
        // so it runs from 81 to 86. Its box must lie within the element's, give or take four
        // pixels above and below.
        words.setStart(text, question.length - ask.length);
        const { left, top, bottom } = words.getBoundingClientRect();
        const seen = element.getBoundingClientRect();
        return left >= seen.left && top > seen.top - 4 && bottom < seen.bottom + 4;
      },
      [question, ask] as const,
    );
  const long = `${'有学生一直在讲话，'.repeat(9)}${ask}`;
  await tell(...asked(42, long));
  await expect.poll(() => isAskInSight(long)).toBe(true);

  // …not even where only one line is left, wherever the lines of the whole would end.
  for (let step = 0; step < 10; step++) await page.getByRole('separator').last().press('ArrowUp');
  // Five lengths, each with four more signs in front, shift the places where lines would end, so
  // that the result doesn't hang on one lucky break.
  for (let more = 0; more < 20; more += 4) {
    const longer = `${'又'.repeat(more)}${'有学生一直在讲话，'.repeat(20)}${ask}`;
    await tell(['question:text', { roundNum: 42, text: longer }]);
    await expect.poll(() => isAskInSight(longer)).toBe(true);
  }
  await page.getByRole('separator').last().dblclick();

  // Two blanks at a line's end break it once, as its end alone does.
  await tell(written(42, '先定位  \n再止损\n后复盘', true));
  const lines = page.locator('.qv-answer-text p');
  await expect.poll(() => lines.innerText()).toBe('先定位\n再止损\n后复盘');

  const shot = { requestId: 'shot', thumbnailBase64: '', knowledge: false, interviewId: '' };
  await tell(['screenshot:captured', shot]);
  await page.getByRole('option', { name: /截图题/ }).press('v');
  await page.getByRole('dialog').getByRole('button', { name: '关闭' }).press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });

  // The question whether to end takes its place, and then leaves the focus where it was.
  await page.keyboard.press('v');
  await page.getByRole('dialog').waitFor();
  await tell(['interview:confirm-end']);
  await page.getByRole('button', { name: '继续面试' }).click();
  expect(await page.locator(':focus').textContent()).toMatch(/截图题/);

  // The next question ends a selection, though the button goes on to be held and moved.
  const drag = async (text: string, x: number) => {
    const words = await page.locator('.qv-answer-body').getByText(text).boundingBox();
    await page.mouse.move((words?.x ?? 0) + x, (words?.y ?? 0) + 8, { steps: 4 });
  };
  // The button goes down in one answer and the pointer is still moving when the next question
  // arrives. Had the selection lived on, the last piece told below would be held back and the wait
  // for the joined words would time out.
  await tell(...asked(43), written(43, '上一题的回答'));
  await page.getByText('上一题的回答').waitFor();
  await drag('上一题的回答', 8);
  await page.mouse.down();
  await drag('上一题的回答', 60);
  await tell(...asked(44), written(44, '下一题的'));
  await page.getByText('下一题的').waitFor();
  await drag('下一题的', 70);
  await page.mouse.up();
  await tell(written(44, '回答'));
  await page.getByText('下一题的回答').waitFor();

  const handle = page.getByRole('separator').first();
  await handle.hover();
  await page.mouse.down();
  // The pointer goes to the window's left edge, but the share stops at 20%. A double click then
  // brings the divider back to 38.
  await page.mouse.move(0, 200);
  await page.getByText('20% | 80%').waitFor();
  await page.mouse.up();
  await handle.dblclick();
  expect(await handle.getAttribute('aria-valuenow')).toBe('38');
});

test('a long transcript is copied whole, wherever one has scrolled since it was selected', async () => {
  const { page, tell } = await openInterview();
  // Numbered paragraphs from alternating speakers, five seconds apart, so a missing or doubled one
  // shows in the copied text.
  const words = Array.from({ length: 120 }, (_, at) => `第${at + 1}段`);
  await tell(
    ...words.map((text, at) => said(at % 2 ? 'me' : 'interviewer', text, text, at * 5000)),
  );
  const scroller = page.locator('.qv-transcript-scroller');
  const scrollTo = async (place: number, inSight: string) => {
    // A place of 1 asks for more than can be scrolled, and the browser stops at the end.
    await scroller.evaluate((element, at) => element.scrollTo(0, at * element.scrollHeight), place);
    await page.getByRole('option', { name: inSight }).waitFor();
  };

  const paragraph = (text: string) => page.getByText(text, { exact: true });
  await scrollTo(0, '第2段');
  await paragraph('第2段').evaluate((second) => getSelection()?.collapse(second));
  await scrollTo(1, '第120段');
  // Waits until a paragraph from the middle has left the page. What is copied then has to include
  // words that no longer stand in the document.
  await page.getByRole('option', { name: '第30段' }).waitFor({ state: 'detached' });
  await paragraph('第120段').evaluate((last) =>
    getSelection()?.extend(last, last.childNodes.length),
  );
  // The selection starts at the second paragraph, so 119 of the 120 are expected, one to a line.
  expect(await copy(page)).toBe(words.slice(1).join('\n'));
});

test('formulas are copied as their sources, and everything around them as it is read', async () => {
  const { quorvel, page, tell } = await openInterview();
  await quorvel.resize(page, 600, 400);
  // Too wide for the window, so the formula gets a scroll position of its own, which copying could
  // disturb.
  const wide = `\\frac{${'很宽'.repeat(30)}}{b}`;
  const answer = [
    `复杂度是 $O(n^2)$，共 $n$ 次\n\n$$${wide}$$`,
    '- 甲 $x_1$\n- 乙',
    '|丙|丁|\n|-|-|\n|$y^2$|2|',
    '```py\nif a:\n    b\n```',
  ];
  await tell(...asked(1), written(1, answer.join('\n\n'), true));
  await page.getByRole('button', { name: '滚到底部' }).click();
  const display = page.locator('.katex-display');
  await display.evaluate((element) => element.scrollTo(50, 0));
  // Notes both scroll positions and the text. Taken before and after copying, they show that the
  // page was left as it was.
  const look = async () => [
    await display.evaluate(({ scrollLeft }) => scrollLeft),
    ...(await page
      .locator('.qv-answer-scroller')
      .evaluate(({ scrollTop, textContent }) => [scrollTop, textContent])),
  ];
  const seen = await look();
  expect(seen[0]).toBe(50);

  await page.locator('.qv-answer-body').evaluate((all) => getSelection()?.selectAllChildren(all));
  // Formulas lose their dollar signs, list items their marks, table cells are parted by tabs, and
  // the code keeps its indentation.
  expect(await copy(page)).toBe(
    `复杂度是 O(n^2)，共 n 次\n\n${wide}\n甲 x_1\n乙\n丙\t丁\ny^2\t2\nif a:\n    b`,
  );
  expect(await look()).toEqual(seen);

  const sign = (text: string) =>
    page.locator('.katex-html').first().getByText(text, { exact: true });
  await sign('n').evaluate((n) => {
    // The selection begins in the middle of a formula and runs two signs into the text behind it.
    // A formula that is left this way is copied whole.
    const behind = n.closest('.katex')?.nextSibling;
    if (behind) getSelection()?.setBaseAndExtent(n, 0, behind, 2);
  });
  expect(await copy(page)).toBe('O(n^2)，共');
  // Inside a single formula the drawn sign is copied, not the source.
  await sign('n').evaluate((n) => getSelection()?.selectAllChildren(n));
  expect(await copy(page)).toBe('n');

  // So the browser ends a selection that is drawn up to the fraction's left edge.
  await page.locator('.katex-display .katex-html').evaluate((fraction) => {
    const above = fraction.closest('.katex-display')?.previousSibling;
    if (above) getSelection()?.setBaseAndExtent(above, 0, fraction, 0);
  });
  // The selection ends at offset 0 of the fraction, so nothing of the formula may come along, just
  // the break after the paragraph.
  expect(await copy(page)).toBe('复杂度是 O(n^2)，共 n 次\n\n');
});
