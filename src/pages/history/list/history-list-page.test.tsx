/*
 * Drives the history list through its rendered page against a played server that all tests here
 * share. Each test starts with a new FakeCore and a sign-in, opens the list by route, and then
 * checks what is on the screen, the router's path or the server's log. Replies are refused or held
 * back to bring about failures, late answers and token changes at a chosen moment. The row counts
 * are chosen around the page size of 20.
 */
import { screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, expect, test } from 'vitest';
import { PAST } from '../../../../stand-ins/server/areas/history-seed';
import { SEED_PRACTICE_ID } from '../../../../stand-ins/server/areas/practice/seed';
import { FakeCore } from '../../frame/testing/fake-core';
import { holdReply, serverIsBack, signInOn } from '../../frame/testing/on-the-server';
import { openRoutedPage } from '../../frame/testing/open-page';
import { playServer } from '../../frame/testing/server';
import { prepareRenewal } from '../../practice/testing/person';
import { HistoryListPage } from './history-list-page';

/** Three live interviews and a practice. */
const SEEDED = 4;

const server = await playServer();
beforeEach(() => {
  new FakeCore();
  signInOn(server);
});

/**
 * The catch-all route renders nothing; it gives the router a match when a click leaves the list,
 * so that a test can read the new path.
 */
const openList = () =>
  openRoutedPage(
    [
      { path: '/history', element: <HistoryListPage /> },
      { path: '*', element: null },
    ],
    '/history',
  );

/**
 * Chooses the rows of the current page only, then confirms. The second button is looked up inside
 * the dialog, so nothing on the page behind it can match.
 */
async function deleteAllShown(): Promise<void> {
  for (const box of await screen.findAllByRole('checkbox')) await userEvent.click(box);
  await userEvent.click(screen.getByText('批量删除'));
  await userEvent.click(within(await screen.findByRole('dialog')).getByText('删除'));
}

test('a row tells how its interview stands, and opens it', async () => {
  const router = openList();
  const row = (await screen.findByText('半夏科技')).closest('li');
  // textContent joins the cells without spaces: position, round, date, then the pending tag, and
  // the $ shows that nothing comes after it.
  expect(row?.textContent).toMatch(/前端架构师HR 初面\d{4}\/\d+\/\d+待生成复盘$/);
  screen.getByText('分数由 AI 评估，仅供参考');

  // Ticking the box must not count as a click on the row, so the path stays as it was.
  await userEvent.click(screen.getByRole('checkbox', { name: /半夏科技/ }));
  expect(router.state.location.pathname).toBe('/history');
  await userEvent.click(screen.getByText('半夏科技'));
  expect(router.state.location.pathname).toBe(`/history/${PAST.unreviewed}`);
});

test('each chosen row is deleted where it is kept, and one that fails comes back', async () => {
  // One of the four seeded rows is refused, hence three deleted and one failed.
  server.steer.next(`DELETE /interviews/${PAST.mixed}`).refuse(500);
  openList();
  await deleteAllShown();

  await screen.findByText('已删除 3 条，1 条删除失败');
  await screen.findByText('远山数据');
  // The surviving row is back and no longer chosen, because the list is loaded anew after
  // deleting.
  expect(screen.getAllByRole('checkbox', { checked: false })).toHaveLength(1);
  // A practice goes to its own endpoint, not to that of the interviews.
  expect(server.log).toContainEqual(
    expect.objectContaining({ request: `DELETE /practice/sessions/${SEED_PRACTICE_ID}` }),
  );
});

test('a new token leaves what is chosen, also while it is deleted', async () => {
  openList();
  await userEvent.click(await screen.findByRole('checkbox', { name: /半夏科技/ }));
  (await prepareRenewal())();
  await userEvent.click(screen.getByText('批量删除'));
  // Has to be set up before the click that sends the request.
  const reply = holdReply('deleteInterview');
  await userEvent.click(within(await screen.findByRole('dialog')).getByText('删除'));
  await reply.answered;
  // The token changes between the server's answer and its delivery, while the deletion is still
  // waiting.
  (await prepareRenewal())();
  await reply.deliver();
  await screen.findByText('已删除 1 条记录');
  await waitFor(() => expect(screen.queryByText('半夏科技')).toBeNull());
});

test('deleting the last rows of the last page leads to the page before', async () => {
  // 17 older ones make 21 rows: 20 on the first page and one on the second.
  server.areas.history.addOlder(21 - SEEDED);
  openList();
  await userEvent.click(await screen.findByText('2'));
  await deleteAllShown();

  await screen.findByText('半夏科技');
  expect(screen.queryByText(/还没有面试记录/)).toBeNull();
  // With 20 rows left there is a single page, so the pager goes too.
  expect(screen.queryByText('2')).toBeNull();
});

test('a page that fails keeps the pager and can be asked for again; a late one is dropped', async () => {
  // 37 older ones make 41 rows, so the pages hold 20, 20 and 1.
  server.areas.history.addOlder(41 - SEEDED);
  openList();
  await screen.findByText('半夏科技');
  const second = holdReply('getInterviews');
  await userEvent.click(screen.getByText('2'));
  await second.answered;
  server.steer.next('GET /interviews').refuse(500);
  await userEvent.click(screen.getByText('3'));
  await screen.findByText('面试记录没加载成功');
  // The reply for page 2 arrives when page 3 is already the current one.
  await second.deliver();

  await userEvent.click(screen.getByText('重试'));
  // One row is page 3; twenty would mean that the late page 2 had been taken.
  await waitFor(() => expect(screen.getAllByRole('checkbox')).toHaveLength(1));
});

test('a list that failed comes by itself once the server answers again', async () => {
  // The first refusal meets the opening load, the second the first retry after the server is back.
  // Only the third request succeeds.
  for (let tries = 0; tries < 2; tries++) server.steer.next('GET /interviews').refuse(500);
  openList();
  const retry = await screen.findByText('重试');
  const reply = holdReply('getInterviews');
  serverIsBack();
  // The error card stays in place while the list is read again in the background.
  expect(retry.isConnected).toBe(true);
  await reply.deliver();
  expect(retry.isConnected).toBe(true);
  serverIsBack();
  await screen.findByText('半夏科技');
});

test('who has no history is invited to practise', async () => {
  signInOn(server, '19900005678');
  const router = openList();
  await userEvent.click(await screen.findByText('练一场'));
  expect(router.state.location.pathname).toBe('/practice');
});
