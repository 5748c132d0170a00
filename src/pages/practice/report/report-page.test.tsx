/*
 * Checks the report page against a played server, from the first read to deletion. Most tests
 * steer the server's next replies, open the route and look at what the screen says; the last one
 * drives `ReportWatch` directly on a fake clock. One server serves the whole file, while the core
 * and the sign-in are new for each test. Steering has to come before the page is opened, since the
 * page starts reading at once.
 */
import { act, screen } from '@testing-library/react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { SEED_PRACTICE_ID } from '../../../../stand-ins/server/areas/practice/seed';
import { raw } from '../../../../stand-ins/server/replies';
import { SEED_ACCOUNT } from '../../../../stand-ins/server/seed';
import { api } from '../../frame/api/api';
import { serverIsBack, signInOn } from '../../frame/testing/on-the-server';
import { pressWhenReady } from '../../frame/testing/press';
import { playServer } from '../../frame/testing/server';
import { openPractice } from '../testing/open-practice';
import { bodiesSent } from '../testing/person';
import { PracticeCore } from '../testing/played-core';
import { createSession, FULL_ANSWER } from '../testing/sessions';
import { PracticeReportRoute } from './report-page';
import { ReportWatch } from './report-watch';

const READ = 'GET /practice/sessions/{id}/report';
const ORDER = 'POST /practice/sessions/{id}/report';
const DELETION = 'DELETE /practice/sessions/{id}';
const userId = SEED_ACCOUNT.profile.id;

const server = await playServer();
let core: PracticeCore;
beforeEach(() => {
  core = new PracticeCore();
  signInOn(server);
});

const open = (): void =>
  openPractice(
    '/practice/report/:id',
    <PracticeReportRoute />,
    `/practice/report/${SEED_PRACTICE_ID}`,
  );
/**
 * Reads through the same call as the page does, so it is awaited before a single steered reply is
 * put in place, which it would otherwise use up.
 */
const seededReply = () => api.getPracticeReport(SEED_PRACTICE_ID);
/**
 * Matches the score elements and the figures in the weak spot's list, which a first practice must
 * both lack.
 */
const figures = () => document.querySelectorAll('.qv-score, .qv-report-weak b');

test('a first practice shows no scores, also when its report is ready at once', async () => {
  // Finding 'NONE' for a practice that has ended makes the page order the report by itself. The
  // read after that isn't steered and brings the seeded report.
  server.steer.next(READ).answer({ status: 'NONE', turns: [] });
  open();
  await screen.findByText('第一场');
  expect([bodiesSent(server, ORDER).length, figures().length]).toEqual([1, 0]);
  await screen.findByText(/综合 · 业务主管风格 · 3 题 · 用时 9 分 20 秒 · 打字作答$/);
});

test('a practice without an answer is promised no report', async () => {
  const id = await createSession();
  await api.endPracticeSession(id);
  // The status alone would suit the label about a report in the making. Nothing was answered, so
  // the general loading text must appear instead.
  server.steer.always(READ).answer({ status: 'GENERATING', turns: [] });
  openPractice('/practice/report/:id', <PracticeReportRoute />, `/practice/report/${id}`);
  await screen.findByText('模拟练习复盘');
  screen.getByText('正在加载…');
});

test('a scored report opens at its weakest question, and leads to a short practice of the weak spot', async () => {
  const reply = await seededReply();
  // Six below the seeded score, so that the difference reads +6 whatever the seed holds.
  const previousScore = (reply.report?.overallScore ?? 0) - 6;
  server.steer.next(READ).answer({ ...reply, isFirstPractice: false, previousScore });
  open();
  await screen.findByText('+6');
  expect(figures().length).toBeGreaterThan(3);
  const opened = [...document.querySelectorAll('[id^=practice-turn] > [aria-expanded=true]')];
  // Exactly one card is expanded, the one of question 2.
  expect(opened.map(({ parentElement }) => parentElement?.id)).toEqual(['practice-turn-2']);

  await pressWhenReady('针对项目深度再练一场');
  // The prefill travels as navigation state, which the element shown at /practice carries as JSON.
  const { prefill } = JSON.parse((await screen.findByText('at /practice')).dataset.state ?? '');
  expect(prefill).toMatchObject({
    practiceType: 'PROJECT_DEEP_DIVE',
    questionCount: 3,
    resumeId: expect.any(String),
    jd: '',
  });
});

test('what a row has no room for is told when the row is pointed at, also by keyboard', async () => {
  const reply = await seededReply();
  const note = '没有提到岗位要的低代码经验';
  if (reply.report) reply.report.dimensions.roleFit = { score: 70, note };
  server.steer.next(READ).answer(reply);
  open();
  const row = (await screen.findByText(note)).closest('li');
  // Focus alone has to bring up the tooltip with the whole note.
  act(() => row?.focus());
  expect((await screen.findByRole('tooltip')).textContent).toBe(note);
});

test('a report that fails keeps the answers in sight, and is offered again while that can help', async () => {
  server.steer.always(READ).answer({ status: 'NONE', turns: (await seededReply()).turns });
  // The first refusal meets the order that the page makes by itself and is passing, so the button
  // stays. The second meets the pressed button and is final: its note takes the button's place.
  server.steer.next(ORDER).refuse(503);
  server.steer.next(ORDER).refuse(429, { errorCode: 'PRACTICE_REPORT_LIMIT' });
  open();
  await screen.findByText('网络不稳，请稍后重试');
  await pressWhenReady('重新生成');
  await screen.findByText('复盘生成次数已用完，回答仍可在下面查看');
  screen.getByText(/「我做了五年前端/);
  expect(screen.queryByText('重新生成')).toBeNull();
});

test('a report that can’t be read says so, and can be deleted', async () => {
  // The status is 'READY', but a lone overall score is too little to build a view from, which
  // makes the report malformed.
  server.steer.next(READ).answer({ status: 'READY', turns: [], report: { overallScore: 70 } });
  open();
  await screen.findByText(/^复盘格式异常/);
  await pressWhenReady('删除');
  await screen.findByText('删除这场模拟练习？');
  // The dialog's confirm button has the same label as the one that opened it, hence two presses.
  await pressWhenReady('删除');
  await screen.findByText('at /history');
  // The deletion has reached the server, and not just the page.
  await expect(seededReply()).rejects.toMatchObject({ errorCode: 'PRACTICE_NOT_FOUND' });
});

// Each row names a way to read again and performs it.
test.for([
  [
    'by itself when the server answers again',
    () => {
      // Held from before the server's return: reading by itself must leave the button in place and
      // not fall back to the loading view.
      const retry = screen.getByText('重试');
      serverIsBack();
      expect(retry.isConnected).toBe(true);
    },
  ],
  ['when it is asked to', () => pressWhenReady('重试')],
] as const)(
  'a practice that couldn’t be read is no missing one, and is read %s',
  async ([, readAgain]) => {
    // A 502 says nothing about the practice, so the page must offer a retry and not call it
    // missing.
    server.steer.next(READ).refuse(502);
    open();
    await screen.findByText('这场模拟练习没加载成功，请检查网络后再试');
    await readAgain();
    await screen.findByText('第一场');
  },
);

test('a practice that is gone is offered no retry', async () => {
  await api.deletePracticeSession(SEED_PRACTICE_ID);
  open();
  await screen.findByText('这场模拟练习不存在或暂时无法加载');
  expect(screen.queryByText('重试')).toBeNull();
});

test('an order and a deletion whose replies are lost have done their work', async () => {
  server.steer.next(READ).answer({ status: 'NONE', turns: [] });
  // The server takes the order, but its reply never arrives. The page must find the report by
  // looking, hence the single order below.
  server.steer.next(ORDER).dropReply();
  open();
  await screen.findByText('第一场');
  expect(bodiesSent(server, ORDER)).toHaveLength(1);
  server.steer.next(DELETION).dropReply();
  await pressWhenReady('删除');
  await pressWhenReady('删除');
  await screen.findByText('at /history');
});

test('a report that a dead line hid is shown once the server answers again', async () => {
  // Two reads find no report: the page's first one, and the look after the refused order for
  // whether it got through.
  for (let look = 0; look < 2; look++)
    server.steer.next(READ).answer({ status: 'NONE', turns: [] });
  server.steer.next(ORDER).refuse(503);
  open();
  await screen.findByText('复盘没生成成功，回答都还在');
  // The failed page reads once more, finds the seeded report and shows it without a second order.
  serverIsBack();
  await screen.findByText('第一场');
  expect(bodiesSent(server, ORDER)).toHaveLength(1);
});

test('the report waits for an answer that the core still has since its practice broke off', async () => {
  const id = await createSession();
  const { current } = await api.getPracticeSession(id);
  const request = {
    requestKey: crypto.randomUUID(),
    text: FULL_ANSWER,
    inputMode: 'TEXT',
    durationMs: 1,
  } as const;
  let isServerThere = false;
  // Plays the core's side: false means that an answer is still waiting, true that the server has
  // it.
  core.answer('practice:send-answers', async ({ sessionId }) => {
    if (isServerThere) await api.submitPracticeAnswer(sessionId, current?.id ?? '', request);
    return isServerThere;
  });
  // The practice has to be over, or the page would wait for its end and order nothing.
  server.areas.liveInterviews.endAll();
  openPractice('/practice/report/:id', <PracticeReportRoute />, `/practice/report/${id}`);
  await screen.findByText('复盘没生成成功，回答都还在');
  // No order goes out before the answer is delivered, as the report would be made without it.
  expect(bodiesSent(server, ORDER)).toEqual([]);
  isServerThere = true;
  await pressWhenReady('重新生成');
  // The answer was submitted ahead of the order, so it shows up among the turns.
  await screen.findByText(`「${FULL_ANSWER}」`);
});

test('the page waits for the end, asks for the report once, and polls through an outage', async () => {
  const id = await createSession();
  const clock = new FakeClock();
  const watch = new ReportWatch(id, userId, clock, () => {});
  onTestFinished(watch.start());
  // Waits until one poll is pending, checks the status shown at that moment, prepares what the
  // next read will meet, and moves the clock on by one polling interval.
  async function whenWaiting(status: string, prepare: () => unknown): Promise<void> {
    await vi.waitFor(() => expect(clock.waiting).toBe(1));
    expect(watch.store.getState().found).toMatchObject({ reply: { status } });
    await prepare();
    await clock.advance(3000);
  }

  // The first poll sees a running practice. It ends during the wait, so the next read leads to the
  // one order.
  await whenWaiting('NONE', () => api.endPracticeSession(id));
  await whenWaiting('GENERATING', () => server.steer.next(READ).refuse(503));
  // A web page in place of JSON, whether with 200 or 403, counts as an outage: the status stays
  // and polling goes on.
  for (const status of [200, 403]) {
    const page = raw('text/html', '<html>', { status });
    await whenWaiting('GENERATING', () => server.steer.next(READ).answer(page));
  }
  // A 404 is no outage: it ends the polling as a failure, with no timer left and still one order.
  await whenWaiting('GENERATING', () => server.steer.next(READ).refuse(404));
  await vi.waitFor(() =>
    expect(watch.store.getState().found).toMatchObject({ reply: { status: 'FAILED' } }),
  );
  expect([bodiesSent(server, ORDER).length, clock.waiting]).toEqual([1, 0]);
});
