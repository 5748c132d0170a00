import { act, cleanup, fireEvent, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { ApiFailure } from '#shared/api/failure';
import { PAST } from '../../../../stand-ins/server/areas/history-seed';
import { api } from '../../frame/api/api';
import { productEvents } from '../../frame/api/product-events/product-events';
import { playBrowser } from '../../frame/testing/browser';
import { FakeCore } from '../../frame/testing/fake-core';
import { holdReply, serverIsBack, signInOn } from '../../frame/testing/on-the-server';
import { openRoutedPage } from '../../frame/testing/open-page';
import { pressText } from '../../frame/testing/press';
import { playServer } from '../../frame/testing/server';
import { stopTime } from '../../frame/testing/stop-time';
import { prepareRenewal } from '../../practice/testing/person';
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
const numbers = () =>
  screen.queryAllByText(/^Q\d+$/).map(({ lastChild }) => lastChild?.textContent);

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

describe('a mark on a bad line', () => {
  const MARK = 'PUT /interviews/{id}/qa/{qa}/mark';
  const RECORD = 'GET /interviews/{id}';
  const flips = () => server.log.filter(({ request }) => request.endsWith('/mark')).length;

  test.each<[string, (press: () => Promise<void>) => Promise<unknown>]>([
    [
      'is pressed again before the reply is there',
      async (press) => {
        const reply = holdReply('toggleMark');
        await press();
        await reply.answered;
        await press();
        await reply.deliver();
      },
    ],
    [
      'loses its reply',
      async (press) => {
        server.steer.next(MARK).dropReply();
        await press();
      },
    ],
    [
      'loses its reply and can’t be looked at, so that it is pressed again',
      async (press) => {
        const pass = stopTime();
        server.steer.next(MARK).dropReply();
        server.steer.always(RECORD).cut();
        await press();
        await waitFor(async () => {
          await pass(10_000);
          screen.getByText('没操作成功，请检查网络后再试');
        });
        server.steer.always(RECORD).work();
        await press();
      },
    ],
  ])('that %s is changed once', async (_, change) => {
    await openDetail(PAST.unreviewed);
    const flag = screen.getByLabelText('取消标记');
    await change(() => userEvent.click(flag));
    await waitFor(() => expect(flag.getAttribute('aria-pressed')).toBe('false'));
    expect(flips()).toBe(1);
  });

  test('is what its presser wants, though the browser has sent it twice', async () => {
    await openDetail(PAST.unreviewed);
    const flag = screen.getByLabelText('取消标记');
    const marked = (await api.getInterview(PAST.unreviewed)).qaRecords?.find((qa) => qa.isMarked);
    await api.toggleMark(PAST.unreviewed, marked?.id ?? '');
    await userEvent.click(flag);
    await waitFor(() => expect(flag.getAttribute('aria-pressed')).toBe('false'));
  });

  test('outlasts a reading of the record that began before it', async () => {
    await openDetail(PAST.good);
    fireEvent.error(await screen.findByAltText('截图，点击查看大图'));
    const reading = holdReply('getInterview');
    await pressText('截图已过期 · 点击重新加载');
    await reading.answered;
    const [flag] = screen.getAllByLabelText('标记此题');
    await userEvent.click(flag as HTMLElement);
    await waitFor(() => expect(flag?.getAttribute('aria-pressed')).toBe('true'));
    await reading.deliver();
    await screen.findByAltText('截图，点击查看大图');
    expect(flag?.getAttribute('aria-pressed')).toBe('true');
  });
});

test('an interview that can’t be read is not called missing, and comes by itself or with a press', async () => {
  server.steer.always('GET /interviews/{id}').refuse(500);
  await openDetail(PAST.good);
  expect(screen.queryByText(/不存在/)).toBeNull();
  await pressText('重试');
  await screen.findByText('面试详情没加载成功，请检查网络后再试');

  const retry = screen.getByText('重试');
  const reply = holdReply('getInterview');
  serverIsBack();
  expect(retry.isConnected).toBe(true);
  await reply.deliver();
  expect(retry.isConnected).toBe(true);
  server.steer.always('GET /interviews/{id}').work();
  serverIsBack();
  await screen.findByText('问答记录');
});

test('the questions of a long interview come by and by, in their order', async () => {
  const record = await api.getInterview(PAST.unreviewed);
  const [qa] = record.qaRecords ?? [];
  const qaRecords = Array.from({ length: 80 }, (_, at) => ({ ...qa, id: `qa-${at}` }));
  server.steer.always('GET /interviews/{id}').answer({ ...record, qaRecords });
  const shown: number[] = [];
  const watch = new MutationObserver(() => shown.push(numbers().length));
  watch.observe(document.body, { childList: true, subtree: true });
  onTestFinished(() => watch.disconnect());
  await openDetail(PAST.unreviewed);
  await waitFor(() => expect(numbers()).toEqual(qaRecords.map((_, at) => `${at + 1}`)));
  expect(shown.find((count) => count > 0)).toBeLessThan(80);
});

test('an interview that never began has no date', async () => {
  const record = await api.getInterview(PAST.unreviewed);
  const never = { ...record, startedAt: null, status: 'CANCELLED', qaRecords: null };
  server.steer.next('GET /interviews/{id}').answer(never);
  await openDetail(PAST.unreviewed);
  screen.getByText(`${record.position} · 已取消 · 0 个问题`);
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

test('a new token on the way of a deletion changes nothing of it', async () => {
  await openDetail(PAST.mixed);
  const reply = holdReply('deleteInterview');
  await userEvent.click(screen.getByText('删除'));
  await userEvent.click(within(await screen.findByRole('dialog')).getByText('删除'));
  await reply.answered;
  (await prepareRenewal())();
  await reply.deliver();
  await screen.findByText('the list');
});

test('a review shows the scores that a model wrote as texts, and no marks of bold words', async () => {
  const record = await api.getInterview(PAST.good);
  const report = {
    ...record.report,
    summary: '**整体表现**：思路清晰',
    overallScore: '72分',
    dimensionScores: { technicalDepth: '61', expressionClarity: '未评分' },
    strengths: [{ question: '说说首屏优化', score: '93', comment: '有数字' }],
  };
  server.steer.always('GET /interviews/{id}').answer({ ...record, report });
  await openDetail(PAST.good);
  await pressText('复盘');
  expect(screen.getAllByText('7.2')).toHaveLength(2);
  screen.getByText('6.1');
  screen.getByText('9.3');
  screen.getByText('整体表现：思路清晰');
  expect(screen.getAllByText('—')).toHaveLength(3);
});

test('a new token leaves who reads a review on its page', async () => {
  await openDetail(PAST.good);
  await pressText('复盘');
  await screen.findByText('综合评分');
  (await prepareRenewal())();
  screen.getByText('综合评分');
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

  test('that was wished for at the end starts once, and is under way for who comes back', async () => {
    const finish = server.areas.history.holdReviews();
    const router = await openDetail(PAST.unreviewed, WISH);
    const leaveAndReturn = async () => {
      await act(() => router.navigate('/history'));
      await screen.findByText('the list');
      await act(() => router.navigate(-1));
      await screen.findByText('生成中…');
      expect(screen.queryByText('这场面试还没有复盘')).toBeNull();
    };
    await screen.findByText('正在生成复盘，通常 1 分钟内');
    await waitFor(() => expect(sent(EVALUATE)).toBe(1));
    await leaveAndReturn();

    await pass(120_000);
    await screen.findByText('复盘还在生成');
    await leaveAndReturn();
    await pressText('复盘');
    expect(retry()).toBeUndefined();

    finish();
    await poll();
    await screen.findByText('复盘已生成');
    screen.getByText(/最值得再准备的是「你对薪资有什么期望？」/);
    expect(sent(EVALUATE)).toBe(1);
  });

  test('goes on over a new token', async () => {
    const finish = server.areas.history.holdReviews();
    await openDetail(PAST.unreviewed, WISH);
    await waitFor(() => expect(sent(EVALUATE)).toBe(1));
    (await prepareRenewal())();
    screen.getByText('正在生成复盘，通常 1 分钟内');
    finish();
    await screen.findByText('综合评分');
  });

  test.each<[string, number, () => void]>([
    ['its reply is lost', 1, () => server.steer.next(EVALUATE).dropReply()],
    ['the line breaks before the server hears of it', 2, () => server.steer.next(EVALUATE).cut()],
    [
      'the record can’t be read once',
      1,
      () => {
        server.steer.next('GET /interviews/{id}').work();
        server.steer.next('GET /interviews/{id}').refuse(500);
      },
    ],
    [
      'the gateway has lost patience',
      1,
      () => {
        server.steer.next(EVALUATE).dropReply();
        const send = api.evaluateInterview;
        const gateway = vi.spyOn(api, 'evaluateInterview').mockImplementationOnce((id) =>
          send(id).catch(() => {
            throw new ApiFailure({ status: 504, body: undefined });
          }),
        );
        onTestFinished(() => gateway.mockRestore());
      },
    ],
  ])('is there though %s, and is made once', async (_, requests, prepare) => {
    server.areas.history.holdReviews()();
    prepare();
    await openDetail(PAST.unreviewed, WISH);
    await waitFor(() => {
      serverIsBack();
      screen.getByText('综合评分');
    });
    expect(sent(EVALUATE)).toBe(requests);
  });

  test('that is still being made when the gateway loses patience is not called failed', async () => {
    const finish = server.areas.history.holdReviews();
    const made = api.evaluateInterview(PAST.unreviewed);
    await waitFor(() => expect(sent(EVALUATE)).toBe(1));
    server.steer.next(EVALUATE).refuse(504);
    await openDetail(PAST.unreviewed, WISH);
    await screen.findByText('复盘还在生成');
    finish();
    await made;
  });

  test('that is there, and can’t be read, is neither made again nor given up', async () => {
    const RECORD = 'GET /interviews/{id}';
    server.areas.history.holdReviews()();
    server.steer.next(EVALUATE).dropReply();
    await openDetail(PAST.unreviewed);
    server.steer.always(RECORD).refuse(500);
    await pressText('生成复盘');
    await pressText('重新生成');
    await pressText('重新生成');
    expect(sent(EVALUATE)).toBe(1);
    server.steer.always(RECORD).work();
    serverIsBack();
    await screen.findByText('综合评分');
  });

  test('that has come after all is shown in place of making a second one', async () => {
    server.steer.next(EVALUATE).refuse(503);
    const finish = server.areas.history.holdReviews();
    finish();
    await openDetail(PAST.unreviewed, WISH);
    await screen.findByText('这次没生成出来，再点一次重新生成。');
    await api.evaluateInterview(PAST.unreviewed);
    await pressText('重新生成');
    await screen.findByText('综合评分');
    expect(sent(EVALUATE)).toBe(2);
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

  test('that an expired login was refused can be asked for after the next', async () => {
    playBrowser();
    server.steer.next(EVALUATE).refuse(401, { errorCode: 'SESSION_REPLACED' });
    server.areas.history.holdReviews()();
    await openDetail(PAST.unreviewed, WISH);
    await waitFor(() => expect(screen.queryByRole('heading', { level: 1 })).toBeNull());
    signInOn(server);
    await pressText('复盘');
    await pressText('生成复盘');
    await screen.findByText('综合评分');
  });

  test('whose reply is lost is asked for again in nobody else’s name', async () => {
    const finish = server.areas.history.holdReviews();
    server.steer.next(EVALUATE).dropReply();
    const request = holdReply('evaluateInterview');
    await openDetail(PAST.unreviewed, WISH);
    await waitFor(() => expect(sent(EVALUATE)).toBe(1));
    signInOn(server, '13900000001');
    finish();
    await request.deliver();
    expect(sent(EVALUATE)).toBe(1);
    signInOn(server);
    await pressText('复盘');
    await screen.findByText('综合评分');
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
