import { act, cleanup, fireEvent, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { PAST } from '../../../../stand-ins/server/areas/history-seed';
import { productEvents } from '../../frame/api/product-events/product-events';
import { FakeCore } from '../../frame/testing/fake-core';
import { holdReply, signInOn } from '../../frame/testing/on-the-server';
import { openRoutedPage } from '../../frame/testing/open-page';
import { pressText } from '../../frame/testing/press';
import { playServer } from '../../frame/testing/server';
import { stopTime } from '../../frame/testing/stop-time';
import { HistoryDetailPage } from './history-detail-page';

const EVALUATE = 'POST /ai/evaluate';
const WISH = { startReview: true };

const server = await playServer();
let core: FakeCore;
beforeEach(() => {
  core = new FakeCore();
  signInOn(server);
});

async function openDetail(id: string, state?: object) {
  const router = openRoutedPage(
    [
      { path: '/history/:id', element: <HistoryDetailPage /> },
      { path: '/history', element: 'the list' },
    ],
    { pathname: `/history/${id}`, state },
  );
  await screen.findByRole('heading', { level: 1 });
  return router;
}

const sent = (request: string) => server.log.filter((one) => one.request === request).length;
const numbers = () => screen.queryAllByText(/^Q\d$/).map(({ lastChild }) => lastChild?.textContent);

test('marked questions keep their numbers, and a mark is what the server says', async () => {
  await openDetail(PAST.unreviewed);
  await pressText('仅标记');
  expect(numbers()).toEqual(['2']);

  server.steer.next('PUT /interviews/{id}/qa/{qa}/mark').answer({ id: 'other', isMarked: false });
  await userEvent.click(screen.getByLabelText('取消标记'));
  await screen.findByText('没操作成功，请检查网络后再试');
  expect(numbers()).toEqual(['2']);

  await userEvent.click(screen.getByLabelText('取消标记'));
  await screen.findByText('暂无标记的问题');
});

test('of two quick clicks on a mark the second counts', async () => {
  await openDetail(PAST.unreviewed);
  const flag = screen.getByLabelText('取消标记');
  const first = holdReply('toggleMark');
  await userEvent.click(flag);
  await first.answered;
  const second = holdReply('toggleMark');
  await userEvent.click(flag);
  await second.deliver();
  await first.deliver();
  expect(flag.getAttribute('aria-pressed')).toBe('true');
});

test('a picture whose link has expired gets a fresh one', async () => {
  await openDetail(PAST.good);
  const picture = () => screen.findByAltText<HTMLImageElement>('截图，点击查看大图');
  const { src } = await picture();
  fireEvent.error(await picture());
  await pressText('截图已过期 · 点击重新加载');
  expect((await picture()).src).not.toBe(src);
});

test('a delete that fails stays on the page; one that works leaves an interview that is not found', async () => {
  const confirm = async () => {
    await userEvent.click(within(screen.getByRole('banner')).getByText('删除'));
    await userEvent.click(within(await screen.findByRole('dialog')).getByText('删除'));
  };
  const router = await openDetail(PAST.mixed);
  server.steer.next('DELETE /interviews/{id}').refuse(500);
  await confirm();
  await screen.findByText('没删除成功，请检查网络后再试');
  await confirm();
  await screen.findByText('the list');

  await act(() => router.navigate(-1));
  await screen.findByText('面试记录不存在或暂时无法加载');
});

test('a short interview without a question asks why, on the first visit only', async () => {
  const track = vi.spyOn(productEvents, 'track').mockImplementation(() => {});
  const [id = ''] = server.areas.history.addOlder(1);
  await openDetail(id, WISH);
  await pressText('听不到会议声音');
  await pressText('打开系统设置');

  screen.getByText('已记下，谢谢');
  expect(track.mock.calls).toEqual([['interview.no_question_reason', { reason: 'no-sound' }]]);
  expect(core.heard).toContainEqual(['permission:open-sound-settings']);
  expect(sent(EVALUATE)).toBe(0);

  cleanup();
  await openDetail(id);
  expect(screen.queryByText('这场没识别到问题，是因为？')).toBeNull();
});

describe('a review', () => {
  let pass: ReturnType<typeof stopTime>;
  beforeEach(() => {
    pass = stopTime();
  });

  const retry = () => screen.queryByText('重新生成')?.closest('button');

  /** Lets the time of one look pass, and waits for its reply. */
  async function poll(): Promise<void> {
    const look = holdReply('getInterview');
    await pass(15_000);
    await look.deliver();
  }

  test('that was wished for at the end starts once, and outlasts its request', async () => {
    const finish = server.areas.history.holdReviews();
    const router = await openDetail(PAST.unreviewed, WISH);
    await screen.findByText('正在生成复盘，通常 1 分钟内');
    await waitFor(() => expect(sent(EVALUATE)).toBe(1));

    await pass(120_000);
    await screen.findByText('复盘还在生成');
    expect(retry()).toBeUndefined();

    await act(() => router.navigate('/history'));
    await screen.findByText('the list');
    await act(() => router.navigate(-1));
    await pressText('生成复盘');
    await screen.findByText('复盘还在生成');
    expect(sent(EVALUATE)).toBe(2);

    finish();
    await poll();
    await screen.findByText('复盘已生成');
    screen.getByText(/最值得再准备的是「你对薪资有什么期望？」/);
  });

  test('is begun for an interview that ends while its page is open', async () => {
    server.areas.history.holdReviews()();
    const router = await openDetail(PAST.unreviewed);
    await act(() => router.navigate(`/history/${PAST.unreviewed}`, { state: WISH }));
    await screen.findByText('综合评分');
    expect(router.state.location.state).toBeNull();
  });

  test('that is there already is only shown', async () => {
    await openDetail(PAST.good, WISH);
    await screen.findByText(/^建议：换成你真的经历过的一次分歧/);
    expect(sent(EVALUATE)).toBe(0);
  });

  test('that stays away offers a retry after twelve looks, and again after "too fast"', async () => {
    server.steer.next(EVALUATE).refuse(409, { errorCode: 'EVALUATION_IN_PROGRESS' });
    server.steer.next(EVALUATE).refuse(429);
    await openDetail(PAST.unreviewed, WISH);
    await screen.findByText('复盘还在生成');
    for (let look = 0; look < 12; look++) {
      expect(retry()).toBeUndefined();
      await poll();
    }
    await pressText('重新生成');
    await screen.findByText('稍等一下再试');
    expect(retry()?.disabled).toBe(true);

    await pass(60_000);
    screen.getByText('复盘还在生成');
    expect(retry()?.disabled).toBe(false);
    await poll();
  });

  test('that has failed says so, and can be asked for again', async () => {
    server.steer.next(EVALUATE).refuse(503);
    server.areas.history.holdReviews()();
    await openDetail(PAST.unreviewed, WISH);
    await screen.findByText('这次没生成出来，再点一次重新生成。');
    await pressText('重新生成');
    await screen.findByText('综合评分');
  });
});
