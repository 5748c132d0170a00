/*
 * Checks where lines break and what is cut off, by reading back from the page which characters are
 * visible and on which line. Both tests narrow the window to 600 by 400 so that texts wrap, tell
 * the page some events, and compare what `seen` gives with the words they told. Reads are polled
 * where the page may still be drawing.
 */
import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { asked, openInterview, said, written } from './told-interview';

/** What can be seen of a text, as it stands there from left to right, line by line. */
function seen(text: Locator): Promise<string> {
  return text.evaluate((element) => {
    const frame = element.getBoundingClientRect();
    const signs: { sign: string; left: number; top: number }[] = [];
    const words = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
    for (let node = words.nextNode(); node; node = words.nextNode()) {
      for (const [at, sign] of [...(node.textContent ?? '')].entries()) {
        const range = document.createRange();
        range.setStart(node, at);
        range.setEnd(node, at + 1);
        const { left, right, top } = range.getBoundingClientRect();
        // A character cut off at the left or right is left out; one pixel of tolerance allows for
        // fractions in the layout.
        const isInside = left > frame.left - 1 && right < frame.right + 1;
        if (isInside) signs.push({ sign, left, top: Math.round(top) });
      }
    }
    signs.sort((one, other) => one.top - other.top || one.left - other.left);
    // A sign that lies lower than the one before it starts a new line: tops of 10, 10 and 28 give
    // two signs, a break and a third. The first is compared with itself, so no break leads.
    return signs
      .map(({ sign, top }, at) => (top > (signs[at - 1]?.top ?? top) ? `\n${sign}` : sign))
      .join('');
  });
}

test('the list shows what was asked, and not what was remarked on before', async () => {
  const { quorvel, page, tell } = await openInterview();
  await quorvel.resize(page, 600, 400);
  const remark = '(笑) 嗯这个我也在用，我觉得他们的新手引导做得特别好，一步一步带着你走，';
  const asks = ['期望薪资是多少？', '“为什么先做它？”', '做到了 99.99%', 'why C++?', '(比如 3)'];
  for (const [at, ask] of asks.entries()) await tell(...asked(at + 1, remark + ask));
  await tell(['question:new', { roundNum: 6, text: remark, sourceType: 'manual' }], ...asked(7));

  const rows = page.locator('[data-selected=false] > .qv-question-text');
  await expect.poll(() => rows.count()).toBe(6);
  for (const [at, ask] of asks.entries()) {
    const end = await seen(rows.nth(at));
    expect(end).toContain(ask);
    // What is visible has to be an unbroken tail of the whole text, so its last occurrence must
    // begin exactly its own length before the end.
    expect((remark + ask).lastIndexOf(end)).toBe(remark.length + ask.length - end.length);
  }
  expect(await seen(rows.last())).toMatch(/^\(笑\) 嗯/);
});

test('no word moves while a text grows, and none stays torn apart', async () => {
  const { quorvel, page, tell } = await openInterview();
  await quorvel.resize(page, 600, 400);
  const answer = page.locator('.qv-answer-text p');

  /** Ends as soon as a last line has only one character. */
  async function grow(text: Locator, add: (length: number) => Promise<unknown>): Promise<void> {
    for (let before = ''; !/\n.$/.test(before); ) {
      const length = before.replaceAll('\n', '').length + 1;
      await add(length);
      await expect.poll(() => text.textContent(), { interval: 5 }).toHaveLength(length);
      const now = await seen(text);
      // The line breaks are part of the string, so a word that jumps to another line changes the
      // prefix and fails here.
      expect(now.slice(0, before.length)).toBe(before);
      before = now;
    }
  }

  await tell(...asked(1));
  await grow(answer.first(), () => tell(written(1, '字')));
  await tell(written(1, '\n\n> 字'));
  await expect.poll(() => seen(answer.first())).toMatch(/\n..$/);

  // The quote already holds one sign, so the first step adds nothing and only reads it.
  await grow(answer.last(), (length) => tell(written(1, length === 1 ? '' : '字')));
  await tell(written(1, '', true));
  await expect.poll(() => seen(answer.last())).toMatch(/\n..$/);

  const paragraph = page.locator('[data-speaker=me] > .qv-transcript-body').first();
  await grow(paragraph, (length) => tell(said('me', `${length}`, '字', length)));
  await tell(...asked(2), said('me', 'next', '好的', 180_000));
  await expect.poll(() => seen(paragraph)).toMatch(/\n..$/);

  await tell(written(2, '| 甲 | 乙 |\n|-|-|\n| '));
  await grow(page.locator('td').first(), () => tell(written(2, '字')));
});
