/*
 * Opens the whole home page against a played server with the clock stopped, and judges it by its
 * texts, its gold buttons and the place that a press leads to. Replies are set before the page
 * opens, because it asks for its data as soon as it is there. A reply set with next serves one
 * request, and one set with always goes on serving. Tests about coming back or reconnecting also
 * start the server data, which they stop again when they finish.
 */
import { act, cleanup, fireEvent, screen, waitFor } from '@testing-library/react';
import { useLocation } from 'react-router-dom';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { saveLastConfig } from '#shared/launch/last-config';
import { fakePrivacy } from '#shared/privacy/testing/fake-privacy';
import { SEED_JOB_TARGETS } from '../../../stand-ins/server/areas/jobs-seed';
import { SEED_ACCOUNT } from '../../../stand-ins/server/seed';
import { api } from '../frame/api/api';
import { queryClient } from '../frame/query/query-client';
import { startServerData } from '../frame/query/server-data';
import { useServerReach } from '../frame/root/server-reach';
import { useAuthStore } from '../frame/session/auth-store';
import { FakeCore } from '../frame/testing/fake-core';
import { serverIsBack, signInOn } from '../frame/testing/on-the-server';
import { openPage } from '../frame/testing/open-page';
import { playServer } from '../frame/testing/server';
import { stopTime } from '../frame/testing/stop-time';
import { pageClock } from '../frame/time/page-clock';
import { GuideProvider } from '../guides/index';
import { HomePage } from './home-page';

const NEWCOMER = '19900007777';
const CONFIG = {
  resumeId: '',
  company: '远山科技',
  position: '前端',
  positionCategory: null,
  jd: '',
  round: '二面',
};
const RESUME = {
  id: 'r1',
  fileName: '简历.pdf',
  parseStatus: 'COMPLETED',
  parsedData: { experience: [{ title: '运营' }] },
};
const PRACTICE = {
  id: 'p1',
  mode: 'PRACTICE',
  status: 'COMPLETED',
  report: { overallScore: '72分' },
  _count: { qaRecords: 0 },
};

/** Home asks the same address twice, and the two may arrive in either order. */
const READS = ['recent', 'live'];

const server = await playServer();
let pass: (ms: number) => Promise<void>;

// Schedules are hidden unless a test offers them again. The seed account is signed in here, and a
// test about a newcomer signs in anew before it opens the page. Spies on the api are undone after
// each test, so that they do not reach the next one.
beforeEach(() => {
  pass = stopTime();
  new FakeCore('win32');
  server.areas.jobs.offer({ schedule: { visible: false } });
  signInOn(server);
  onTestFinished(() => void vi.restoreAllMocks());
});

/**
 * Stands in for each page but home, and writes down the path and the navigation state so that a
 * test can read what was handed over.
 */
function Elsewhere() {
  const { pathname, state } = useLocation();
  return <output data-state={JSON.stringify(state)}>{`at ${pathname}`}</output>;
}

/**
 * Clears the document first, so a test can open home a second time without finding texts of the
 * first page.
 */
function openHome(): void {
  cleanup();
  openPage([
    {
      path: '/',
      element: (
        <GuideProvider>
          <HomePage />
        </GuideProvider>
      ),
    },
    { path: '*', element: <Elsewhere /> },
  ]);
}

/**
 * Queues the reply once for each of the two reads. With only one queued, chance would decide which
 * read gets it.
 */
function answerInterviews(reply: unknown): void {
  for (const _ of READS) server.steer.next('GET /interviews').answer(reply);
}

/**
 * Counts from the page's clock, and a negative number lies in the past: -300 is a round that began
 * five hours ago and, at 60 minutes, ended four hours ago.
 */
function roundIn(inMin: number, id = 'soon') {
  return {
    id,
    job: { company: '远山科技', position: '前端' },
    startAt: new Date(pageClock.now() + inMin * 60_000).toISOString(),
    durationMin: 60,
    status: 'SCHEDULED',
    result: 'PENDING',
    roundNo: 2,
    roundLabel: null,
    mode: 'PHONE',
  };
}

const press = async (text: string | RegExp) => fireEvent.click(await screen.findByText(text));
/**
 * Comparing the whole list, and not looking for one text, also proves that there is no second gold
 * button.
 */
const goldButtons = () =>
  [...document.querySelectorAll('.ant-btn-primary')].map((one) => one.textContent);
/**
 * Waits for the other page, then gives the state that the navigation carried.
 */
const stateAt = async (path: string) =>
  JSON.parse((await screen.findByText(`at ${path}`)).dataset.state ?? '');

// A tailored copy has to give the same page as no résumé at all. One that is still being read
// already moves the newcomer on to practice, with a button that says it is waiting.
test.each<[string, object[], heading: string, gold: string, suggestion: RegExp]>([
  ['no résumé', [], '先传一份简历，再练一场', '上传简历', /^传简历$/],
  [
    'only a tailored copy',
    [{ ...RESUME, origin: 'TAILORED' }],
    '先传一份简历，再练一场',
    '上传简历',
    /^传简历$/,
  ],
  [
    'one that is being read',
    [{ ...RESUME, parseStatus: 'PARSING' }],
    '先练一场，熟悉面试官会怎么问',
    '正在读简历…',
    /^去练习$/,
  ],
  ['one that is read', [RESUME], '先练一场，熟悉面试官会怎么问', '先练一场', /^去练习$/],
])('a newcomer with %s has one thing to do', async (_, resumes, heading, gold, suggestion) => {
  signInOn(server, NEWCOMER);
  server.steer.next('GET /resumes').answer(resumes);
  openHome();
  await screen.findByText('上手清单');
  // The suggestion is on the page as well, yet the only gold button belongs to the checklist,
  // because a step is active.
  expect([document.querySelector('h1')?.textContent, goldButtons()]).toEqual([heading, [gold]]);
  expect(screen.getByText(suggestion)).toBeTruthy();
  expect(screen.getByText('还没有复盘')).toBeTruthy();
});

// With one résumé, its id and the title from its parsed experience go along. With two, nobody can
// tell which is meant, so only the number of questions is handed over.
test.each([
  [[RESUME], { questionCount: 3, resumeId: 'r1', position: '运营' }],
  [[RESUME, { ...RESUME, id: 'r2' }], { questionCount: 3 }],
])('a first practice takes the résumé where there is only one', async (resumes, prefill) => {
  signInOn(server, NEWCOMER);
  server.steer.next('GET /resumes').answer(resumes);
  openHome();
  await press('先练一场');
  expect(await stateAt('/practice')).toEqual({ prefill });
});

// The guide is closed early the first time, which must not tick the step. The second time it is
// walked through to its last page.
test('the look at the floating window is ticked off only when it was seen to its end', async () => {
  signInOn(server, NEWCOMER);
  openHome();
  await press('看一下 →');
  fireEvent.click(await screen.findByLabelText('关闭', { selector: 'button' }));
  await press('看一下 →');
  const step = await screen.findByLabelText('引导步骤');
  // Presses beyond both ends: back on the first page, and forward five times where four moves lead
  // from page 1 to page 5.
  for (const key of ['ArrowLeft', 'Enter', ...Array(5).fill('ArrowRight')])
    fireEvent.keyDown(step, { key });
  // The first text is the checklist's progress, still at zero with the guide on its last page.
  // Only the button pressed next ticks the step.
  expect(screen.getAllByText(/^\d \/ \d$/).map((one) => one.textContent)).toEqual([
    '0 / 4',
    '5 / 5',
  ]);
  await press('知道了');
  expect(await screen.findByText('1 / 4')).toBeTruthy();
});

// The fake core reads the variable at each call, so changing it changes the next answer.
test('on a Mac the checklist points at a missing permission, until that is given', async () => {
  let microphone = 'denied';
  new FakeCore('darwin').answer('privacy:status', () => fakePrivacy({ microphone }));
  signInOn(server, NEWCOMER);
  openHome();
  await press('去检查');
  await screen.findByText('还有 1 项没开启');

  microphone = 'granted';
  // Focus makes the page ask for the status again. The dialog must then still be there to say that
  // all is granted, though the line that opened it has gone.
  fireEvent.focus(window);
  await screen.findByText('都已开启，可以开始面试了');
  expect(screen.queryByText('去检查')).toBeNull();
});

test.each(['看复盘', '最近一次复盘', '未指定公司'])(
  'a practice opens its report from %s',
  async (way) => {
    // A saved configuration gives the main card a start button of its own. That the review button
    // is the only gold one then shows that the suggestion has taken the lead.
    saveLastConfig(localStorage, SEED_ACCOUNT.profile.id, CONFIG);
    answerInterviews({ data: [PRACTICE], total: 1 });
    openHome();
    await waitFor(() => expect(goldButtons()).toEqual(['看复盘']));
    expect(screen.queryByText(/道问题/)).toBeNull();
    await press(way);
    expect(await screen.findByText('at /practice/report/p1')).toBeTruthy();
  },
);

// One practice makes the total 1 while no live interview exists: the practice step is ticked, and
// the checklist stays.
test('a practice counts among the past interviews, and leaves a newcomer the first steps', async () => {
  signInOn(server, NEWCOMER);
  const userId = useAuthStore.getState().user?.id ?? '';
  server.areas.history.addOlder(1, { userId, mode: 'PRACTICE' });
  openHome();
  await screen.findByText('共 1 场');
  await screen.findByText('1 / 4');
});

// The record still has its 72分, so the absent 7.2 shows that the score was held back and not
// merely lacking. The lead stays with the main card.
test('a first practice is not judged, and nobody is sent to review it', async () => {
  saveLastConfig(localStorage, SEED_ACCOUNT.profile.id, CONFIG);
  answerInterviews({ data: [{ ...PRACTICE, isFirstPractice: true }], total: 1 });
  openHome();
  await screen.findByText('准备就绪，');
  expect([goldButtons(), screen.getAllByText('第一场').length]).toEqual([['开始面试 →'], 2]);
  expect(document.body.textContent).not.toContain('7.2');
});

test('a round that is coming up takes the first place', async () => {
  server.areas.jobs.offer({ schedule: { visible: true } });
  const ended = roundIn(-400, 'ended');
  // The nearest round stands last, so the page has to go by the time and not by the order of the
  // reply. Two of the four lie ahead, at 48 and 70 minutes, and overlap, as the first lasts 60. Of
  // the two that are over, the one whose job is closed awaits no result.
  const schedules = [
    { ...ended, job: { ...ended.job, status: 'CLOSED' } },
    roundIn(-300, 'past'),
    roundIn(70, 'later'),
    roundIn(48),
  ];
  server.steer
    .next('GET /job-schedules')
    .answer({ schedules, conflicts: [{ aId: 'soon', bId: 'later' }] });
  // With this request refused, the round whose result is due can only come from the list of
  // schedules.
  server.steer.next('GET /job-schedules/pending-result').refuse(500);
  openHome();
  await screen.findByText('未来 7 天 2 场');
  await waitFor(() =>
    expect(document.querySelector('[data-variant=next]')?.textContent).toMatch(
      /^48分钟后.*远山科技 · 前端第 2 轮 · 电话/,
    ),
  );
  expect([goldButtons(), screen.queryByText('下一步建议')]).toEqual([['开始面试'], null]);
  expect(screen.getByText(/有 1 处时间冲突/)).toBeTruthy();
  await press('1 场待填结果');
  expect(await stateAt('/jobs')).toEqual({ scheduleIntent: { openScheduleId: 'past' } });
});

// By the page's clock the round begins in five minutes, yet the server says that its result is
// due. The page has to go by the server.
test('a clock that is slow hides no round whose result is due', async () => {
  server.areas.jobs.offer({ schedule: { visible: true } });
  server.steer.next('GET /job-schedules').answer({ schedules: [], conflicts: [] });
  server.steer.next('GET /job-schedules/pending-result').answer([roundIn(5)]);
  openHome();
  await screen.findByText('1 场待填结果');
});

test('a round that was deleted elsewhere leaves home when somebody wants to start it', async () => {
  server.areas.jobs.offer({ schedule: { visible: true } });
  // The round is in the first reply only. Pressing start has the page ask again, and the empty
  // reply takes the round away.
  server.steer.always('GET /job-schedules').answer({ schedules: [], conflicts: [] });
  server.steer.next('GET /job-schedules').answer({ schedules: [roundIn(48)], conflicts: [] });
  openHome();
  await press('开始面试');
  await screen.findByText('还没有面试配置');
});

// Home is opened twice: the first visit announces the event, and the second must not.
test('without a schedule, a job’s next event is announced once', async () => {
  const job = {
    ...SEED_JOB_TARGETS[0],
    status: 'INTERVIEWING',
    nextEventAt: new Date(Date.now() + 3_600_000).toISOString(),
  };
  const listed = vi.spyOn(api, 'listJobTargets').mockResolvedValue([job] as never);
  openHome();
  await press('去准备');
  expect(await stateAt('/jobs')).toEqual({ openJobId: job.id });
  openHome();
  // Without waiting for the second request, the announcement could be absent merely because the
  // jobs had not come yet.
  await waitFor(() => expect(listed).toHaveBeenCalledTimes(2));
  await screen.findByText('下一步建议');
  expect(screen.queryByText('去准备')).toBeNull();
});

// Company, round, report and start are all of a kind that the row cannot use, and the reply has no
// total. The row shows a placeholder for what is lacking, and the count comes to 1 all the same.
test('a record that has nothing but its id is a row all the same', async () => {
  answerInterviews({
    data: [{ id: 'i1', company: null, round: 7, report: 'soon', startedAt: 'yesterday' }],
  });
  openHome();
  expect((await screen.findByText('未指定公司')).closest('li')?.textContent).toBe('未指定公司···');
  expect(screen.getByText('共 1 场')).toBeTruthy();
});

// An object for a list, a list that holds null, a bare list and a plain text. Each must count as a
// failed load and leave the start card usable.
test.each([[{ data: { id: 'i1' } }], [{ data: [null] }], [[]], ['ok']])(
  'a reply of another shape takes only its own place: %j',
  async (reply) => {
    // Replaced at the api itself, so both reads of the interviews get the odd reply.
    vi.spyOn(api, 'getInterviews').mockResolvedValue(reply as never);
    openHome();
    await screen.findByText('最近面试没加载成功');
    await screen.findByText('面试记录加载失败，暂时无法给出下一步建议。');
    await expect.poll(goldButtons).toEqual(['去配置']);
  },
);

test('when both lists have failed, one bar says so and asks for both again', async () => {
  for (const _ of READS) server.steer.next('GET /interviews').refuse(404);
  // Both replies have the wrong shape. They have to be used up before the button is pressed, or
  // the retry would meet one of them.
  for (const _ of ['first try', 'second try'])
    server.steer.next('GET /resumes').answer({ items: [] });
  openHome();
  const bar = await screen.findByText('简历加载失败，暂时无法给出下一步建议。');
  await expect.poll(() => screen.getAllByText('没加载成功')).toHaveLength(2);
  // One press has to repair both lists, since the suggestion comes back only when each of them has
  // loaded.
  fireEvent.click(bar.closest('[role=alert]')?.querySelector('button') as Element);
  await screen.findByText('下一步建议');
  expect(screen.queryByRole('alert')).toBeNull();
});

// After 1.5 seconds the start card appears although no interview list has come, and the list's own
// place goes on loading. When the silence ends, the list arrives without a press.
test('a silent server keeps nobody from starting, and what it owes comes once it answers', async () => {
  onTestFinished(startServerData());
  useServerReach.setState({ isSilent: true });
  for (const _ of READS) server.steer.next('GET /interviews').staySilent();
  openHome();
  expect(screen.queryByText('去配置')).toBeNull();
  await pass(1500);
  await screen.findByText('还没有面试配置');
  expect(screen.getByLabelText('最近面试加载中')).toBeTruthy();

  act(() => useServerReach.setState({ isSilent: false }));
  expect(await screen.findByText(/^共 \d+ 场$/)).toBeTruthy();
});

test.each(['GET /job-targets/capabilities', 'GET /job-schedules'] as const)(
  'a schedule that a failure of %s hides is said to be missing, and comes by itself',
  async (request) => {
    onTestFinished(startServerData());
    server.areas.jobs.offer({ schedule: { visible: true } });
    server.steer.always(request).refuse(429);
    openHome();
    await screen.findByText('面试日程没加载成功');
    await press('重试');
    // Once nothing is being fetched, the message found next is the outcome of the retry and not
    // what was left from before it.
    await waitFor(() => expect(queryClient.isFetching()).toBe(0));
    await screen.findByText('面试日程没加载成功');

    // Both requests are mended, whichever of them the case has refused. After that the server's
    // return alone must bring the schedule, with no further press.
    server.steer.always('GET /job-targets/capabilities').work();
    const schedules = [roundIn(48)];
    server.steer.always('GET /job-schedules').answer({ schedules, conflicts: [] });
    serverIsBack();
    await screen.findByText('未来 7 天 1 场');
  },
);

test.each([404, 501])(
  'a server without job targets (%i) owes nobody a schedule',
  async (status) => {
    server.steer.always('GET /job-targets/capabilities').refuse(status);
    openHome();
    await screen.findByText(/^共 \d+ 场$/);
    // Waits until each request has its status, so that the missing message is a result and not
    // just early.
    await waitFor(() => expect(server.log.every((one) => one.status !== null)).toBe(true));
    expect(screen.queryByText('面试日程没加载成功')).toBeNull();
  },
);

// Everything fails, and fails again when the server seems to be back. The page must not rebuild
// its messages for that, or the person on a retry button would lose the focus.
test('what goes on failing keeps its place on the page, and its retry the focus', async () => {
  onTestFinished(startServerData());
  server.areas.jobs.offer({ schedule: { visible: true } });
  server.steer.always('*').refuse(500);
  openHome();
  const title = '面试日程没加载成功';
  await screen.findByText(title);
  // Nobody knows yet whether a round is planned.
  await screen.findByText('配置一场面试');
  await waitFor(() => expect(screen.getAllByText('重试')).toHaveLength(3));
  const retries = screen.getAllByText('重试').map((one) => one.closest('button'));
  retries[1]?.focus();

  const before = server.log.length;
  const changes: unknown[] = [];
  // Records nodes that are added or removed anywhere in the body. An empty record after more than
  // three further requests means that nothing was swapped for a loading state in between.
  const watch = new MutationObserver((seen) => changes.push(...seen));
  watch.observe(document.body, { childList: true, subtree: true });
  serverIsBack();
  await waitFor(() => expect(server.log.length).toBeGreaterThan(before + 3));
  await pass(1000);
  expect([changes, document.activeElement]).toEqual([[], retries[1]]);
  watch.disconnect();
});

test('who opens the window after a while sees the rounds as they are now', async () => {
  onTestFinished(startServerData());
  server.areas.jobs.offer({ schedule: { visible: true } });
  const list = (...schedules: object[]) =>
    server.steer.always('GET /job-schedules').answer({ schedules, conflicts: [] });
  list(roundIn(600));
  openHome();
  await screen.findByText('未来 7 天 1 场');
  // The question mark keeps requests for pending results, which share the beginning of the path,
  // out of the count.
  const reads = () =>
    server.log.filter(({ request }) => request.startsWith('GET /job-schedules?')).length;
  const comeBack = () => act(() => void document.dispatchEvent(new Event('visibilitychange')));

  // Coming back after four minutes asks nothing, and the count stays at 1. Two more minutes make
  // it six, and then the new round is fetched.
  await pass(240_000);
  comeBack();
  expect(reads()).toBe(1);
  list(roundIn(60), roundIn(600, 'later'));
  await pass(120_000);
  comeBack();
  await screen.findByText('未来 7 天 2 场');
});
