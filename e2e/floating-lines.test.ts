import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { asked, openInterview } from './told-interview';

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
        const isInside = left > frame.left - 1 && right < frame.right + 1;
        if (isInside) signs.push({ sign, left, top: Math.round(top) });
      }
    }
    signs.sort((one, other) => one.top - other.top || one.left - other.left);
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
    expect((remark + ask).lastIndexOf(end)).toBe(remark.length + ask.length - end.length);
  }
  expect(await seen(rows.last())).toMatch(/^\(笑\) 嗯/);
});
