/*
 * Drives the launch page against a played server and a played computer, from the filled form
 * through the checks and the creation of the interview to the start in the core. Tests act through
 * visible texts and labels, then compare what the server has logged and what the computer was
 * asked. Each begins with a signed-in user whose last configuration is complete, so that one press
 * can start an interview. Replies are refused, held or steered before the action that asks for
 * them, as the order of events is often what is tested.
 */
import { act, cleanup, fireEvent, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Link, Navigate } from 'react-router-dom';
import { beforeEach, describe, expect, onTestFinished, test } from 'vitest';
import { loadGuideRecord, saveGuideSettings } from '#shared/guides/store';
import type { JobPrefill } from '#shared/jobs/prefill';
import { loadLastConfig, saveLastConfig } from '#shared/launch/last-config';
import type { PreflightReport } from '#shared/launch/preflight-checks';
import {
  consumeScheduleLiveMarker,
  writeScheduleLiveMarker,
} from '#shared/launch/schedule-live-marker';
import { markRelaunchResume } from '#shared/permissions/relaunch-markers';
import { SEED_JOB_TARGETS } from '../../../stand-ins/server/areas/jobs-seed';
import { SEED_RESUMES } from '../../../stand-ins/server/areas/resumes-seed';
import { raw } from '../../../stand-ins/server/replies';
import { SEED_ACCOUNT } from '../../../stand-ins/server/seed';
import { newCue } from '../../../stand-ins/server/steering';
import { api } from '../frame/api/api';
import { startServerData } from '../frame/query/server-data';
import { useAuthStore } from '../frame/session/auth-store';
import { forgetForms } from '../frame/session/kept-forms';
import { usePreferencesStore } from '../frame/stores/preferences-store';
import { playBrowser } from '../frame/testing/browser';
import { holdReply, serverIsBack, signInOn } from '../frame/testing/on-the-server';
import { openPage } from '../frame/testing/open-page';
import { playServer } from '../frame/testing/server';
import { stopTime } from '../frame/testing/stop-time';
import { pageClock } from '../frame/time/page-clock';
import { GuideProvider } from '../guides/index';
import { InterviewLaunchRoute } from './launch-page';
import { markRelaunch } from './privacy/relaunch';
import { Computer } from './testing/computer';

const CREATE = 'POST /interviews';
const USER = SEED_ACCOUNT.profile.id;
const RESUME = SEED_RESUMES[0]?.id ?? '';
/**
 * Has a résumé, a position and a round, so nothing blocks the start. Company and description stay
 * empty, which lets tests tell what a job or somebody's typing has put there.
 */
const LAST_TIME = {
  resumeId: RESUME,
  position: '前端工程师',
  positionCategory: null,
  company: '',
  jd: '',
  round: '技术一面',
};

/**
 * `steer.next` changes a single answer, `steer.always` the answers from then on, until the route
 * is steered again.
 */
const server = await playServer();
let computer: Computer;
let pass: (ms: number) => Promise<void>;

// The configuration and the guide settings are stored under the user's id, so somebody who signs
// in with another phone doesn't get them. With the guides paused, a press on start leads straight
// on, without the look at the floating window.
beforeEach(() => {
  playBrowser();
  forgetForms();
  computer = new Computer('win32');
  pass = stopTime();
  signIn();
  saveLastConfig(localStorage, USER, LAST_TIME);
  saveGuideSettings(localStorage, USER, { pausedAll: true });
});

/** For somebody who is signed in already, this is a new token. */
const signIn = (phone?: string) => signInOn(server, phone);

/**
 * `job` picks the seeded job by its place, independently of the company's name. A link can
 * therefore carry another name than the server has for the same job.
 */
const prefillOf = (company: string, job = 0): JobPrefill => ({
  jobTargetId: SEED_JOB_TARGETS[job]?.id ?? '',
  position: '前端',
  company,
  jd: '',
  positionCategory: null,
  resumeId: null,
});

/**
 * Sets up three routes. The first redirects to the page with the prefill in the router's state,
 * the second is the page, and the last stands for any other place. "once more" repeats the opening
 * order while the page is mounted, "reminder" brings the second job from either side, and the
 * links named after companies exist only elsewhere.
 */
function open(jobPrefill?: JobPrefill): void {
  const reminder = (
    <Link to="/interview-config" state={{ jobPrefill: prefillOf('青禾', 1), fromReminder: true }}>
      reminder
    </Link>
  );
  // Both have been renamed since the page was opened for the first of them.
  const jobs = ['云杉智造', '半夏'].map((company, job) => (
    <Link key={company} to="/interview-config" state={{ jobPrefill: prefillOf(company, job) }}>
      {company}
    </Link>
  ));
  openPage([
    { path: '/', element: <Navigate to="/interview-config" state={{ jobPrefill }} /> },
    {
      path: '/interview-config',
      element: (
        <GuideProvider>
          <InterviewLaunchRoute />
          <Link to="/elsewhere">leave</Link>
          <Link to="/interview-config" state={{ jobPrefill }}>
            once more
          </Link>
          {reminder}
        </GuideProvider>
      ),
    },
    {
      path: '*',
      element: (
        <>
          <Link to="/interview-config">back</Link>
          {jobs}
          {reminder}
        </>
      ),
    },
  ]);
}

// By text, since a search by role takes long on a page of this size.
const button = async (text: string) =>
  (await screen.findByText(text)).closest('button, a') as HTMLButtonElement;
/**
 * Waits for the text to appear, but not for its button to be enabled. A click on a disabled button
 * does nothing, which is why the start has its own helper.
 */
const press = async (text: string) => fireEvent.click(await button(text));
const field = (label: string) =>
  screen.getByLabelText<HTMLInputElement>(label, { selector: 'input, textarea' });
/**
 * Sets the whole value with one change event, without focus, keys or blur. Tests that depend on
 * those use userEvent.
 */
const type = (label: string, value: string) =>
  fireEvent.change(field(label), { target: { value } });
/** Whether the form stands where it will once the earlier interviews are there. */
const keepsPlace = () => document.querySelector('.qv-recent-configs') !== null;
/**
 * The log holds a request from its arrival on, so one that still waits for an answer counts too.
 */
const asked = (request: string) => server.log.filter((one) => one.request === request).length;
/**
 * Refused attempts are included, in the order they came. Two entries can be a failed try and its
 * repetition.
 */
const created = () =>
  server.log.filter(({ request }) => request === CREATE).map(({ body }) => body);

/**
 * The button is enabled only once nothing blocks the start any more, for instance when the
 * connection has been checked. It is returned so that a test can press it a second time.
 */
async function pressStart(): Promise<HTMLButtonElement> {
  const start = await button('开始面试 ▶');
  await waitFor(() => expect(start.disabled).toBe(false));
  fireEvent.click(start);
  return start;
}

/** The pages go without being left, and what they had in memory goes too. */
function endProcess(): void {
  // Empties the store directly. `logout` would also remove the stored form, which has to outlive
  // the process here.
  act(() => useAuthStore.setState({ token: null, user: null, isLoggedIn: false }));
  cleanup();
  forgetForms();
}

/**
 * Comes back by a link without a prefill, so what the form shows afterwards was kept and not
 * filled in again.
 */
async function lookElsewhere(): Promise<void> {
  await press('leave');
  await press('back');
}

test('résumés that didn’t load keep nobody from starting with the last one, nor while they are read again', async () => {
  onTestFinished(startServerData());
  server.steer.always('GET /resumes').refuse(429);
  open();
  const card = await screen.findByText('简历列表没加载成功');
  // A list that failed to load must not read as an empty one.
  expect(screen.queryByText('暂无简历，请先')).toBeNull();
  expect((await button('开始面试 ▶')).disabled).toBe(false);

  // Holding the reply makes the time between the retry and its result visible: the card is gone,
  // and the start stays enabled with the last résumé. The reply is a refusal as well, so the card
  // comes back.
  const reply = holdReply('getResumes');
  fireEvent.click(within(card.closest('[role=alert]') as HTMLElement).getByText('重试'));
  await waitFor(() => expect(screen.queryByText('简历列表没加载成功')).toBeNull());
  expect((await button('开始面试 ▶')).disabled).toBe(false);
  await reply.deliver();
  await screen.findByText('简历列表没加载成功');

  // Only a list that has loaded can show that the last résumé is gone. From here on the page asks
  // for another one.
  server.steer.always('GET /resumes').answer([{ ...SEED_RESUMES[0], id: 'another' }]);
  serverIsBack();
  // The last one has been deleted meanwhile.
  await screen.findByText('还没选简历：在上方「选择简历」里选一份');
  expect(screen.queryByText('简历列表没加载成功')).toBeNull();
});

test('where there were no résumés, a list that doesn’t load is said to be missing', async () => {
  server.steer.always('GET /resumes').answer([]);
  open();
  await screen.findByText('暂无简历，请先');
  await press('leave');
  // The first visit has loaded an empty list. When the next read fails, the page says that the
  // list didn't load, and still that no résumé is chosen.
  server.steer.always('GET /resumes').refuse(429);
  await press('back');
  const card = await screen.findByText('简历列表没加载成功');
  screen.getByText('还没选简历：在上方「选择简历」里选一份');
  server.steer.always('GET /resumes').answer([]);
  fireEvent.click(within(card.closest('[role=alert]') as HTMLElement).getByText('重试'));
  await screen.findByText('暂无简历，请先');
});

test('a job fills the page before the server has given jobs and résumés, also where it offers none', async () => {
  const capabilities = { visible: false, boardVisible: false, schedule: { visible: false } };
  server.steer.always('GET /job-targets/capabilities').answer(capabilities);
  // Held back, so the form is filled before the page learns that jobs are switched off. Once it
  // knows, the link to the job stays out of the request, while the company and the résumé that
  // came with the job remain.
  const reply = holdReply('getJobTargetCapabilities');
  server.steer.always('GET /resumes').refuse(429);
  const resumeId = SEED_RESUMES[1]?.id ?? '';
  open({ ...prefillOf('云杉'), resumeId, jobScheduleId: 'round' });
  await screen.findByText('简历列表没加载成功');
  expect(field('目标公司').value).toBe('云杉');
  await reply.deliver();
  await pressStart();
  await screen.findByText('面试已开始');
  // `expect.anything()` matches neither null nor undefined, so this holds for a missing
  // jobTargetId as well as for a null one.
  expect(created()).toEqual([expect.not.objectContaining({ jobTargetId: expect.anything() })]);
  expect(created()).toMatchObject([{ resumeId, company: '云杉' }]);
});

/**
 * The label carries the counts of the documents, here two that can be used and one that stays out.
 * Finding it therefore also waits until these are known.
 */
async function chooseBase(): Promise<void> {
  const base =
    await screen.findByLabelText<HTMLInputElement>(/^项目复盘笔记 — 2 份可用，1 份不加入本场/);
  fireEvent.click(base);
}

test('a returning user starts with one press, and a second press starts nothing', async () => {
  // Left over from an earlier round. The start has to clear it, as the last check shows, or the
  // end of this interview could be taken for the end of that round.
  writeScheduleLiveMarker(localStorage, 'a round whose end nobody heard', USER, Date.now());
  server.steer.always('GET /interviews/suggestions').refuse(429);
  open();
  const start = await pressStart();
  // The earlier interviews are refused here, and their place is kept all the same. A newcomer gets
  // no such place.
  expect(keepsPlace()).toBe(true);
  // Comes while the first start is under way. The single creation and the single call of the core
  // below show that it had no effect.
  fireEvent.click(start);
  await screen.findByText('面试已开始');

  const profile = { round: '技术一面', answerDepth: 'senior', answerTone: 'professional' };
  const about = { resumeId: RESUME, position: '前端工程师', ...profile };
  // The last configuration has no category, so 'tech' is worked out for the request. It isn't
  // written back: the configuration saved afterwards still has null. The empty company and
  // description are left out here, while the core gets them as empty strings.
  expect(created()).toEqual([{ ...about, positionCategory: 'tech' }]);
  expect(computer.asked('interview:start')).toEqual([
    {
      ...about,
      company: '',
      jd: '',
      token: useAuthStore.getState().token,
      interviewId: expect.any(String),
      inputDeviceUid: '',
      outputDeviceUid: '',
    },
  ]);
  expect(loadLastConfig(localStorage, USER)).toEqual({ ...LAST_TIME, ...profile });
  expect(consumeScheduleLiveMarker(localStorage, USER, Date.now())).toBeNull();
});

describe('the look at the floating window', () => {
  // Runs after the outer beforeEach and lifts its pause, so the look at the window comes before
  // the interview.
  beforeEach(() => saveGuideSettings(localStorage, USER, { pausedAll: false }));

  test('starts nothing when it is closed, and comes again unless the start has failed', async () => {
    open();
    await pressStart();
    await button('直接开始面试');
    expect(computer.asked('window:show')).toHaveLength(1);
    fireEvent.click(screen.getByLabelText('关闭', { selector: 'button' }));
    // Closing the look has only put the start off, so the next press shows it a second time.
    await pressStart();
    await waitFor(() =>
      expect(loadGuideRecord(localStorage, USER, 'floating-preview').shownCount).toBe(2),
    );
    expect(created()).toEqual([]);

    computer.answer('interview:start', () => false);
    // The double click stands for an impatient user, and must reach the core once.
    await userEvent.dblClick(await button('直接开始面试'));
    await waitFor(() => expect(computer.asked('interview:start')).toHaveLength(1));
    computer.answer('interview:start', () => true);
    // After a start that failed, the look is not repeated: the count stays at 2, and this press
    // goes straight through to the interview.
    await pressStart();
    await screen.findByText('面试已开始');
    expect(loadGuideRecord(localStorage, USER, 'floating-preview').shownCount).toBe(2);
  });

  test('can be switched off on the way to the interview', async () => {
    open();
    await pressStart();
    // Switching the look off goes on to the interview instead of back to the form.
    await press('不再提醒');
    await screen.findByText('面试已开始');
    expect(loadGuideRecord(localStorage, USER, 'floating-preview').dontRemind).toBe(true);
  });
});

test('a practice that still runs is offered to be ended, and keeps no interview waiting for its last answer', async () => {
  // The practice is neither ended nor saved at this point, only durable. That is enough for the
  // page to let the interview start.
  computer.answer('practice:end', () => ({ durable: true, ended: false, saved: false }));
  // Made through the API and not through the pages, so the server has a running practice before
  // the launch page opens.
  await api.createPracticeSession({
    requestKey: crypto.randomUUID(),
    resumeId: RESUME,
    position: '产品经理',
    round: '模拟练习 · 综合',
    positionCategory: 'product',
    practiceType: 'COMPREHENSIVE',
    interviewerStyle: 'HR',
    questionCount: 5,
    voice: false,
    presenter: 'mascot',
  });
  open();
  await pressStart();
  await screen.findByText(/^产品经理，第 1 \/ 5 题。结束它才能开始正式面试/);
  await press('结束练习');
  await screen.findByText('现在可以重新点「开始面试」了');
  await pressStart();
  await screen.findByText('面试已开始');
});

test('a newcomer reads above the button what is missing', async () => {
  // The last configuration belongs to the other user, so this form opens empty.
  signIn('19900005678');
  // Only the first check fails, which lets the retry further down succeed.
  server.steer.next('GET /system/health').refuse(503);
  open();
  await screen.findByText('服务暂不可用');
  await screen.findByText('手上还没有真的面试？先去模拟练习练一场。');
  expect(keepsPlace()).toBe(false);
  const blockers = () => document.getElementById('interview-start-blockers')?.textContent;
  // The pattern also fixes the order: résumé, position, round, and the system check last.
  await waitFor(() =>
    expect(blockers()).toMatch(/^还没有可用的简历.*还没填面试岗位.*还没选面试轮次.*系统检测/),
  );

  await press('去填写');
  expect(document.activeElement).toBe(field('面试岗位'));
  await press('重试');
  await screen.findByText('连接正常');
  expect(blockers()).not.toContain('系统检测');

  // A blocked button takes no click, so the round counts before its field is left.
  await press('自定义');
  await userEvent.keyboard('加面');
  expect(blockers()).not.toContain('还没选面试轮次');
});

test('a round of the schedule fills the form, and is remembered for its result once its interview runs', async () => {
  const capabilities = { visible: true, boardVisible: true, schedule: { visible: true } };
  server.steer.always('GET /job-targets/capabilities').answer(capabilities);
  // The ids of the job and the round below are made up. The creation is answered here so that the
  // server doesn't turn them down.
  server.steer.always(CREATE).answer({ id: crypto.randomUUID() });
  const links = { jobTargetId: 'job', jobScheduleId: 'round', round: '二面' };
  const resumeId = SEED_RESUMES[1]?.id ?? '';
  open({
    ...links,
    position: '销售',
    company: '星河',
    jd: '',
    positionCategory: 'business',
    resumeId,
  });
  await screen.findByText(/已带入：岗位、公司、简历；/);
  expect((await button('二面')).dataset.chosen).toBe('true');

  // Reading the marker also removes it, so each call tells only of what was written since the one
  // before.
  const heldRound = () => consumeScheduleLiveMarker(localStorage, USER, Date.now());
  writeScheduleLiveMarker(localStorage, 'a round whose end nobody heard', USER, Date.now());
  // The core says that an interview is over, also for one that it can't start.
  const askedAbout: unknown[] = [];
  // Looks at the marker from inside the start, when the core may report an end too early. The old
  // round has to be gone by then and the new one not yet written, so both this look and the one
  // after the failure give null.
  computer.answer('interview:start', () => {
    askedAbout.push(heldRound());
    return false;
  });
  await pressStart();
  await screen.findByText('我们这边没开起来');
  expect([...askedAbout, heldRound()]).toEqual([null, null]);

  computer.answer('interview:start', () => true);
  await press('重新开始');
  await screen.findByText('面试已开始');
  const body = { ...links, resumeId, answerDepth: 'biz-mid' };
  // The failed try and its repetition carry the same links. Only the one that runs leaves its
  // round behind as the marker.
  expect(created()).toMatchObject([body, body]);
  expect(heldRound()).toBe('round');
});

test('an interview elsewhere that is typed over a round takes nothing of it along', async () => {
  const capabilities = { visible: true, boardVisible: true, schedule: { visible: true } };
  server.steer.always('GET /job-targets/capabilities').answer(capabilities);
  server.steer.always(CREATE).answer({ id: crypto.randomUUID() });
  const jobTargetId = SEED_JOB_TARGETS[0]?.id;
  // A résumé tailored to the job and made from RESUME. Once the form lets go of the job, this
  // résumé goes as well, and the request carries RESUME.
  const tailored = { ...SEED_RESUMES[1], jobTargetId, baseResumeId: RESUME, origin: 'TAILORED' };
  server.steer.always('GET /resumes').answer([SEED_RESUMES[0], tailored]);
  const round = { jobScheduleId: 'round', round: '二面', jd: '负责渲染引擎' };
  open({ ...prefillOf('云杉'), ...round, resumeId: SEED_RESUMES[1]?.id ?? '' });
  const ofJob = /已带入：岗位、公司、岗位描述、定制版简历；/;
  await screen.findByText(ofJob);

  // Goes key by key, so the form passes through an empty field and each partial name on the way,
  // unlike with `type`.
  const typeAnew = async (label: string, text: string) => {
    await userEvent.clear(field(label));
    await userEvent.type(field(label), text);
  };
  await typeAnew('面试岗位', '产品经理');
  await typeAnew('目标公司', '青禾');
  expect([screen.queryByText(ofJob), field('岗位描述').value]).toEqual([null, '']);
  // Naming the job's company again brings its note and description back, so they were set aside
  // and not deleted. The changed position alone doesn't part the form from the job.
  await typeAnew('目标公司', '云杉');
  expect([screen.queryByText(ofJob), field('岗位描述').value]).toEqual([
    expect.anything(),
    '负责渲染引擎',
  ]);
  await typeAnew('目标公司', '青禾');
  await pressStart();
  await screen.findByText('面试已开始');
  const [request] = created();
  expect(request).toMatchObject({ resumeId: RESUME, position: '产品经理', company: '青禾' });
  expect(request).not.toMatchObject({ jdContent: expect.anything() });
  // Catches each member whose name begins with "job", among them the links to the job and to the
  // round.
  expect(Object.keys(Object(request)).filter((member) => member.startsWith('job'))).toEqual([]);
  expect(consumeScheduleLiveMarker(localStorage, USER, Date.now())).toBeNull();
});

test('a job and a round that have been deleted since keep nobody from starting', async () => {
  const capabilities = { visible: true, boardVisible: true, schedule: { visible: true } };
  server.steer.always('GET /job-targets/capabilities').answer(capabilities);
  open({ ...prefillOf('云杉'), jobTargetId: 'gone', jobScheduleId: 'gone' });
  await screen.findByText(/已带入/);
  await chooseBase();
  await pressStart();
  await screen.findByText('面试已开始');
  const links = created().map((body) => [Object(body).jobTargetId, Object(body).jobScheduleId]);
  // One press leads to three attempts: with both links, then without the round, then without the
  // job as well. The round didn't make it into the interview, so no marker stays behind.
  expect(links).toEqual([
    ['gone', 'gone'],
    ['gone', undefined],
    [undefined, undefined],
  ]);
  expect(consumeScheduleLiveMarker(localStorage, USER, Date.now())).toBeNull();
});

test('of two quick picks of a job the second counts, though the first answers last', async () => {
  const [first, second] = SEED_JOB_TARGETS.map(({ position }) => position);
  // Holds the reply to the first pick, so the second pick is answered before it.
  const firstReply = holdReply('getJobTarget');
  open();
  for (const position of [first, second]) {
    // antd's Select opens on mousedown, and a click event alone would leave it closed.
    fireEvent.mouseDown(await screen.findByLabelText('从我的岗位选', { selector: 'input' }));
    fireEvent.click(screen.getByText(position ?? '', { selector: '.qv-job-pick-option strong' }));
  }
  await screen.findByText(/已带入/);
  // The late reply belongs to a pick that no longer counts, and must not overwrite the second job.
  await firstReply.deliver();
  expect(field('面试岗位').value).toBe(second);
});

test.each([
  ['picked there', 'getJobTarget'],
  ['that the page was opened for', 'getJobTargetCapabilities'],
] as const)('a job %s leaves alone what was typed while it was on its way', async (how, reads) => {
  // The two ways wait for different requests: a pick reads the job itself, while a page opened for
  // a job first asks what jobs may offer. Each case holds the one it depends on.
  const reply = holdReply(reads);
  open(how === 'picked there' ? undefined : prefillOf('云杉智造'));
  if (how === 'picked there') {
    fireEvent.mouseDown(await screen.findByLabelText('从我的岗位选', { selector: 'input' }));
    const [{ position } = { position: '' }] = SEED_JOB_TARGETS;
    fireEvent.click(screen.getByText(position, { selector: '.qv-job-pick-option strong' }));
  }
  const typed = { 面试岗位: '刚改的岗位', 岗位描述: '刚贴的描述' };
  for (const [label, value] of Object.entries(typed)) type(label, value);
  await reply.deliver();
  await screen.findByText(/已带入/);
  const shown = ['面试岗位', '岗位描述', '目标公司'].map((label) => field(label).value);
  // The two fields that were typed in keep their text, and the job fills only the company, which
  // nobody had touched.
  expect(shown).toEqual([...Object.values(typed), '云杉智造']);
});

test('an earlier interview chosen after a job stays, though the job answers last', async () => {
  const recent = { position: '后端工程师', company: '远山', round: '二面' };
  // On a busy machine, a request of an earlier page may come first.
  server.steer
    .always('GET /interviews/suggestions')
    .answer({ positions: [], companies: [], recentConfigs: [recent] });
  const reply = holdReply('getJobTarget');
  open();
  fireEvent.mouseDown(await screen.findByLabelText('从我的岗位选', { selector: 'input' }));
  const [{ position } = { position: '' }] = SEED_JOB_TARGETS;
  fireEvent.click(screen.getByText(position, { selector: '.qv-job-pick-option strong' }));
  fireEvent.click(await screen.findByTitle('后端工程师 · 远山 · 二面'));
  await reply.deliver();
  const shown = ['面试岗位', '目标公司', '岗位描述'].map((label) => field(label).value);
  // The late job doesn't even fill what the earlier interview leaves empty, such as the
  // description. Choosing that interview replaces the pick as a whole, unlike typing in single
  // fields.
  expect(shown).toEqual(['后端工程师', '远山', '']);
  expect(screen.queryByText(/已带入/)).toBeNull();
});

test('a server that couldn’t be reached blocks the start only until it answers', async () => {
  const health = 'GET /system/health';
  server.steer.always(health).refuse(502);
  open();
  await screen.findByText('服务暂不可用');
  const start = await button('开始面试 ▶');
  const retry = await button('重试');
  retry.focus();
  serverIsBack();
  await waitFor(() => expect(asked(health)).toBe(2));
  // Lets the second refusal be rendered before the focus is looked at. The retry button has to
  // stay the same element through a failed check, or keyboard users would lose their place.
  await act(async () => {});
  expect(document.activeElement).toBe(retry);

  server.steer.always(health).work();
  serverIsBack();
  await screen.findByText('连接正常');
  const reports = computer.asked('preflight:report').flat() as PreflightReport[];
  const ofServer = reports.filter(({ check }) => check === 'server');
  // Two refusals and one answer make two reports, as the same result isn't reported again.
  expect(ofServer.map(({ result }) => result)).toEqual(['fail-http', 'pass']);
  await waitFor(() => expect(start.disabled).toBe(false));
});

test.each([null, { items: [] }])('jobs that come as %j keep nobody from starting', async (jobs) => {
  server.steer.next('GET /job-targets').answer(jobs);
  // The start is pressed only after this answer has arrived, so the page has already had to cope
  // with it.
  const reply = holdReply('listJobTargets');
  open();
  await reply.deliver();
  await pressStart();
  expect(await screen.findByText('面试已开始')).toBeTruthy();
});

test('a server that hangs is tried again, then only warned of, and passes when it answers', async () => {
  // The first check is answered, but its reply is held on the way, and the second gets no answer.
  // After 5 seconds the page tries again, and after 10 it only warns and allows the start. The
  // held reply, delivered after that, still turns the warning into a pass.
  const health = holdReply('healthCheck');
  server.steer.next('GET /system/health').work();
  server.steer.next('GET /system/health').staySilent();
  open();
  // The clock is moved only when the request has reached the server and the user's name is shown,
  // so the wait has begun by then.
  await Promise.all([health.answered, screen.findByText(SEED_ACCOUNT.profile.nickname ?? '')]);
  await pass(5000);
  await screen.findByText('网络有点慢，正在重试…');
  expect((await button('开始面试 ▶')).disabled).toBe(true);

  await pass(5000);
  await screen.findByText(/^网络有点慢，可以开始/);
  await waitFor(async () => expect((await button('开始面试 ▶')).disabled).toBe(false));
  await health.deliver();
  expect(await screen.findByText('连接正常')).toBeTruthy();
});

// Enter and leaving the field by Tab accept the text, trimmed. Escape, blanks and a text deleted
// again leave the pill as it was and the former round chosen. `{Backspace>2/}` presses the key
// twice, which removes both characters.
test.each([
  [' 终面 {Enter}', '终面', '终面'],
  ['终面{Tab}', '终面', '终面'],
  ['终面{Escape}', '自定义', '技术一面'],
  ['  {Enter}', '自定义', '技术一面'],
  ['终面{Backspace>2/}{Enter}', '自定义', '技术一面'],
])(
  'a round of one’s own, typed as "%s", leaves the pill saying %s, and %s chosen',
  async (keys, pill, round) => {
    open();
    await press('自定义');
    await userEvent.keyboard(keys);
    expect((await button(pill)).className).toContain('qv-custom-round');
    const chosen = document.querySelector('.qv-chips[data-pills=true] > [data-chosen=true]');
    expect(chosen?.textContent).toBe(round);
  },
);

describe('a start that fails', () => {
  const takeovers = () => created().map((body) => Object(body).takeover);

  /** Gives the interview that runs on another device. */
  function refuseForAnother(): string {
    const interviewId = crypto.randomUUID();
    const data = { activeInterviewId: interviewId, activeDeviceClass: 'web', activeMode: 'LIVE' };
    // The refusal names the interview that runs elsewhere, and the takeover has to send back this
    // same id.
    server.steer.next(CREATE).refuse(409, { errorCode: 'INTERVIEW_ACTIVE_ELSEWHERE', data });
    return interviewId;
  }

  test('can take over from another device, once', async () => {
    const interviewId = refuseForAnother();
    server.steer.next(CREATE).cut();
    open();
    await pressStart();
    await screen.findByText('这个账号正在网页版面试中');
    await press('在这里开始');
    await screen.findByText('网络好像断了');
    await press('重新开始');
    await screen.findByText('面试已开始');
    // The consent to take over counts for one attempt. The second creation carries it and loses
    // its connection, and the third goes without.
    expect(takeovers()).toEqual([undefined, { interviewId }, undefined]);
  });

  test('can take over from another device though a new token comes during the checks', async () => {
    const interviewId = refuseForAnother();
    open();
    await pressStart();
    await button('在这里开始');
    // Never settles, so the takeover stays in its checks. The answer is changed before the new
    // token comes, as the start then runs its checks again.
    computer.answer('interview:prepare-launch', () => new Promise(() => {}));
    await press('在这里开始');
    computer.answer('interview:prepare-launch', () => ({ active: false }));
    signIn();
    // Belongs to the checks. The button of the page has a ▶ after the same words.
    await press('开始面试');
    await screen.findByText('面试已开始');
    expect(takeovers()).toEqual([undefined, { interviewId }]);
  });

  test('for being too quick offers the next try after a minute', async () => {
    server.steer.next(CREATE).refuse(429, { errorCode: 'INTERVIEW_CREATE_THROTTLED' });
    open();
    await pressStart();
    // Counts down from 60, so after 59 seconds one is left and the button is still disabled.
    await button('重新开始（60 秒）');
    await pass(59_000);
    expect((await button('重新开始（1 秒）')).disabled).toBe(true);
    await pass(1000);
    expect((await button('重新开始')).disabled).toBe(false);
  });

  test('because the résumé has been deleted since asks for another one', async () => {
    open();
    await screen.findByText('连接正常');
    // Deleted past the page, which still lists it. The server notices only when the interview is
    // created.
    await api.deleteResume(RESUME);
    await pressStart();
    await screen.findByText('选的简历已经删除了，在上方换一份就能开始。');
    await screen.findByText('还没选简历：在上方「选择简历」里选一份');
  });

  test('because a router finds no server for the moment blames neither the job nor the résumé', async () => {
    open(prefillOf('云杉'));
    await screen.findByText(/已带入/);
    // Plain text is not how the server reports a missing job or résumé, so it reads as a broken
    // connection. Blaming the job would show as a second creation without it.
    const text = raw('text/plain', '404 page not found', { status: 404 });
    server.steer.always(CREATE).answer(text);
    await pressStart();
    await screen.findByText('网络好像断了');
    expect(created()).toHaveLength(1);
  });

  test('for its knowledge ends the interview, and can go without', async () => {
    const readiness = 'GET /knowledge/interviews/{id}/generation-readiness';
    // A bare READY doesn't carry the start through. The interview exists by then, so the page ends
    // it before offering to go without knowledge.
    server.steer.next(readiness).answer({ state: 'READY' });
    open();
    await chooseBase();
    await pressStart();
    await press('不选资料直接开始');
    expect(server.log.some(({ request }) => request.endsWith('/end'))).toBe(true);

    await pressStart();
    await screen.findByText('面试已开始');
    expect(created().map((body) => 'knowledgeSelection' in Object(body))).toEqual([true, false]);
  });

  test.each([
    'GET /knowledge/selection-preview',
    'GET /knowledge/interviews/{id}/generation-readiness',
  ] as const)('because %s hangs can go without knowledge, too', async (route) => {
    // A status of null marks a request that has no answer yet.
    const unanswered = () => server.log.filter(({ status }) => status === null);
    open();
    await chooseBase();
    server.steer.always(route).staySilent();
    await pressStart();
    // The clock may move only once the silenced request is the one that is pending. Only the last
    // part of the route is compared, such as "generation-readiness", which stays the same whatever
    // stands for the id.
    await waitFor(() =>
      expect(unanswered().map(({ request }) => request)).toEqual([
        expect.stringContaining(route.split('/').at(-1) ?? ''),
      ]),
    );
    await pass(30_000);
    await press('不选资料直接开始');
    await pressStart();
    await screen.findByText('面试已开始');
  });

  test('because a firewall keeps it from its knowledge can go without, too', async () => {
    open();
    await chooseBase();
    // HTML comes where data is expected, and the page treats this as a failure of the knowledge
    // and not of the whole start.
    server.steer.always('GET /knowledge/selection-preview').answer(raw('text/html', '<html>'));
    await pressStart();
    await press('不选资料直接开始');
    await pressStart();
    await screen.findByText('面试已开始');
  });

  const noOutput = { kind: 'output', code: 'X', message: '采集失败' } as const;

  // The same failed capture gets advice about the sound device, or about permissions when it names
  // one. Without a capture error the page takes the blame in general terms.
  test.each([
    [noOutput, '没能打开会议声音', '换个输出设备'],
    [{ ...noOutput, permission: 'screen' } as const, /^还有权限没打开。/, '重新开始'],
    [undefined, '我们这边没开起来', '重新开始'],
  ])('in the core says what of the sound is to blame: %j', async (captureError, text, remedy) => {
    const idle = { active: false, starting: false, interviewId: null, practiceActive: false };
    computer.answer('interview:launch-state', () => ({ ...idle, captureError }));
    computer.answer('interview:start', () => false);
    open();
    await pressStart();
    await screen.findByText(text);
    await screen.findByText(remedy);
  });

  test('because the last interview still runs creates nothing', async () => {
    // Asked for before anything is created, so a running interview ends the attempt without a
    // trace on the server.
    computer.answer('interview:prepare-launch', () => ({ active: true }));
    open();
    await pressStart();
    await screen.findByText(/^上一场面试还没结束，已经帮你打开悬浮窗/);
    expect(created()).toEqual([]);
  });
});

describe('what was typed', () => {
  // Each test starts from a job whose company has been overwritten by hand. This half-typed name
  // is the mark by which they recognise the form later.
  beforeEach(async () => {
    open(prefillOf('云杉'));
    await screen.findByText(/已带入/);
    type('目标公司', '写了一半');
  });

  test('is there after a new token, with the job and the bases, and is not filled in again', async () => {
    await chooseBase();
    signIn();
    await pressStart();
    await screen.findByText('面试已开始');
    const [request] = created();
    expect(request).toMatchObject({
      company: '写了一半',
      jobTargetId: SEED_JOB_TARGETS[0]?.id,
      knowledgeSelection: { baseIds: [expect.any(String)] },
    });
    // The core gets the key of the creation request, so both sides speak of the same launch, and
    // the knowledge carries its owner's id.
    expect(computer.asked('interview:start')).toMatchObject([
      {
        knowledge: { protocolVersion: 1, ownerId: USER },
        launchRequestKey: Object(request).requestKey,
      },
    ]);
  });

  test('comes back after an expired login, to the same user only', async () => {
    server.steer.next(CREATE).refuse(401);
    await pressStart();
    await press('重新登录');
    // Another user finds an empty form, yet the first one's isn't thrown away: it is there again
    // once they are back. The message about the expired login doesn't return with it.
    signIn('19900005678');
    await press('back');
    expect(field('目标公司').value).toBe('');

    await press('leave');
    signIn();
    await press('back');
    expect(field('目标公司').value).toBe('写了一半');
    expect(screen.queryByText('登录过期了')).toBeNull();
  });

  test('is gone when the user logs out, also from storage', async () => {
    // Writes the form to storage. The check before the logout proves that it is there, or its
    // absence afterwards would mean nothing.
    markRelaunch({ settingsVisited: false });
    expect(JSON.stringify(localStorage)).toContain('写了一半');
    act(() => useAuthStore.getState().logout());
    expect(JSON.stringify(localStorage)).not.toContain('写了一半');
    await press('leave');
    signIn();
    await press('back');
    expect(field('目标公司').value).toBe('');
  });

  test('waits through a look at another page, until an interview has started with it', async () => {
    await chooseBase();
    type('岗位描述', '负责渲染引擎');
    await lookElsewhere();
    expect(field('目标公司').value).toBe('写了一半');
    await pressStart();
    await screen.findByText('面试已开始');

    await lookElsewhere();
    await pressStart();
    await waitFor(() => expect(created()).toHaveLength(2));
    const about = { company: '写了一半', jdContent: '负责渲染引擎' };
    expect(created()).toMatchObject([about, about]);
    const links = created().map((body) => [
      'jobTargetId' in Object(body),
      'knowledgeSelection' in Object(body),
    ]);
    // A started interview uses up the job and the knowledge base, but the texts stay for the next
    // one.
    expect(links).toEqual([
      [true, true],
      [false, false],
    ]);
  });

  test('is there when a button of its job leads back, and another job’s brings that job', async () => {
    type('岗位描述', '负责渲染引擎');
    const shown = () => ['目标公司', '岗位描述'].map((label) => field(label).value);
    await press('leave');
    // Leads to the same job under the name the server has for it. The job is recognised by its id,
    // so the typed company and description stay.
    await press('云杉智造');
    await screen.findByText(/已带入/);
    expect(shown()).toEqual(['写了一半', '负责渲染引擎']);

    await press('leave');
    // For another job both are replaced, and the description is cleared and not carried over.
    await press('半夏');
    await waitFor(() => expect(shown()).toEqual(['半夏', '']));
  });

  test('stays when the order that has opened the page comes once more', async () => {
    // Sends the same prefill while the page is still mounted, which must not fill the form a
    // second time.
    await press('once more');
    await screen.findByText(/已带入/);
    expect(field('目标公司').value).toBe('写了一半');
  });

  test('takes a default that was changed on another page, where nothing else was chosen', async () => {
    type('岗位描述', '负责渲染引擎');
    await press('leave');
    const { interview } = usePreferencesStore.getState();
    // The form was kept with the old default. It follows the new one because nobody had chosen a
    // depth by hand. The store outlives the test, so the old value is put back at its end.
    usePreferencesStore.setState({ interview: { ...interview, defaultAnswerDepth: 'architect' } });
    onTestFinished(() => usePreferencesStore.setState({ interview }));
    await press('back');
    await pressStart();
    await screen.findByText('面试已开始');
    expect(created()).toMatchObject([{ jdContent: '负责渲染引擎', answerDepth: 'architect' }]);
  });
});

describe('a reminder that leads to the page', () => {
  test('goes on with what was prepared for its round, but not with another company', async () => {
    open(prefillOf('云杉'));
    await screen.findByText(/已带入/);
    // In the first pass the page is open for another job. In the later ones it is already open for
    // the job of the reminder, but with a company typed over it, which the reminder has to put
    // right. The last pass goes by way of another page.
    for (const place of ['here', 'here', 'elsewhere']) {
      type('目标公司', '写了一半');
      if (place === 'elsewhere') await press('leave');
      await press('reminder');
      await waitFor(() => expect(field('目标公司').value).toBe('青禾'));
      type('岗位描述', `贴好了：${place}`);
      if (place === 'elsewhere') await press('leave');
      // Pressed again with the right company in place, the reminder has to leave the new
      // description alone.
      await press('reminder');
      await waitFor(() => expect(field('岗位描述').value).toBe(`贴好了：${place}`));
    }
    await pressStart();
    await screen.findByText('面试已开始');
    expect(created()).toMatchObject([
      { company: '青禾', jdContent: '贴好了：elsewhere', jobTargetId: SEED_JOB_TARGETS[1]?.id },
    ]);
  });

  test('waits for a start that is under way there, also through a new token', async () => {
    computer.answer('interview:prepare-launch', () => new Promise(() => {}));
    open(prefillOf('云杉'));
    await screen.findByText(/已带入/);
    await pressStart();
    await press('reminder');
    computer.answer('interview:prepare-launch', () => ({ active: false }));
    signIn();
    await press('开始面试');
    await screen.findByText('面试已开始');
    // The interview that was under way keeps its own company, and only then does the form turn to
    // the one of the reminder.
    expect(created()).toMatchObject([{ company: '云杉' }]);
    await waitFor(() => expect(field('目标公司').value).toBe('青禾'));
  });

  test('doesn’t wait for a start that can’t go on after a new token', async () => {
    computer.answer('interview:prepare-launch', () => new Promise(() => {}));
    open(prefillOf('云杉'));
    await screen.findByText(/已带入/);
    await pressStart();
    await press('reminder');
    // With the server refusing its check, the start can't be resumed after the new token. Nothing
    // is left to wait for, and the reminder takes the page at once.
    server.steer.always('GET /system/health').refuse(503);
    signIn();
    await waitFor(() => expect(field('目标公司').value).toBe('青禾'));
    expect(created()).toEqual([]);
  });

  test('waits for a start that is under way there, and for its failure to be read', async () => {
    const answer = newCue();
    // The refusal waits for the cue, so the reminder arrives while the creation is still open. Its
    // company appears only when the failure has been closed, so that nobody misses why the start
    // failed.
    server.steer.next(CREATE).until(answer).refuse(500);
    open(prefillOf('云杉'));
    await screen.findByText(/已带入/);
    await pressStart();
    await waitFor(() => expect(created()).toHaveLength(1));
    await press('reminder');
    answer.give();
    await button('重新开始');
    expect(field('目标公司').value).toBe('云杉');
    fireEvent.click(screen.getByLabelText('关闭', { selector: 'button' }));
    await waitFor(() => expect(field('目标公司').value).toBe('青禾'));
  });
});

describe('a start that is cut off', () => {
  const CALLED_OFF = /^你离开了面试配置页，这次启动已取消/;

  // Each function brings a start to one stage and returns while it is still there: checks that
  // don't end, a dialog about a denied microphone, a creation without an answer.
  test.each<[string, () => Promise<unknown>]>([
    [
      'in its checks',
      async () => {
        computer.answer('interview:prepare-launch', () => new Promise(() => {}));
        await pressStart();
        await button('检测中…');
      },
    ],
    [
      'over what the checks have found',
      async () => {
        computer.microphone = 'denied';
        await pressStart();
        await screen.findByText('开始前核对一下');
      },
    ],
    [
      'while the server creates it',
      async () => {
        const cue = newCue();
        server.steer.next(CREATE).until(cue).work();
        // Releases the held request when the test ends.
        onTestFinished(() => cue.give());
        await pressStart();
        await waitFor(() => expect(created()).toHaveLength(1));
      },
    ],
  ])('by a look at another page %s says so, and stays so', async (_when, begin) => {
    open();
    await begin();
    await press('leave');
    await screen.findByText(CALLED_OFF);
    // With the checks answering again, a start that had survived the look elsewhere could go on
    // now. That the core was never asked shows that it was called off for good.
    computer.answer('interview:prepare-launch', () => ({ active: false }));
    await press('back');
    const start = await button('开始面试 ▶');
    await waitFor(() => expect(start.disabled).toBe(false));
    expect(screen.queryByText('开始前核对一下')).toBeNull();
    expect(computer.asked('interview:start')).toEqual([]);
  });

  test('by a look at another page is not, once the core has it', async () => {
    // Takes over the promise's resolve once the core is asked, so the test decides when the core
    // answers.
    const core = { answers: (_isStarted: boolean): void => {} };
    computer.answer(
      'interview:start',
      () =>
        new Promise<boolean>((resolve) => {
          core.answers = resolve;
        }),
    );
    open(prefillOf('云杉'));
    await screen.findByText(/已带入/);
    await pressStart();
    await waitFor(() => expect(computer.asked('interview:start')).toHaveLength(1));
    await press('leave');
    // The answer comes when the page is already gone. The interview counts as started all the
    // same, and so its job is no longer in the form on the way back.
    await act(async () => core.answers(true));
    expect(screen.queryByText(CALLED_OFF)).toBeNull();
    await press('back');
    await button('开始面试 ▶');
    expect(screen.queryByText(/已带入/)).toBeNull();
  });

  test('by a new token in its checks goes on by itself', async () => {
    computer.answer('interview:prepare-launch', () => new Promise(() => {}));
    open();
    await pressStart();
    computer.answer('interview:prepare-launch', () => ({ active: false }));
    signIn();
    await press('开始面试');
    await screen.findByText('面试已开始');
    expect(created()).toHaveLength(1);
  });

  test('by a new token while it creates says that it failed', async () => {
    const answer = { ends: (): void => {} };
    computer.answer(
      'interview:settle-ends',
      () =>
        new Promise((_, reject) => {
          answer.ends = reject;
        }),
    );
    open();
    await pressStart();
    await waitFor(() => expect(computer.asked('interview:settle-ends')).toHaveLength(1));
    // The token changes when the checks are over and the creation has begun. Unlike a start cut
    // off in its checks, this one isn't resumed, and the rejected call ends it as a failure.
    signIn();
    answer.ends();
    await screen.findByText('我们这边没开起来');
    expect(computer.asked('interview:start')).toEqual([]);
  });

  test('by the restart that macOS wants goes on with all that the form held, for the same user', async () => {
    computer = new Computer('darwin');
    computer.screen = 'denied';
    open(prefillOf('云杉'));
    await screen.findByText(/已带入/);
    type('岗位描述', '负责渲染引擎');
    await chooseBase();
    await pressStart();
    await screen.findByText('开始前核对一下');

    // The permission is granted between the two runs, as it would be in the system settings.
    computer.screen = 'granted';
    endProcess();
    // Somebody else comes first, to show that neither the kept form nor the start goes to them,
    // and that both remain for their owner.
    signIn('19900005678');
    open();
    await button('开始面试 ▶');
    expect(field('岗位描述').value).toBe('');

    endProcess();
    signIn();
    // Opened without a prefill, so the job, the description and the base can come only from
    // storage. The checks begin without a press.
    open();
    await button('检测中…');
    // The check listens for a while, once its devices are open.
    await waitFor(async () => {
      // Each attempt of waitFor moves the clock on by a second.
      await pass(1000);
      screen.getByText('开始面试');
    });
    await press('开始面试');
    await screen.findByText('面试已开始');
    expect(created()).toMatchObject([
      {
        jdContent: '负责渲染引擎',
        jobTargetId: SEED_JOB_TARGETS[0]?.id,
        knowledgeSelection: { baseIds: [expect.any(String)] },
      },
    ]);
  });

  test.each([
    ['before its checks', '服务暂不可用'],
    ['in its checks', '开始前核对一下'],
  ])('by a restart is not called off by a look at another page %s', async (_when, seen) => {
    // With the server refusing its check, the resumed start doesn't get as far as its checks.
    // Otherwise it reaches their dialog, and the text waited for tells the two apart.
    if (seen === '服务暂不可用') server.steer.always('GET /system/health').refuse(502);
    markRelaunchResume(localStorage, pageClock.now());
    open();
    await screen.findByText(seen);
    await press('leave');
    await button('back');
    expect(screen.queryByText(CALLED_OFF)).toBeNull();
  });

  test('by a restart shows its checks again; leaving them starts the meters anew', async () => {
    markRelaunchResume(localStorage, pageClock.now());
    open();
    await screen.findByText('开始前核对一下');
    // Counted before closing, as the checks have opened previews of their own. One more afterwards
    // means that the page's meters listen again.
    const previews = computer.asked('audio:start-preview').length;
    fireEvent.click(screen.getByLabelText('关闭', { selector: '.ant-modal-close' }));
    await waitFor(() => expect(computer.asked('audio:start-preview')).toHaveLength(previews + 1));
    expect(created()).toEqual([]);
  });
});
