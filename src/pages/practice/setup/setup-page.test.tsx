/*
 * Plays the practice setup page against a steered server and a played core. The tests look at
 * three things: what is sent when a practice starts, what survives of a half-filled form, and how
 * the page copes with answers that are late, refused or out of date. A test usually sets the
 * server's answers first, opens the page through one helper, acts as the user, and then reads the
 * recorded requests or the text on screen. Going away is played either by a link or by a cleanup
 * followed by a second opening.
 */
import { act, cleanup, fireEvent, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Link } from 'react-router-dom';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import type { AudioState } from '#shared/audio/capture';
import type { PracticeSessionRequest } from '#shared/practice/records';
import { initialSetupForm } from '#shared/practice/setup-form';
import { savePracticeConfig, savePracticeConsent } from '#shared/practice/stored';
import { isParsedResume } from '#shared/resumes/resume';
import { SEED_JOB_TARGETS } from '../../../../stand-ins/server/areas/jobs-seed';
import { SEED_RESUMES } from '../../../../stand-ins/server/areas/resumes-seed';
import { SEED_ACCOUNT } from '../../../../stand-ins/server/seed';
import { newCue } from '../../../../stand-ins/server/steering';
import { api } from '../../frame/api/api';
import { startServerData } from '../../frame/query/server-data';
import { useAuthStore } from '../../frame/session/auth-store';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { serverIsBack, signInOn } from '../../frame/testing/on-the-server';
import { pressText, pressWhenReady } from '../../frame/testing/press';
import { playServer } from '../../frame/testing/server';
import { openPractice } from '../testing/open-practice';
import { bodiesSent, prepareRenewal } from '../testing/person';
import { PracticeCore } from '../testing/played-core';
import { createSession } from '../testing/sessions';
import { PracticeSetupRoute } from './setup-page';

const CREATE = 'POST /practice/sessions';
const CAPABILITIES = 'GET /practice/capabilities';

const userId = SEED_ACCOUNT.profile.id;

/**
 * One server serves the whole file, while each test gets a new core and a fresh sign-in.
 */
const server = await playServer();
let core: PracticeCore;
beforeEach(() => {
  core = new PracticeCore();
  signInOn(server);
});

const JOB = {
  jobTargetId: SEED_JOB_TARGETS[0]?.id,
  position: '前端工程师',
  resumeId: SEED_RESUMES[0]?.id,
};

/** Beside the page lie the sidebar's entry, and reminders that lead to it for a job at either company. */
const PAGE = (
  <>
    <PracticeSetupRoute />
    <Link to="/practice">sidebar</Link>
    {['青禾', '远山'].map((company) => (
      <Link
        key={company}
        to="/practice"
        state={{ jobPrefill: { ...JOB, company }, fromReminder: true }}
      >
        {company}
      </Link>
    ))}
  </>
);

/**
 * The entries of more replace the defaults whole: a prefill of only questionCount brings neither a
 * résumé nor a position. The row for reading aloud is the sign that the page has been drawn.
 */
async function open(more: object = {}, address = '/practice'): Promise<void> {
  const resumeId = (await api.getResumes()).find(isParsedResume)?.id;
  const prefill = { resumeId, position: '前端工程师' };
  openPractice('/practice', PAGE, address, { prefill, ...more });
  await screen.findByText('朗读题目');
}

/**
 * The bodies come in the order they were sent, so tests can check the number of starts as well as
 * their content.
 */
const created = () => bodiesSent<PracticeSessionRequest>(server, CREATE);
/**
 * Looked up anew on each call, because an input found before a remount no longer belongs to the
 * page.
 */
const company = () => screen.findByPlaceholderText<HTMLInputElement>('例如：星河科技');
const typeCompany = async (value: string) =>
  fireEvent.change(await company(), { target: { value } });
const inSession = () => screen.findByText(/^at \/practice\/session\//);

test('nothing starts without consent, and a key is repeated only for the same request', async () => {
  // The two refusals are used up in order: the first start meets the 502, the second the 429, and
  // the third is let through.
  server.steer.next(CREATE).refuse(502);
  server.steer.next(CREATE).refuse(429, { errorCode: 'PRACTICE_DAILY_LIMIT' });
  await open();
  await pressWhenReady('开始练习');
  await pressWhenReady('取消');
  await pressWhenReady('开始练习');
  await pressWhenReady('知道了，开始');
  await screen.findByText('服务繁忙，请稍后重试');
  await pressWhenReady('开始练习');
  await screen.findByText('今天的模拟练习次数已用完，明天再来');
  await typeCompany('青禾数据');
  const start = await screen.findByText('开始练习');
  // Two clicks with no wait between them. The list of keys below has three entries and not four,
  // so the second click sent nothing.
  fireEvent.click(start);
  fireEvent.click(start);
  await inSession();

  const keys = created().map(({ requestKey }) => requestKey);
  // Each key is replaced by the place where it first occurs. Keys a, a, b give 0, 0, 2: the retry
  // repeats its key, and the changed company brings a new one.
  expect(keys.map((key) => keys.indexOf(key))).toEqual([0, 0, 2]);
  expect(created()[2]).toMatchObject({ company: '青禾数据', questionCount: 5, voice: true });
});

test('résumés that didn’t load aren’t called none, and come once the server answers', async () => {
  onTestFinished(startServerData());
  server.steer.always('GET /resumes').refuse(429);
  openPractice('/practice', PAGE, '/practice', { prefill: { position: '前端工程师' } });
  await screen.findByText('简历列表没加载成功');
  // A failed list must not be taken for an empty one, which would send the user off to upload a
  // résumé they may already have.
  expect(screen.queryByText('还没有可用的简历，先上传一份')).toBeNull();
  server.steer.always('GET /resumes').work();
  serverIsBack();
  await screen.findByText('选一份简历');

  // Those that an earlier page has read can still be chosen from.
  await pressText('leave');
  server.steer.always('GET /resumes').refuse(429);
  await pressText('back');
  // This blocker asks for a choice from the list, so the résumés read before are still on offer
  // although the server now refuses them.
  await screen.findByText('还没选简历：在上方「选择简历」里选一份');
});

test('a half-filled form outlives a new token and an expired login, and so does a start', async () => {
  savePracticeConsent(localStorage, userId);
  await open();
  await typeCompany('青禾');
  // The renewal is prepared first and takes effect when the returned function is called, here at
  // once.
  (await prepareRenewal())();
  expect((await company()).value).toBe('青禾');

  // Stands for an expired login: the store is emptied and the page taken down. The company can
  // then only come back from something kept outside the component.
  act(() => useAuthStore.setState({ token: null, user: null, isLoggedIn: false }));
  cleanup();
  signInOn(server);
  await open();
  expect((await company()).value).toBe('青禾');

  const renewToken = await prepareRenewal();
  const cue = newCue();
  // The server holds this request back until the cue is given, which leaves time to renew the
  // token in the middle of a start.
  server.steer.next(CREATE).until(cue).work();
  await pressWhenReady('开始练习');
  // Without this wait the token might be renewed before the start was sent, and the test would
  // show nothing about a start under way.
  await waitFor(() => expect(created()).toHaveLength(1));
  renewToken();
  cue.give();
  await inSession();
});

test('what was typed waits through a look at another page, until a practice has begun with it', async () => {
  savePracticeConsent(localStorage, userId);
  await open({ jobPrefill: { ...JOB, company: '远山' }, autoStart: false });
  // The job's company arrives after the page is drawn. Typing before that could be overwritten by
  // it.
  await waitFor(async () => expect((await company()).value).toBe('远山'));
  await typeCompany('青禾');
  await pressText('leave');
  await pressText('back');
  expect((await company()).value).toBe('青禾');
  await pressWhenReady('开始练习');
  await inSession();

  await pressText('back');
  await pressWhenReady('开始练习');
  // The first practice still runs on the server, so the second start is refused. Its body is
  // recorded all the same.
  await screen.findByText(/结束它才能开始新的练习/);
  // Once a practice has begun, the company is kept for the next form but the link to the job is
  // not.
  expect(created().map((body) => [body.company, body.jobTargetId])).toEqual([
    ['青禾', JOB.jobTargetId],
    ['青禾', undefined],
  ]);
});

test('a job’s button leads back to what was typed for it, and a deleted job keeps nobody from starting', async () => {
  savePracticeConsent(localStorage, userId);
  // An id the server doesn't know, as for a job that has been deleted.
  const jobPrefill = { ...JOB, jobTargetId: 'gone', company: '远山' };
  await open({ jobPrefill });
  await waitFor(async () => expect((await company()).value).toBe('远山'));
  await typeCompany('青禾');
  cleanup();
  // The same job again with a new position. The position follows the job, while the company typed
  // for it stays.
  await open({ jobPrefill: { ...jobPrefill, position: '改过的岗位' } });
  await screen.findByDisplayValue('改过的岗位');
  await pressWhenReady('开始练习');
  await inSession();
  // A single press leads to two requests: the first names the missing job, the second leaves it
  // out and succeeds.
  expect(created().map((body) => [body.company, body.jobTargetId])).toEqual([
    ['青禾', 'gone'],
    ['青禾', undefined],
  ]);
});

test('the last description makes room at another company, in a field that stays open while it is typed in', async () => {
  const jd = '负责订单系统的稳定性，和它的下一次重构。';
  const about = { resumeId: '', position: '前端工程师', company: '远山', jd };
  // Stored as the settings of an earlier practice, so the description on the page belongs to that
  // company.
  savePracticeConfig(localStorage, userId, { ...initialSetupForm(null, null).brought, ...about });
  openPractice('/practice', PAGE, '/practice');
  await pressWhenReady('修改');
  const area = () => screen.findByPlaceholderText<HTMLInputElement>(/^粘贴/);
  expect((await area()).value).toBe(jd);
  // Another company makes the old description wrong, so it is cleared. The empty field then stands
  // open without a press on the edit button.
  await typeCompany('青禾');
  expect((await area()).value).toBe('');
  await userEvent.click(await company());
  // Typed key by key, for a field that folded after the first character would lose the rest.
  await userEvent.type(await area(), '渲染引擎');
  expect((await area()).value).toBe('渲染引擎');
  // Moving the focus to another input is what folds the description. The line that is left counts
  // its four characters.
  await userEvent.click(await company());
  await screen.findByText('已粘贴 4 字：渲染引擎');
});

test('a résumé that has been deleted since is said to be gone, and is chosen no longer', async () => {
  savePracticeConsent(localStorage, userId);
  await open();
  const [gone, other] = (await api.getResumes()).filter(isParsedResume);
  await screen.findByText(new RegExp(`^${gone?.fileName}`));
  // Deleted behind the page's back: the list on screen still holds it when the start is pressed.
  await api.deleteResume(gone?.id ?? '');
  await pressWhenReady('开始练习');
  await screen.findByText('选的简历已经删除了，在上方换一份就能开始。');
  // The name of the other résumé now leads the select, in the place of the deleted one.
  await screen.findByText(new RegExp(`^${other?.fileName}`));
});

test.each([
  ['a proposal of home leaves', '/practice?from=home', '产品经理'],
  ['what another page asks for replaces', '/practice', '前端工程师'],
])('%s what was typed before', async (_what, address, expected) => {
  const position = () => screen.findByPlaceholderText<HTMLInputElement>('例如：后端工程师');
  await open();
  fireEvent.change(await position(), { target: { value: '产品经理' } });
  await typeCompany('青禾');
  cleanup();
  // This opening again proposes 前端工程师 as the position. From home it gives way to the typed one,
  // otherwise it wins. No company is proposed, so the typed one stays in both cases.
  await open({}, address);
  expect((await position()).value).toBe(expected);
  expect((await company()).value).toBe('青禾');
});

test('the number of questions that home promises also holds for a begun form, unless one was set there', async () => {
  // Proposes three questions and nothing else, so what the form already holds has to supply the
  // rest.
  const fromHome = () => open({ prefill: { questionCount: 3 } }, '/practice?from=home');
  const count = () => screen.findByRole('button', { name: /^\d 题/, pressed: true });
  await open();
  await typeCompany('半夏');
  cleanup();
  await fromHome();
  expect((await count()).textContent).toBe('3 题 · 约 10 分钟');
  // A number chosen by hand outranks the proposal, so the next visit from home still shows eight.
  fireEvent.click(await screen.findByText('8 题 · 约 25 分钟'));
  cleanup();
  await fromHome();
  expect((await count()).textContent).toBe('8 题 · 约 25 分钟');
  expect((await company()).value).toBe('半夏');
});

test.each([
  ['comes as soon as all is known', () => {}, 1],
  ['does not interrupt who has begun to type', () => typeCompany('云杉'), 0],
  ['does not follow one by hand', () => pressWhenReady('开始练习'), 1],
])('a start that another page asks for %s', async (_what, meanwhile, starts) => {
  savePracticeConsent(localStorage, userId);
  onTestFinished(startServerData());
  // The automatic start waits for the capabilities. Refusing them gives the user time to do
  // something first.
  server.steer.always(CAPABILITIES).refuse(503);
  // A refused start keeps the setup page on screen, so the text waited for below can appear.
  server.steer.always(CREATE).refuse(502);
  await open({ autoStart: true });
  await meanwhile();
  // Four questions is a choice made up for this test. Its button shows that the new capabilities
  // have reached the page.
  server.steer.always(CAPABILITIES).answer({ enabled: true, limits: { questionCounts: [4] } });
  serverIsBack();
  await screen.findByText(/^4 题/);
  // Each start begins with a look at the microphone.
  expect(core.asked('privacy:status')).toHaveLength(starts);
});

test('who goes back from a practice that began by itself doesn’t get another one', async () => {
  savePracticeConsent(localStorage, userId);
  await open({ autoStart: true });
  await inSession();
  // The new file name makes the arrival of the fresh list visible. Without such a mark the check
  // could run too early and pass for no reason.
  const renamed = (await api.getResumes()).map((resume) => ({ ...resume, fileName: '改名.pdf' }));
  server.steer.always('GET /resumes').answer(renamed);
  await pressText('back in history');
  // The list of now is the last that a start waits for.
  await screen.findByText(/^改名/);
  expect(core.asked('privacy:status')).toHaveLength(1);
});

test('a reminder brings its job into the open page, though not in the middle of a start; the sidebar never does', async () => {
  savePracticeConsent(localStorage, userId);
  await open();
  await typeCompany('写了一半');
  // The sidebar's link carries no state, so it must leave the open form alone. The reminders carry
  // a job and do replace it.
  await pressText('sidebar');
  expect((await company()).value).toBe('写了一半');
  await pressText('青禾');
  await waitFor(async () => expect((await company()).value).toBe('青禾'));

  const cue = newCue();
  server.steer.next(CREATE).until(cue).refuse(502);
  await pressWhenReady('开始练习');
  await waitFor(() => expect(created()).toMatchObject([{ company: '青禾' }]));
  await pressText('远山');
  // The running start was sent for 青禾, so the form keeps that company until the start is over. The
  // refusal then lets the waiting job in.
  expect((await company()).value).toBe('青禾');
  cue.give();
  await waitFor(async () => expect((await company()).value).toBe('远山'));
  await typeCompany('远山科技');
  // The same reminder a second time brings no new job, so the company corrected by hand remains.
  await pressText('远山');
  expect((await company()).value).toBe('远山科技');
});

test('a practice that still runs can be ended by the core, and by the server where there is none', async () => {
  savePracticeConsent(localStorage, userId);
  // The core's two answers in order: first that it hasn't ended the practice, then an error as if
  // there were no core.
  const replies = [{ durable: true, ended: false, saved: false }, new Error('no core')];
  core.answer('practice:end', async () => {
    const reply = replies.shift();
    if (!reply || reply instanceof Error) throw reply;
    return reply;
  });
  // Made before the page opens, so that the automatic start runs into it.
  const sessionId = await createSession({ company: '远山数据' });
  await open({ autoStart: true });
  await screen.findByText(/^远山数据 · 前端工程师，第 1 \/ 3 题。结束它才能开始新的练习/);
  // An answer that waits for the server would be lost by an end that doesn't.
  await pressWhenReady('结束练习');
  await screen.findByText('正在结束那场练习，请稍后再试');
  // While the core answers but hasn't ended it, the page must not go past it to the server. The
  // practice is therefore still in progress.
  expect(await api.getPracticeSession(sessionId)).toMatchObject({ status: 'IN_PROGRESS' });
  expect(core.asked('practice:end')).toMatchObject([{ sessionId, ownerId: userId }]);

  await pressWhenReady('开始练习');
  await pressWhenReady('结束练习');
  // The second answer is the error, and this time the practice is ended through the server.
  await screen.findByText(/可以开始新的练习了$/);
  await pressWhenReady('开始练习');
  await inSession();
});

test('knowledge that has changed since it was chosen stops the start', async () => {
  savePracticeConsent(localStorage, userId);
  await open();
  fireEvent.click(await screen.findByLabelText('用我的知识库辅助追问'));
  fireEvent.click(await screen.findByLabelText(/^项目复盘笔记/));
  // Refused once, so the first start stops at the preview and only the second sends a request. The
  // single body below confirms it.
  server.steer.next('GET /knowledge/selection-preview').refuse(409);
  await pressWhenReady('开始练习');
  await screen.findByText(/^资料状态已变化/);
  await pressWhenReady('开始练习');
  await inSession();
  expect(created()).toMatchObject([{ knowledgeSelection: { baseIds: [expect.any(String)] } }]);
});

test('the next practice draws on the same knowledge', async () => {
  savePracticeConsent(localStorage, userId);
  await open();
  fireEvent.click(await screen.findByLabelText('用我的知识库辅助追问'));
  fireEvent.click(await screen.findByLabelText(/^项目复盘笔记/));
  await pressWhenReady('开始练习');
  await inSession();
  // A practice still running would block the next start, so the server ends the first one here.
  server.areas.liveInterviews.endAll();
  cleanup();

  await open();
  await pressWhenReady('开始练习');
  await inSession();
  const [first, second] = created().map(({ knowledgeSelection }) => knowledgeSelection);
  expect(first).toMatchObject({ baseIds: [expect.any(String)] });
  expect(second).toEqual(first);
});

test('what practice offers may come late, and a start before that asks for what was chosen', async () => {
  savePracticeConsent(localStorage, userId);
  onTestFinished(startServerData());
  const offers = ['GET /practice/capabilities', 'GET /knowledge/capabilities'] as const;
  for (const offer of offers) server.steer.always(offer).refuse(503);
  await open();
  // The knowledge switch stays hidden until its capability is known, while reading aloud is shown
  // already.
  expect(screen.queryByText('用我的知识库辅助追问')).toBeNull();
  server.steer.next(CREATE).refuse(502);
  await pressWhenReady('开始练习');
  // The voice is asked for although the server hasn't yet said whether it offers one.
  await waitFor(() => expect(created()).toMatchObject([{ voice: true }]));

  for (const offer of offers) server.steer.always(offer).work();
  await screen.findByText('服务繁忙，请稍后重试');
  serverIsBack();
  await screen.findByText('用我的知识库辅助追问');
  screen.getByText('朗读题目');
});

test.each([
  ['begins', true],
  ['fails', false],
])('a microphone test that %s after it was left stops nothing more', async (_what, ok) => {
  // Replaced once the core is asked for a preview. Until it is called the start hangs, so the test
  // can leave the page first.
  let answer = (): void => {};
  core.answer(
    'audio:start-preview',
    () =>
      new Promise((resolve) => {
        answer = () => resolve({ ok });
      }),
  );
  await open();
  await pressWhenReady('试音');
  // An rms of 0.1 is half of the full level of 0.2, hence the 50 below.
  act(() => core.tell('audio:input-level', { rms: 0.1, ts: 0 }));
  expect(screen.getByLabelText('麦克风音量').getAttribute('aria-valuenow')).toBe('50');
  await pressText('leave');
  answer();
  // All that follows from the answer happens before the next task.
  await new Promise((resolve) => setTimeout(resolve));
  // The one stop comes from leaving the page. The late answer must not add another, whether the
  // preview began or failed.
  expect(core.asked('audio:stop-preview')).toHaveLength(1);
});

test('a microphone test that can’t begin says so, and can be tried again', async () => {
  core.answer('audio:start-preview', () => ({ ok: false }));
  await open();
  await pressWhenReady('试音');
  await screen.findByText(/^音频预览未能启动/);
  // The button is back to its first label, so the failed test is over and another can be started.
  await screen.findByText('试音');
});

test.each([
  ['goes on with the default', null, '停止'],
  ['ends where that is not heard either', 'failed', '试音'],
] as const)('the test of a microphone that is off %s', async (_what, micIssue, label) => {
  const error = {
    kind: 'input',
    code: 'INPUT_CAPTURE_FAILED',
    message: '这个麦克风打不开',
  } as const;
  // The preview does begin but reports trouble with the chosen microphone. The state answered next
  // decides whether the test goes on.
  core.answer('audio:start-preview', () => ({ ok: true, error }));
  core.answer('audio:state', () => ({ running: true, micIssue }) as AudioState);
  await open();
  act(() => {
    const audio = { inputDeviceUid: 'headset', outputDeviceUid: 'tv' };
    void usePreferencesStore.getState().update({ audio });
  });
  await pressWhenReady('试音');
  await screen.findByText('这个麦克风打不开');
  // 停止 on the button means the test still runs, 试音 that it has ended. The message is shown in both
  // cases.
  await screen.findByText(label);
  // The chosen microphone is passed on and the chosen output is not, since the test only listens.
  expect(core.asked('audio:start-preview')).toEqual([
    { inputUid: 'headset', outputUid: '', micOnly: true },
  ]);
});
