import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { accessibilityFaults } from './accessibility';
import { clickLast, startInterview, typeQuestion } from './in-interview';
import { startQuorvel } from './quorvel';

const QUESTION = '怎么避免重复扣款？';

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

test('an interview ends in a review of what was said, is found again and deleted', async () => {
  const quorvel = await startQuorvel();
  // Held before the interview ends; otherwise the review could be ready before its waiting text is
  // seen.
  const finishReview = quorvel.server.areas.history.holdReviews();
  const { id, main, floating } = await startInterview(quorvel);
  await typeQuestion(floating, QUESTION);
  await floating.getByText('发现差异自动退款').waitFor();
  quorvel.server.areas.liveInterviews.endAll();
  await quorvel.shell.ask('wake');
  await clickLast(quorvel, floating, '生成复盘');

  await main.waitForURL(`**/history/${id}`);
  await main.getByText('正在生成复盘，通常 1 分钟内').waitFor();
  finishReview();
  await main.getByRole('heading', { name: QUESTION, level: 3 }).waitFor();
  await main.getByText(/^参考回答讲到了具体的机制/).waitFor();
  expect(await accessibilityFaults(main, 'review')).toEqual([]);

  await main.getByRole('main').getByRole('button', { name: '面试记录' }).click();
  await main.getByRole('listitem').filter({ hasText: '云杉科技' }).getByText('8.8').waitFor();
  expect(await accessibilityFaults(main, 'history')).toEqual([]);
  await main.goBack();
  // The browser sends it again by itself, and each request flips the mark.
  quorvel.server.steer.next('PUT /interviews/{id}/qa/{qa}/mark').dropReply();
  // Were both requests carried out, the second would take the mark off again and the button below
  // wouldn't appear.
  await press(main, '标记此题');
  await main.getByRole('button', { name: '取消标记' }).waitFor();
  // Leaving the review and coming back must not order another one.
  expect(quorvel.server.log.filter(({ request }) => request.endsWith('/evaluate'))).toHaveLength(1);

  await press(main, '删除');
  await main.getByRole('dialog').getByRole('button', { name: '删除' }).click();
  await main.getByRole('listitem').filter({ hasText: '8.6' }).getByRole('button').click();
  await press(main, '不好用');
  const send = main.getByRole('button', { name: '提交', exact: true });
  // The form may open below the edge of the window, so its button has to come into view by itself.
  const isInSight = () => send.evaluate((it) => it.getBoundingClientRect().bottom < innerHeight);
  await expect.poll(isInSight).toBe(true);
  await press(main, '截图，点击查看大图');
  const picture = main.getByRole('img', { name: '截图原图' });
  // The natural width is 0 until the picture has loaded, so 640 proves more than the element's
  // presence.
  await expect.poll(() => picture.evaluate((img: HTMLImageElement) => img.naturalWidth)).toBe(640);
  await main.keyboard.press('Escape');
  expect(await accessibilityFaults(main, 'questions')).toEqual([]);
  expect(quorvel.server.areas.answers.rounds(id)).toEqual([]);
});
