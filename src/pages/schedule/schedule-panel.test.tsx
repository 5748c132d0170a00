import { act, cleanup, fireEvent, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Outlet } from 'react-router-dom';
import { describe, expect, test } from 'vitest';
import { create } from 'zustand';
import { post } from '#shared/api/call';
import type { SchedulePanelIntent } from '#shared/schedule/intent';
import { fakeRound, october } from '#shared/schedule/testing/fake-round';
import { HOUR_MS } from '#shared/time/local-time';
import { SEED_JOB_TARGETS } from '../../../stand-ins/server/areas/jobs-seed';
import { raw } from '../../../stand-ins/server/replies';
import { newCue } from '../../../stand-ins/server/steering';
import { api } from '../frame/api/api';
import { queryClient } from '../frame/query/query-client';
import { useAuthStore } from '../frame/session/auth-store';
import { SIGNED_OUT } from '../frame/session/session-record';
import { usePreferencesStore } from '../frame/stores/preferences-store';
import { FakeCore } from '../frame/testing/fake-core';
import { holdReply, serverIsBack, signInOn } from '../frame/testing/on-the-server';
import { openPage, openRoutedPage } from '../frame/testing/open-page';
import { stopTime } from '../frame/testing/stop-time';
import { JobRoundsList } from './job-rounds-list';
import { ScheduleReminderHost } from './reminders/reminder-host';
import { notifyScheduleChanged } from './schedule-events';
import { SchedulePanel } from './schedule-panel';
import { playScheduleServer, press, roundId } from './testing/schedule-pages';

const TOMORROW = roundId('二面 · 技术面');
const OVERDUE = roundId('HR 初面');
const JOB = SEED_JOB_TARGETS[0]?.id ?? '';
const CAPS = { visible: true, aiParseAvailable: true, parseRemainingToday: 20 };

/**
 * Awaited at the top of the module, so the server is there before a test is even registered.
 */
const server = await playScheduleServer();

/**
 * Stands in for the owner of the intent. A test sets it from outside, Host passes it to the panel,
 * and the panel's onIntentDone clears it, so that asking for the same thing again is a change once
 * more.
 */
const useIntent = create<{ intent?: SchedulePanelIntent | undefined }>(() => ({}));
/**
 * Called without an argument it clears the intent. The key has to be passed as undefined for that,
 * since setState merges and would keep a key that is left out.
 */
const ask = (intent?: SchedulePanelIntent) => act(() => useIntent.setState({ intent }));

function Host() {
  return (
    <SchedulePanel
      caps={CAPS}
      switcher={null}
      intent={useIntent().intent}
      onIntentDone={() => useIntent.setState({ intent: undefined })}
      onOpenJob={() => {}}
      onCapsRefresh={() => {}}
    />
  );
}

/**
 * Sets the intent before the page is rendered, also when there is none, so that one from an
 * earlier test can't open anything here. The empty route for other paths takes the panel off the
 * screen when something navigates away, while the returned router still tells where it went.
 */
function openPanel(intent?: SchedulePanelIntent) {
  ask(intent);
  const routes = [
    { path: '/', element: <Host /> },
    { path: '*', element: null },
  ];
  return openRoutedPage(routes, '/');
}

/**
 * Replaces the whole value in one change event, after waiting for the field to appear. Typing key
 * by key, as userEvent does, would add to what is there instead, and tests that correct a field
 * rely on the replacement.
 */
async function type(label: string, value: string): Promise<void> {
  fireEvent.change(await screen.findByLabelText(label), { target: { value } });
}

/**
 * Reads at once and throws when the field isn't there, so it has to follow a wait or stand inside
 * waitFor.
 */
const typedIn = (label: string) => screen.getByLabelText<HTMLInputElement>(label).value;
/**
 * Undefined when no drawer is open, which one test uses to check that it has closed.
 */
const drawerTitle = () => document.querySelector('.qv-drawer h2')?.textContent;

describe('the panel', () => {
  test('rounds that didn’t load aren’t called none', async () => {
    signInOn(server, '19900005678');
    // Refuses one request, so that the retry below is answered by the server as usual. The account
    // signed in above has no rounds, which makes the failed state and the empty one tell apart.
    server.steer.next('GET /job-schedules').refuse(404);
    openPanel();
    await screen.findByText('面试日程没加载成功');
    expect(screen.queryByText('还没有面试日程')).toBeNull();
    await press('重试');
    await screen.findByText('还没有面试日程');
  });

  test('shows once the jobs are there too, which invitations are matched with', async () => {
    // The holds are placed before the panel opens, since its requests start as it mounts. Rounds
    // and pending results are let through first. The heading must still be missing then, and come
    // once the jobs arrive as the last of the three.
    const [jobs, rounds] = [holdReply('listJobTargets'), holdReply('listJobSchedules')];
    const pending = holdReply('listPendingJobScheduleResults');
    openPanel();
    await rounds.deliver();
    await pending.deliver();
    expect(screen.queryByText(/^即将到来/)).toBeNull();
    await jobs.deliver();
    await screen.findByText(/^即将到来/);
  });

  test.each([
    ['接下来 7 天没有安排', []],
    ['接下来 7 天没有别的安排', [fakeRound('23 10:00')]],
  ])('%s, where that is so', async (text, ahead) => {
    // The round on the 20th is past, as the tests play on 21 October, so in the first case nothing
    // lies ahead. In the second the round on the 23rd is the next one and is shown itself, hence
    // the text that speaks of no other.
    const schedules = [fakeRound('20 10:00'), ...ahead];
    server.steer.always('GET /job-schedules').answer({ schedules, conflicts: [] });
    openPanel();
    await screen.findByText(text);
  });

  test('the next round leads into its meeting, and into an interview that knows the round', async () => {
    // The fake core has to exist and know its answer before the button is pressed. It keeps what
    // it was asked as pairs of name and payload, which the check below looks through.
    const core = new FakeCore();
    core.answer('app:open-link', () => ({ ok: true as const }));
    const router = openPanel();
    await press('进入会议');
    await waitFor(() =>
      expect(core.heard).toContainEqual([
        'app:open-link',
        'https://meeting.example/dm/q7XrLm20aKd9',
      ]),
    );
    await press('开始面试');
    await waitFor(() => expect(router.state.location.pathname).toBe('/interview-config'));
    // The round's id travels in the location state, so the interview page gets it without a trace
    // in the path. Further fields in that state are tolerated by this comparison.
    expect(router.state.location.state).toMatchObject({
      jobPrefill: { company: '云杉智造', jobScheduleId: TOMORROW, round: '二面 · 技术面' },
    });
  });

  test.each([
    ['先练一场 开始面试', [0, 1]],
    ['先练一场 开始面试', [1, 0]],
    ['开始面试 开始面试', [0]],
  ])('of %s only the last opens, where they load in the order %j', async (presses, order) => {
    const router = openPanel();
    // Subscribed after the panel has opened, so the starting path isn't in it. A second page that
    // opened on the way would stay in the set even if the last one covered it, which a look at the
    // final path alone would miss.
    const opened = new Set<string>();
    router.subscribe(({ location }) => opened.add(location.pathname));
    const replies = [holdReply('getJobTarget'), holdReply('getJobTarget')];
    for (const [at, label] of presses.split(' ').entries()) {
      await press(label);
      // Waits until the server has answered, though the page doesn't have the reply yet. Only then
      // comes the next press, so that both loads are under way and the order of delivery is up to
      // the test.
      await replies[at]?.answered;
    }
    // With the order 1, 0 the reply to the earlier press arrives last. It must not open its page
    // over the one that the later press has already led to.
    for (const at of order) await replies[at]?.deliver();
    expect([...opened]).toEqual(['/interview-config']);
  });

  test('what loads late opens over no other page, unless a reminder has asked for it', async () => {
    const core = new FakeCore();
    const panel = { path: '/', element: <Host /> };
    const pages = [panel, { path: '*', element: null }];
    // The reminder host stands in a route around the pages, so it stays mounted while the path
    // changes. The panel inside the outlet is unmounted on the way to the settings, and that is
    // the difference the test is about.
    const around = (
      <>
        <ScheduleReminderHost />
        <Outlet />
      </>
    );
    const router = openRoutedPage([{ element: around, children: pages }], '/');
    const remind = () =>
      act(() => core.tell('reminder:open-entry', { scheduleId: TOMORROW, action: 'start' }));
    const ends: string[] = [];
    // The press has to come first: the reminder ends on the interview page, where the panel and
    // its button are gone.
    for (const ask of [() => press('开始面试'), remind]) {
      const reply = holdReply('getJobTarget');
      await ask();
      await reply.answered;
      // Goes away and comes back before the reply is delivered. The path is then the same as at
      // the press, so a comparison of paths couldn't tell that the user had left in between.
      for (const path of ['/settings', '/']) await act(() => router.navigate(path));
      await reply.deliver();
      ends.push(router.state.location.pathname);
    }
    expect(ends).toEqual(['/', '/interview-config']);
  });

  test('it opens in the view chosen last, where a job gets its next round', async () => {
    // Has to be stored before the panel opens, which takes its first view from there.
    localStorage.setItem('qv:schedule-view', 'company');
    openPanel();
    await screen.findByText(/^4 家公司/);
    // The fallback to the body satisfies the type. If there were no such button, the click would
    // do nothing and the wait for the form's round would fail.
    await userEvent.click(screen.getAllByText('+ 加一轮')[0] ?? document.body);
    await screen.findByText('四面');
    await screen.findByText('云杉智造 · 高级前端工程师');
  });

  test('a day of the month shows three rounds, and warns only of overlaps that lie ahead', async () => {
    const times = ['20 09:00', '20 09:30', '22 09:00', '22 09:30', '22 14:00', '22 16:00'];
    // The pairs name the rounds by the text they are made from below. One pair lies on the past
    // 20th and one on the coming 22nd, so that the same overlap can be seen on both sides of now.
    const conflicts = ['20', '22'].map((day) => ({ aId: `${day} 09:00`, bId: `${day} 09:30` }));
    const schedules = times.map((at) => fakeRound(at));
    server.steer.always('GET /job-schedules').answer({ schedules, conflicts });
    localStorage.setItem('qv:schedule-view', 'month');
    openPanel();
    await screen.findByText('还有 1 场');
    const chips = [...document.querySelectorAll<HTMLElement>('.qv-month-chip')];
    // Reduces a chip to its look and the first character of its text. The 20th gives two question
    // marks and no warning although its rounds overlap. The 22nd has four rounds: two with a
    // warning, then the one at 14:00, whose first character is the 1 of its time, and the one at
    // 16:00, which is counted in the line awaited above.
    expect(chips.map(({ dataset, textContent }) => `${dataset.look} ${textContent[0]}`)).toEqual([
      'awaiting ?',
      'awaiting ?',
      'next ⚠',
      'conflict ⚠',
      'booked 1',
    ]);

    await userEvent.click(screen.getByLabelText('下个月'));
    await screen.findByText(/^本月 0 场/);
  });

  test('months and companies have their rounds, however long ago, and an unread month isn’t called empty', async () => {
    // Books through the API and past the panel, before it opens, so the panel has to find these
    // rounds by reading.
    const hold = (startAt: string) =>
      api.send(post('/job-schedules', { jobTargetId: JOB, startAt }));
    await hold('2026-03-10T06:00:00.000Z');
    await hold('2025-08-12T06:00:00.000Z');
    localStorage.setItem('qv:schedule-view', 'company');
    openPanel();
    // The round of March 2026 is among the ten. The one of August 2025 lies before the date named
    // at the end, and the text says that such rounds are left out.
    await screen.findByText(/10 场面试.*不含 2026-01-16 以前的面试$/);

    await press('月');
    const turnBack = async (months: number): Promise<void> => {
      for (let at = 0; at < months; at++) await userEvent.click(screen.getByLabelText('上个月'));
    };
    // Seven months back from October 2026 is March, which has one of the rounds booked above. Six
    // more lead to September 2025, which is read and really is empty.
    await turnBack(7);
    await screen.findByText(/^本月 1 场/);
    await turnBack(6);
    await screen.findByText(/^本月 0 场/);
    // Refused just before the step into August 2025, so this month alone is unread. Its title must
    // show, but no count, as a zero would be wrong: the retry below finds one round there.
    server.steer.always('GET /job-schedules').refuse(404);
    await turnBack(1);
    await screen.findByText('2025 年 8 月');
    await screen.findByText('面试日程没加载成功');
    expect(screen.queryByText(/^本月/)).toBeNull();
    server.steer.always('GET /job-schedules').work();
    await press('重试');
    await screen.findByText(/^本月 1 场/);
    expect(document.querySelectorAll('.qv-month-chip')).toHaveLength(1);
  });

  test.each([
    ['日', '10 月 21 日 周三', '10 月 22 日 周四', 12],
    ['周', '10 月 19 日 – 25 日', '10 月 26 日 – 11 月 1 日', 5 * 24],
    ['月', '2026 年 10 月', '2026 年 11 月', 11 * 24],
  ])(
    'a calendar that is left open moves on with the %s, unless it was turned elsewhere',
    async (view, before, after, hours) => {
      // The clock has to stop before the panel opens, so that the panel's timers are set on the
      // clock that the test moves.
      const pass = stopTime();
      const title = () => document.querySelector('.qv-calendar-bar h2')?.textContent;
      openPanel();
      await screen.findByText(/^即将到来/);
      await press(view);
      const turn = (label: RegExp) => userEvent.click(screen.getByLabelText(label));
      // One step back and one forward end on the present day, week or month. That counts as not
      // turned elsewhere, so the calendar must still move on with time.
      await turn(/^(前一天|上一周|上个月)$/);
      await turn(/^(后一天|下一周|下个月)$/);
      expect(title()).toBe(before);
      // From 21 October, 12 hours reach the 22nd, 5 days reach Monday the 26th, and 11 days reach
      // 1 November, which is just enough to enter the next day, week or month.
      await pass(hours * HOUR_MS);
      expect(title()).toBe(after);
      // Now the calendar is left on a page that isn't the present one. Another day passes, and the
      // title must stay where the user has put it.
      await turn(/^(前一天|上一周|上个月)$/);
      await pass(24 * HOUR_MS);
      expect(title()).toBe(before);
    },
  );

  test('a calendar file is whole or not made, but for rounds that are gone', async () => {
    const core = new FakeCore();
    core.answer('file:save', () => ({ filePath: 'rounds.ics' }));
    // The contents of the files that the core was asked to save. An empty list therefore shows
    // that no file was begun, not merely that an error was shown.
    const files = () =>
      core.heard.flatMap(([name, sent]) =>
        name === 'file:save' ? [String((sent as { content: string }).content)] : [],
      );
    openPanel({ export: true });
    await screen.findByText(/^5 场/);
    // One round's details fail once while the rest load. A file without that round would look
    // complete to the user, so none may be made. After the deletion below, the same round is
    // missing for good and no longer stands in the way.
    server.steer.next(`GET /job-schedules/${TOMORROW}`).refuse(500);
    await press('导出日历文件');
    await screen.findByText('导出失败，请重试');
    expect(files()).toEqual([]);

    await api.deleteJobSchedule(TOMORROW);
    await press('导出日历文件');
    await screen.findByText(/^已导出/);
    expect(
      files().map((file) => [file.split('BEGIN:VEVENT').length - 1, file.includes('杭州市滨江区')]),
    ).toEqual([[5, true]]);
  });

  test('rounds that couldn’t be read aren’t called none to be exported', async () => {
    server.steer.always('GET /job-schedules').refuse(404);
    openPanel({ export: true });
    // Looks inside the dialog, because the panel behind it can show the same message.
    await screen.findByText('面试日程没加载成功', { selector: '[role=dialog] *' });
    expect(screen.getByText('导出日历文件').closest('button')?.disabled).toBe(true);
  });

  test('a round outside the weeks that are loaded can still be exported, with its own reminders', async () => {
    const core = new FakeCore();
    core.answer('file:save', () => ({ filePath: 'rounds.ics' }));
    // The first list comes back empty, so the round is unknown to the panel's own lists, while the
    // drawer still loads it by its id.
    server.steer.next('GET /job-schedules').answer({ schedules: [], conflicts: [] });
    openPanel({ openScheduleId: TOMORROW });
    await userEvent.click(await screen.findByLabelText('导出到日历'));
    await press(/^接下来所有面试/);
    // For all coming rounds the text names the defaults. For this round alone it names its own
    // offsets, two hours and 15 minutes, so the choice has to change the text as well as the file.
    await screen.findByText('提醒（提前 1 天 / 1 小时 / 15 分钟）');
    await press(/^只导出这一场/);
    await screen.findByText('提醒（提前 2 小时 / 15 分钟）');
    await press('导出日历文件');
    await screen.findByText(/^已导出/);
    const content = expect.stringContaining(`UID:${TOMORROW}@`);
    expect(core.heard).toContainEqual(['file:save', expect.objectContaining({ content })]);
  });
});

describe('the form', () => {
  test('after a failed save the new job is not made again, and still shows', async () => {
    openPanel({ paste: true });
    await type('邀请文字', '【轻舟出行】明天 18:00 一面');
    await press('识别');
    await type('岗位名称', '前端工程师');
    // The list of jobs stays refused, so the new job can't be read back from it. What the form
    // shows after the failed save must come from the reply that made the job.
    server.steer.always('GET /job-targets').refuse(404);
    // The job is made first and the round is refused after it. The second save has to go on with
    // that job, which the single POST to the jobs proves.
    server.steer.next('POST /job-schedules').refuse(500);
    await press('保存');
    await screen.findByText('保存失败，请重试');
    await screen.findByText('轻舟出行 · 前端工程师');
    await press('保存');
    await screen.findByText('已加进面试日程');
    expect(server.sent('POST /job-targets')).toHaveLength(1);
    await waitFor(() => expect(drawerTitle()).toBe('一面'));
  });

  test('a company that is searched for in vain becomes the new job', async () => {
    openPanel();
    await press('新建面试');
    // The first part matches a job that exists, with its three rounds. Typing on makes the longer
    // name match nothing, and then a new job is offered under the text as a whole.
    await userEvent.type(await screen.findByLabelText('公司和岗位'), '半夏');
    await screen.findByText('面试中 · 已有 3 轮');
    await userEvent.keyboard('医疗');
    await userEvent.click(await screen.findByText('新建岗位「半夏医疗」'));
    // The choice moves the text into the company's field and empties the search field, so the name
    // isn't kept in two places. The job's title is still missing, and saving asks for it.
    expect([typedIn('公司'), typedIn('公司和岗位')]).toEqual(['半夏医疗', '']);
    await press('保存');
    await screen.findByText('请填写岗位名称');
  });

  // The select shows its choice as text beside its input, so the input's value wouldn't tell it.
  // The text is read from the element around both.
  const chosenRound = () =>
    screen.getByLabelText('第几轮').closest('.ant-select')?.textContent?.trim();
  // Opens the select and takes the option from the items of a drop-down, as the same words can
  // stand elsewhere on the page. Where several match, the last one is clicked.
  const choose = async (label: string, option: RegExp | string): Promise<void> => {
    await userEvent.click(screen.getByLabelText(label));
    const found = await screen.findAllByText(option, { selector: '.ant-select-item *' });
    await userEvent.click(found.at(-1) ?? document.body);
  };

  test('a round that is typed in follows all those of its job, unless it is named', async () => {
    openPanel();
    await screen.findByText(/^即将到来/);
    await press('新建面试');
    const seen: unknown[] = [];
    // The first job comes again at the end: the number must be worked out anew for the job at hand
    // and not counted on from the one before.
    for (const company of ['云杉智造', '砚池地理', '半夏科技', '云杉智造']) {
      await choose('公司和岗位', new RegExp(`^${company} · `));
      seen.push(chosenRound());
    }
    // From here on the round is named by hand, so another choice of job must leave it alone.
    await choose('第几轮', '终面');
    await choose('公司和岗位', /^砚池地理 · /);
    expect([...seen, chosenRound()]).toEqual(['四面', '二面', '三面', '四面', '终面']);
  });

  test('a letter that names no round means the next one, as soon as the others are known', async () => {
    // Without the list of rounds the form can't know how many the job has. Saving must then ask
    // for the round instead of guessing a first one.
    server.steer.always('GET /job-schedules').refuse(404);
    openPanel({ paste: true });
    await type('邀请文字', '云杉智造邀请您参加下一轮面试，10月28日 15:00');
    await press('识别');
    await screen.findByText('匹配到你已有的岗位');
    await press('保存');
    await screen.findByText('请选择第几轮', { selector: '.ant-message *' });
    server.steer.always('GET /job-schedules').work();
    // Tells the page to read the rounds anew, now that the server answers. The field is filled
    // without a further press.
    act(notifyScheduleChanged);
    await waitFor(() => expect(chosenRound()).toBe('二面'));
  });

  test('a past round whose reply was lost doesn’t follow itself when it is saved again', async () => {
    openPanel({ paste: true });
    await type('邀请文字', '半夏科技');
    await press('识别');
    await screen.findByText('匹配到你已有的岗位');
    await type('日期和时间', '2026-10-20 10:00');
    // The server books the round, but its reply is lost. As the list is refused too, the form
    // can't find out at once whether the round exists.
    server.steer.next('POST /job-schedules').dropReply();
    server.steer.always('GET /job-schedules').refuse(500);
    await press('保存');
    await screen.findByText('网络异常，请检查网络后重试');
    server.steer.always('GET /job-schedules').work();
    act(notifyScheduleChanged);
    await press('仍然保存');
    await screen.findByText(/^已加进面试日程|^已保存/);
    // The second press finds the round that was booked by the first. Taken for a different one, it
    // would be sent again as a further round, on the same day and at the same time.
    expect(server.sent('POST /job-schedules')).toHaveLength(1);
  });

  test('the server fills only what the rules have missed, and an overlap is no obstacle', async () => {
    openPanel({ paste: true });
    await screen.findByText(/^即将到来/);
    await type('邀请文字', '明天 14:30 聊聊，会议号 123456789');
    await press('识别');
    await screen.findByText('没认出公司，可以手动补上，或试试智能识别');
    // The server offers a company, which the rules didn't find, and a meeting code that differs
    // from the one in the text. The first is taken, and the second must not replace 123456789.
    const fields = { company: '砚池地理', meetingCode: '987654321' };
    server.steer.next('POST /job-schedules/parse-invite').answer({ fields });
    await press(/^智能识别/);
    await screen.findByText('匹配到你已有的岗位');
    expect(typedIn('会议号')).toBe('123456789');
    // 14:30 lies within tomorrow's round from 14:00 to 15:00. The button changes its words because
    // of that, but it still saves, and the message afterwards names the other round.
    await press('仍然保存');
    await screen.findByText('已保存。和 云杉智造 · 二面 · 技术面 时间重叠');
  });

  test('a reading fills only what nobody has touched since its text was put in', async () => {
    openPanel({ paste: true });
    await screen.findByText(/^即将到来/);
    await type('邀请文字', '明天 14:30 聊聊，密码 7482');
    await press('识别');
    // Held so that the user can type between the request and its reply. The code, the password and
    // the interviewer are touched in that time, while the company and the platform are left for
    // the reply to fill.
    const late = holdReply('parseJobScheduleInvite');
    const fields = { company: '砚池地理', meetingCode: '987654321', platform: 'ZOOM' };
    server.steer.next('POST /job-schedules/parse-invite').answer({ fields });
    await press(/^智能识别/);
    await type('会议号', '123');
    await type('密码', '0000');
    await type('面试官（只填称呼）', '王老师');
    await late.deliver();
    await screen.findByText('匹配到你已有的岗位');
    await screen.findByText('Zoom');
    const typed = () => ['会议号', '密码', '面试官（只填称呼）'].map(typedIn);
    expect(typed()).toEqual(['123', '0000', '王老师']);

    // A new text begins a new reading, and what was touched before no longer counts. The password
    // follows the new text. The code and the interviewer, which it doesn't mention, are emptied
    // instead of staying from the old one.
    await press('上一步');
    await type('邀请文字', '明天 15:30 聊聊，密码 1111');
    await press('识别');
    await waitFor(() => expect(typed()).toEqual(['', '1111', '']));
  });

  test('a reading of a text that was replaced meanwhile changes nothing', async () => {
    openPanel({ paste: true });
    await type('邀请文字', '会议号 123456789');
    // The request is sent with the first text and its reply delivered after the second has been
    // put in. It must neither open the form nor fill it, and the following press reads the text
    // that stands there now.
    const late = holdReply('parseJobScheduleInvite');
    await press(/^智能识别/);
    await type('邀请文字', '会议号 987654321');
    await late.deliver();
    expect(screen.queryByLabelText('会议号')).toBeNull();
    await press('识别');
    await waitFor(() => expect(typedIn('会议号')).toBe('987654321'));
  });

  test('no way out loses what was typed without a question, and none leads out of a save', async () => {
    const core = new FakeCore();
    // Looks for the button that goes on with the form, which stands for the question as a whole.
    // It gives false instead of throwing when there is none.
    const isAsking = () => screen.queryByText('继续填写') !== null;
    const router = openPanel();
    await screen.findByText(/^即将到来/);
    ask({ newRound: { jobTargetId: JOB, roundNo: 2, roundLabel: '二面' } });
    await userEvent.type(await screen.findByLabelText('面试官（只填称呼）'), '王老师');
    // Four ways out are tried in turn on the same form. The question has to be gone before the
    // next one, or its button would be taken for the answer to a new question.
    for (const leave of [
      () => userEvent.keyboard('{Escape}'),
      () => press('取消'),
      () => userEvent.click(screen.getByLabelText('关闭', { selector: 'button' })),
      // As a reminder or the tray does it.
      () => act(() => router.navigate('/settings')),
    ]) {
      await leave();
      await press('继续填写');
      await waitFor(() => expect(isAsking()).toBe(false));
    }
    expect(core.asksBeforeQuit).toBe(true);

    await type('日期和时间', '2026-10-28 10:00');
    // The reply is held to keep the form in the midst of its save. Escape must then ask nothing
    // and the cancel button must be disabled, since nobody could say yet whether the round was
    // booked. Once the refusal arrives, what was typed is still there.
    const saving = holdReply('createJobSchedule');
    server.steer.next('POST /job-schedules').refuse(500);
    await press('保存');
    await userEvent.keyboard('{Escape}');
    const cancel = screen.getByText('取消').closest('button');
    expect([isAsking(), cancel?.disabled]).toEqual([false, true]);
    await saving.deliver();
    await screen.findByText('保存失败，请重试');
    expect(typedIn('面试官（只填称呼）')).toBe('王老师');

    // Giving up drops what was typed, so the question before quitting has to end with it.
    await press('取消');
    await press('放弃');
    expect(core.asksBeforeQuit).toBe(false);
    await waitFor(() => expect(screen.queryByLabelText('面试官（只填称呼）')).toBeNull());
  });

  test.each([
    ['there', 200, { meeting: null }],
    // An older round could have been taken for it, and nothing of that may be deleted.
    ['missing', 500, {}],
  ])(
    'beside rounds that are %s, one whose reply was lost is booked once, as it was typed last',
    async (_how, status, cleared) => {
      // In the case of 200 nothing is refused and the rounds are loaded before the form opens. In
      // the other the form opens without knowing them.
      if (status !== 200) server.steer.always('GET /job-schedules').refuse(status);
      openPanel();
      if (status === 200) await screen.findByText(/^即将到来/);
      ask({ newRound: { jobTargetId: JOB, roundNo: 2, roundLabel: '二面' } });
      await type('日期和时间', '2026-10-28 10:00');
      await type('会议号', '123456789');
      server.steer.next('POST /job-schedules').dropReply();
      // Set after the form is filled, so that the lost reply can't be made up for by reading the
      // list. When the list works again, the form has to recognise its round there.
      server.steer.always('GET /job-schedules').refuse(500);
      await press('保存');
      await screen.findByText('网络异常，请检查网络后重试');
      server.steer.always('GET /job-schedules').work();
      await type('会议号', '');
      await type('面试官（只填称呼）', '王老师');
      await press('保存');
      await screen.findByText('王老师', { selector: '.qv-drawer *' });
      expect(server.sent('POST /job-schedules')).toHaveLength(1);
      // The changes made after the lost reply go out as one PATCH to the booked round. Where the
      // rounds were known, the emptied code is sent as a meeting of null, which is how the old one
      // is taken off.
      expect(server.sent('PATCH')).toMatchObject([{ interviewer: '王老师', ...cleared }]);
    },
  );

  test.each([null, { schedule: null }])(
    'a new round is booked where the server says no more than %j',
    async (reply) => {
      openPanel({ newRound: { jobTargetId: JOB, roundNo: 4, roundLabel: '四面' } });
      await type('日期和时间', '2026-10-28 10:00');
      // A success without the round in it is still a success. A form that read the schedule from
      // the reply without a check would fail here and report a failed save.
      server.steer.next('POST /job-schedules').answer(reply);
      await press('保存');
      await screen.findByText('已加进面试日程');
      await waitFor(() => expect(screen.queryByLabelText('日期和时间')).toBeNull());
      expect(screen.queryByText(/^保存失败/)).toBeNull();
    },
  );

  test('a text that is about to be cut says how long it is', async () => {
    openPanel({ newRound: { jobTargetId: JOB, roundNo: 4, roundLabel: '四面' } });
    // The counter starts at 900 of 1000 characters: 899 show none, and one more shows it.
    await type('面试要求（选填）', '字'.repeat(899));
    expect(screen.queryByText(/\/1000$/)).toBeNull();
    await type('面试要求（选填）', '字'.repeat(900));
    await screen.findByText('900/1000');
  });

  test('a round isn’t booked by a page that a hotel’s network sends, and is there to be saved again', async () => {
    openPanel({ newRound: { jobTargetId: JOB, roundNo: 4, roundLabel: '四面' } });
    await type('日期和时间', '2026-10-28 10:00');
    // A reply with a status of success but a web page as its body. It is treated like a broken
    // connection, so the form stays open with its content, and a second save books the round once.
    server.steer.next('POST /job-schedules').answer(raw('text/html', '<html>'));
    await press('保存');
    await screen.findByText('网络异常，请检查网络后重试');
    expect(typedIn('日期和时间')).toBe('2026-10-28 10:00');
    await press('保存');
    await screen.findByText('已加进面试日程');
    const { schedules } = await api.listJobSchedules();
    expect(schedules.filter(({ roundNo }) => roundNo === 4)).toHaveLength(1);
  });

  test('a round that was there before is left alone when booking it again fails', async () => {
    // Takes the number and the job of a round that exists, so that the form books the same round
    // again.
    const { jobTargetId, roundNo } = await api.getJobSchedule(TOMORROW);
    openPanel();
    await screen.findByText(/^即将到来/);
    ask({ newRound: { jobTargetId, roundNo, roundLabel: '二面' } });
    await type('日期和时间', '2026-10-22 14:00');
    server.steer.next('POST /job-schedules').refuse(500);
    await press('仍然保存');
    await screen.findByText('保存失败，请重试');
    // After a refusal the form may find a round with the same job and number. It was known before
    // the save, so it can't be the one just sent, and writing the form's values into it would
    // change an older booking.
    expect(server.sent('PATCH')).toEqual([]);
  });

  test('a round that nobody could know of loses nothing when it is booked again', async () => {
    const { jobTargetId, roundNo, meeting } = await api.getJobSchedule(TOMORROW);
    // Refused before the panel opens, so the form can't know that this round exists and can't warn
    // of it.
    server.steer.always('GET /job-schedules').refuse(500);
    openPanel();
    ask({ newRound: { jobTargetId, roundNo, roundLabel: '二面' } });
    await type('日期和时间', '2026-10-22 14:00');
    server.steer.next('POST /job-schedules').refuse(500);
    await press('保存');
    await screen.findByText('保存失败，请重试');
    server.steer.always('GET /job-schedules').work();
    // Whether the button speaks of an overlap depends on whether the rounds have been read again
    // by then, so both wordings are accepted.
    await press(/^(仍然)?保存$/);
    await screen.findByText(/^已加进面试日程|^已保存/);
    // The form had no meeting to show, and its empty fields mustn't count as a wish to delete the
    // one that is stored.
    expect((await api.getJobSchedule(TOMORROW)).meeting).toEqual(meeting);
  });

  test('a known company gets no second job when the jobs come late, nor is an unknown schedule free', async () => {
    // The jobs are refused once and come with a later try, whereas the rounds stay refused. The
    // company must then be matched with its job after all, and the form has to say that it can't
    // tell about overlaps, not that there are none.
    server.steer.next('GET /job-targets').refuse(429);
    server.steer.always('GET /job-schedules').refuse(429);
    openPanel({ paste: true });
    await type('邀请文字', '砚池地理：明天 14:30 一面');
    await press('识别');
    await screen.findByText('匹配到你已有的岗位');
    await screen.findByText(/^暂时看不出和其他面试有没有冲突/);
    expect(screen.queryByText(/^和其他面试没有冲突/)).toBeNull();
  });

  test('what was typed about a round outlives a login that expires', async () => {
    // Ends the session, takes the old page down and opens a new one under the same account. The
    // intent is cleared by the opening, so a form that appears afterwards comes from what was kept
    // and not from a request.
    const signInAnew = (): void => {
      act(() => useAuthStore.setState(SIGNED_OUT));
      cleanup();
      signInOn(server);
      openPanel();
    };
    openPanel({ paste: true });
    await type('邀请文字', '会议号 123456789');
    await press('识别');
    await type('面试官（只填称呼）', '王老师');
    signInAnew();
    await waitFor(() => expect(typedIn('面试官（只填称呼）')).toBe('王老师'));
    expect(typedIn('会议号')).toBe('123456789');

    // A form that was opened for a change but not touched is not brought back, since nothing would
    // be lost with it.
    ask({ openScheduleId: TOMORROW });
    await press('改时间');
    await waitFor(() => expect(typedIn('会议号')).toBe('662084173'));
    signInAnew();
    await screen.findByText(/^即将到来/);
    expect(screen.queryByLabelText('会议号')).toBeNull();

    ask({ openScheduleId: TOMORROW });
    await press('改时间');
    await type('面试官（只填称呼）', '李老师');
    // Here one field was changed. The form returns with that change, and the untouched code is
    // still that of the round.
    signInAnew();
    await waitFor(() => expect(typedIn('面试官（只填称呼）')).toBe('李老师'));
    expect(typedIn('会议号')).toBe('662084173');
  });

  test('a time is typed, shown and compared by the clocks of the zone beside it', async () => {
    // This round runs from 01:30 to 02:30 UTC. In the letter's zone, nine hours ahead, that is
    // 10:30 to 11:30, and the typed 10:00 is 01:00 UTC, so an hour from then overlaps it by half
    // an hour.
    const schedules = [fakeRound('other', { startAt: '2026-10-23T01:30:00.000Z' })];
    server.steer.always('GET /job-schedules').answer({ schedules, conflicts: [] });
    openPanel({ paste: true });
    await screen.findByText(/^即将到来/);
    await type('邀请文字', '砚池地理：10月23日 10:00 (GMT+09:00) 一面');
    await press('识别');
    await screen.findByText(/第 2 轮（10:30 – 11:30）时间重叠/);
    expect(typedIn('日期和时间')).toBe('2026-10-23 10:00');

    await userEvent.click(screen.getByLabelText('时区'));
    await userEvent.click(await screen.findByText('伦敦时间'));
    // London is still on summer time on this day, one hour ahead of UTC. The other round is now
    // named as 02:30 to 03:30, and 2:45, accepted without a leading zero, is sent as 01:45 UTC.
    await type('日期和时间', '2026-10-23 2:45');
    await screen.findByText(/第 2 轮（02:30 – 03:30）时间重叠/);
    await press('仍然保存');
    await screen.findByText(/^60 分钟 · 伦敦时间(.* 02:45)?$/);
    expect(server.sent('POST /job-schedules')).toMatchObject([
      { startAt: '2026-10-23T01:45:00.000Z', timeZone: 'Europe/London' },
    ]);
  });

  test('a reading that comes late leaves the round alone that is being edited by then', async () => {
    openPanel({ paste: true });
    await type('邀请文字', '会议号 123456789');
    // The reading belongs to the form for a new round, which is closed before the reply comes. By
    // then the form shows another round, whose code must not be overwritten by the one from the
    // letter.
    const late = holdReply('parseJobScheduleInvite');
    await press(/^智能识别/);
    await userEvent.click(screen.getByLabelText('关闭', { selector: 'button' }));
    ask({ openScheduleId: TOMORROW });
    await press('改时间');
    await late.deliver();
    expect(typedIn('会议号')).toBe('662084173');

    // The form must also still save after the stray reply.
    await type('面试官（只填称呼）', '李老师');
    await press('保存');
    await screen.findByText('李老师', { selector: '.qv-drawer *' });
  });
});

describe('the drawer', () => {
  // What the server holds, as opposed to the boxes on the screen read below. Comparing both shows
  // whether a tick was merely drawn or really saved.
  const ticks = async () => (await api.getJobSchedule(TOMORROW)).checklist.map(({ done }) => done);
  const shownTicks = () =>
    [...document.querySelectorAll<HTMLInputElement>('[type=checkbox]')].map((box) => box.checked);

  test('quick ticks show at once and all count; one that fails is taken back alone', async () => {
    openPanel({ openScheduleId: TOMORROW });
    const first = holdReply('updateJobSchedule');
    await press('准备一个线上故障的例子');
    // Waits until the server has dealt with the first tick, so that the refusal set next meets the
    // second one.
    await first.answered;
    server.steer.next('PATCH /job-schedules/{id}').refuse(500);
    await press('3 分钟自我介绍，练两遍');
    await press('想好两个反问');
    // All three ticks are visible while one request has gone out, so the others wait for its
    // reply. The first item was ticked before and is now unticked.
    expect([shownTicks(), server.sent('PATCH').length]).toEqual([[false, true, true, true], 1]);

    // The second change is refused and its item returns to ticked. The third is sent all the same,
    // and neither it nor the first is taken back.
    await first.deliver();
    await screen.findByText('保存失败，请重试');
    await waitFor(async () => expect(await ticks()).toEqual([true, true, true, true]));
    expect(shownTicks()).toEqual([true, true, true, true]);
  });

  test('a change counts where the server says no more than that it is done', async () => {
    openPanel({ openScheduleId: TOMORROW });
    const { checklist, ...round } = await api.getJobSchedule(TOMORROW);
    const changed = { ...round, checklist: checklist.map((item) => ({ ...item, done: true })) };
    server.steer.next('PATCH /job-schedules/{id}').answer(null);
    await screen.findByText('准备一个线上故障的例子');
    // Set after the drawer has loaded, so that it first shows the round as it was. The press ticks
    // one item, yet all four are expected below, which is possible only if the round was read
    // again after the empty reply.
    server.steer.always(`GET /job-schedules/${TOMORROW}`).answer(changed);
    await press('准备一个线上故障的例子');
    await waitFor(() => expect(shownTicks()).toEqual([true, true, true, true]));
    expect(screen.queryByText(/^保存失败/)).toBeNull();
  });

  test('names the day of the other side’s hour where it is another', async () => {
    // Half past midnight on the 23rd here is still the 22nd in Pago Pago, eleven hours behind UTC.
    // The hour alone would mislead, so the line has to name that day too.
    const startAt = new Date(october('23 00:30')).toISOString();
    await api.updateJobSchedule(TOMORROW, { startAt, timeZone: 'Pacific/Pago_Pago' });
    openPanel({ openScheduleId: TOMORROW });
    await screen.findByText(/^60 分钟 · Pacific\/Pago_Pago 10 月 22 日 周四 \d\d:\d\d$/);
  });

  test('shows a change that was made elsewhere, and builds on it', async () => {
    openPanel({ openScheduleId: TOMORROW });
    await screen.findByText(/ 14:00 – 15:00$/, { selector: '.qv-drawer *' });
    // Written past the page, which learns of it by the notice that follows. The form opened
    // afterwards must start from the new time, or saving it would bring back the old one.
    await api.updateJobSchedule(TOMORROW, { startAt: new Date(october('23 16:00')).toISOString() });
    act(notifyScheduleChanged);
    await screen.findByText('10 月 23 日 周五 16:00 – 17:00', { selector: '.qv-drawer *' });
    await press('改时间');
    await waitFor(() => expect(typedIn('日期和时间')).toBe('2026-10-23 16:00'));
  });

  test('what is saved in the form counts over a slower change, and is sent again when no reply comes', async () => {
    openPanel({ openScheduleId: TOMORROW });
    // The first change waits for its cue, and the second is done by the server but its reply is
    // lost. Together they leave the form's save with unfinished changes before it.
    const slow = newCue();
    server.steer.next('PATCH /job-schedules/{id}').until(slow).work();
    server.steer.next('PATCH /job-schedules/{id}').dropReply();
    await press('准备一个线上故障的例子');
    await press(/提前 2 小时/);
    await press('改时间');
    await type('日期和时间', '2026-10-23 16:00');
    await press(/^提前 1 小时/);
    await press('保存');
    slow.give();
    await screen.findByText('已保存');
    const { startAt, reminderOffsets } = await api.getJobSchedule(TOMORROW);
    // The offsets start as 120 and 15. The drawer takes off 120, the form adds 60, and the result
    // is 60 and 15. An old change that arrived after the save would show up here.
    expect([Date.parse(startAt), reminderOffsets]).toEqual([october('23 16:00'), [60, 15]]);
  });

  test('a round that didn’t load can be asked for again', async () => {
    server.steer.next(`GET /job-schedules/${TOMORROW}`).refuse(500);
    openPanel({ openScheduleId: TOMORROW });
    await press('重试');
    await screen.findByText('改时间');
  });

  test('a new item that isn’t saved goes back into its field, also when that has closed', async () => {
    const core = new FakeCore();
    openPanel({ openScheduleId: TOMORROW });
    server.steer.next('PATCH /job-schedules/{id}').refuse(500);
    const field = await screen.findByPlaceholderText(/^加一条准备事项/);
    // Enter sends the item and Escape closes the drawer at once, so the refusal arrives when the
    // field is gone. The text has to be kept for the next opening.
    await userEvent.type(field, '带上作品集{Enter}{Escape}');
    await screen.findByText('保存失败，请重试');
    ask({ openScheduleId: TOMORROW });
    const again = await screen.findByDisplayValue('带上作品集');
    expect(core.asksBeforeQuit).toBe(true);
    await userEvent.type(again, '{Enter}');
    // Four items were there before, so five means that it was added once. With nothing left
    // unsaved, the question before quitting ends.
    await waitFor(async () => expect(await ticks()).toHaveLength(5));
    expect(core.asksBeforeQuit).toBe(false);
  });

  test('of several new items that aren’t saved none is lost, nor what is being typed by then', async () => {
    openPanel({ openScheduleId: TOMORROW });
    const late = newCue();
    // Both items are refused, the first after a cue, so that the user is already typing a third
    // when the refusals come.
    server.steer.next('PATCH /job-schedules/{id}').until(late).refuse(500);
    server.steer.next('PATCH /job-schedules/{id}').refuse(500);
    const field = await screen.findByPlaceholderText(/^加一条准备事项/);
    await userEvent.type(field, '带身份证{Enter}打印简历{Enter}提前');
    late.give();
    // A failed item is put in front of what the field holds: the first refusal gives two parts,
    // and the second puts its own before them. Enter then saves the line as a single item, which
    // makes five.
    await waitFor(() => expect(field).toHaveProperty('value', '打印简历；带身份证；提前'));
    await userEvent.type(field, '{Enter}');
    await waitFor(async () => expect(await ticks()).toHaveLength(5));
  });

  test('an item that was begun waits behind the closed drawer, and goes with its round', async () => {
    const core = new FakeCore();
    openPanel({ openScheduleId: TOMORROW });
    await userEvent.type(await screen.findByPlaceholderText(/^加一条准备事项/), '带上{Escape}');
    await waitFor(() => expect(screen.queryByDisplayValue('带上')).toBeNull());
    // The drawer is closed but the words are unsaved, so quitting must still ask. Deleting the
    // round takes them along, as there is nothing left that they could be added to.
    expect(core.asksBeforeQuit).toBe(true);

    ask({ openScheduleId: TOMORROW });
    await screen.findByDisplayValue('带上');
    await userEvent.click(screen.getByLabelText('更多操作'));
    await press('删除这一轮');
    await press('删除');
    await waitFor(() => expect(core.asksBeforeQuit).toBe(false));
  });

  test('a past round leads to the one that comes after it, whatever their numbers say', async () => {
    // The past round gets the number 5, higher than that of the round after it. The link must go
    // by time, or it would find none to lead to.
    await api.updateJobSchedule(OVERDUE, { roundNo: 5, roundLabel: 'HR 面' });
    openPanel({ openScheduleId: OVERDUE });
    await press(/^已约好二面/);
    await waitFor(() => expect(drawerTitle()).toBe('二面 · 主管面'));
  });

  test('late replies about a round that was left reach no other', async () => {
    // The first round is still loading when the second is asked for. Its reply comes late and
    // mustn't take over the drawer.
    const loading = holdReply('getJobSchedule');
    openPanel({ openScheduleId: TOMORROW });
    ask({ openScheduleId: OVERDUE });
    // The same for a write: the result is saved for one round while the drawer moves on to the
    // next, and its reply mustn't bring the former back.
    const writing = holdReply('setJobScheduleResult');
    await press('通过');
    await loading.deliver();
    expect(drawerTitle()).toBe('HR 初面');

    await press(/^已约好二面/);
    await screen.findByText('改时间');
    await writing.deliver();
    expect(drawerTitle()).toBe('二面 · 主管面');
  });

  test('no reminders are promised, there and in the form, while they are switched off', async () => {
    const turn = (enabled: boolean) =>
      act(() => usePreferencesStore.getState().update({ reminders: { enabled } }));
    // Two texts are expected at a time, one from the drawer and one from the form, since both are
    // on the screen. Each must turn over with the setting, without being opened again.
    const said = () => screen.queryAllByText(/面试提醒已在设置里关掉$/).length;
    const promised = () => screen.queryAllByText(/右下角弹出|分钟提醒$/).length;
    openPanel({ openScheduleId: TOMORROW });
    await press('改时间');
    await screen.findByText(/提前 2 小时 \/ 15 分钟提醒$/);
    await turn(false);
    expect([said(), promised()]).toEqual([2, 0]);
    await turn(true);
    expect([said(), promised()]).toEqual([0, 2]);
  });

  test('the defaults become a round’s own reminders, of which one stays', async () => {
    openPanel({ openScheduleId: roundId('二面 · 主管面') });
    // The defaults are 1440, 60 and 15. Taking off a day leaves 60 and 15, taking off 15 leaves
    // 60, and the third press is refused with a message, so no third request may go out.
    for (const offset of ['1 天', '15 分钟', '1 小时']) await press(`✓ 提前 ${offset}`);
    await screen.findByText(/^至少保留一个提醒/);
    await waitFor(() =>
      expect(server.sent('PATCH')).toEqual([
        { reminderOffsets: [60, 15] },
        { reminderOffsets: [60] },
      ]),
    );
  });

  test('a reminder that is added or taken off again behind a slow save is so, and not the other way round', async () => {
    openPanel({ openScheduleId: TOMORROW });
    const slow = newCue();
    server.steer.next('PATCH /job-schedules/{id}').until(slow).work();
    // The server still has the old offsets while the first change waits, and opening the drawer
    // again shows them. The same presses are therefore possible twice. If they were kept as a
    // switch from one state to the other, the second pass would undo the first.
    for (const _ of ['once', 'again']) {
      ask({ openScheduleId: TOMORROW });
      await press('+ 添加');
      await press('提前 1 小时');
      await press('✓ 提前 2 小时');
    }
    slow.give();
    await waitFor(() => expect(server.sent('PATCH')).toHaveLength(4));
    // From 120 and 15, adding 60 and taking off 120 gives 60 and 15. Four requests must end there
    // just as two would.
    await waitFor(async () =>
      expect(await api.getJobSchedule(TOMORROW)).toHaveProperty('reminderOffsets', [60, 15]),
    );
  });

  test('what is noted of a past round ends where the server would refuse it', async () => {
    openPanel({ openScheduleId: OVERDUE });
    for (const label of ['一句话', '下一步']) {
      await userEvent.click(await screen.findByLabelText(label));
      // Pasted in one go, 201 characters are cut to 200 in the note and to 100 in the next step.
      // Moving to the second field saves the first, and Tab saves the last.
      await userEvent.paste('字'.repeat(201));
    }
    await userEvent.tab();
    await waitFor(() =>
      expect(server.sent('POST')).toEqual([
        { resultNote: '字'.repeat(200) },
        { nextStep: '字'.repeat(100) },
      ]),
    );
  });

  test('a note that was refused as its drawer closed is there at the next opening, and saved', async () => {
    openPanel({ openScheduleId: OVERDUE });
    server.steer.next('POST /job-schedules/{id}/result').refuse(500);
    await userEvent.type(await screen.findByLabelText('一句话'), '聊了薪资{Escape}');
    await screen.findByText('保存失败，请重试');
    // Opening the drawer again is enough to send the note a second time, without a further key.
    // Both requests carry the same text.
    ask({ openScheduleId: OVERDUE });
    await waitFor(() =>
      expect(server.sent('POST')).toEqual(Array(2).fill({ resultNote: '聊了薪资' })),
    );
    expect(typedIn('一句话')).toBe('聊了薪资');
  });

  test('a note that is being saved stays in sight as its drawer is opened again', async () => {
    openPanel({ openScheduleId: OVERDUE });
    const slow = newCue();
    server.steer.next('POST /job-schedules/{id}/result').until(slow).work();
    await userEvent.type(await screen.findByLabelText('一句话'), '聊了薪资{Escape}');
    await waitFor(() => expect(server.sent('POST')).toHaveLength(1));
    ask({ openScheduleId: OVERDUE });
    await screen.findByLabelText('一句话');
    // Placed once the drawer stands open, so that it catches the reading that follows the save.
    // The note is then neither on its way nor in the round that the page knows, and the field must
    // show it even in this gap.
    const reading = holdReply('getJobSchedule');
    slow.give();
    await reading.answered;
    expect(typedIn('一句话')).toBe('聊了薪资');
    await reading.deliver();
  });

  test('a note that waited for long is added to what was noted elsewhere, in the same line', async () => {
    const pass = stopTime();
    openPanel({ openScheduleId: OVERDUE });
    server.steer.next('POST /job-schedules/{id}/result').refuse(500);
    await userEvent.type(await screen.findByLabelText('一句话'), '聊了薪资{Tab}');
    await screen.findByText('保存失败，请重试');
    // Changes the note on the server behind the page's back. The waiting text must be joined to
    // this one and not replace it.
    await api.setJobScheduleResult(OVERDUE, { resultNote: '过了' });
    await pass(HOUR_MS);
    serverIsBack();
    // Looks at the last request alone, as the test's own write above is a POST too. The two notes
    // are joined by a blank and a line break. A one-line input drops the break, and the blank
    // keeps the words apart there.
    await waitFor(() =>
      expect(server.sent('POST').at(-1)).toEqual({ resultNote: '过了 \n聊了薪资' }),
    );
    expect(typedIn('一句话')).toBe('过了 聊了薪资');
  });

  test('a past round takes a result and a note, and can be deleted', async () => {
    openPanel();
    await press('去填写');
    await screen.findByText(/已结束，选个结果/);
    await press('等结果');
    await screen.findByText('已面完');
    await userEvent.type(screen.getByLabelText('一句话'), '聊了薪资{Tab}');
    await waitFor(() =>
      expect(server.sent('POST')).toEqual([
        { status: 'DONE', result: 'PENDING' },
        { resultNote: '聊了薪资' },
      ]),
    );
    await press('删除这一轮');
    await press('删除');
    await waitFor(() => expect(screen.queryByText('去填写')).toBeNull());
  });

  test('a round that is known to wait for its result is asked about last', async () => {
    // This round has ended and is known to be waiting. The other is moved into the past without a
    // result, so the user's answer is needed there, and the button must lead to it first.
    await api.setJobScheduleResult(OVERDUE, { status: 'DONE', result: 'PENDING' });
    await api.updateJobSchedule(TOMORROW, { startAt: new Date(october('20 14:00')).toISOString() });
    openPanel();
    await press('去填写');
    await waitFor(() => expect(drawerTitle()).toBe('二面 · 技术面'));
  });

  test.each(['OFFER', 'CLOSED'] as const)(
    'a job that is at %s asks for no result',
    async (status) => {
      openPanel();
      await screen.findByText('去填写');
      const { jobTargetId } = await api.getJobSchedule(OVERDUE);
      await api.updateJobTarget(jobTargetId, { status });
      // The job was changed past the page, so the notice has to tell it. The past round still has
      // no result, but the job's status makes the question pointless.
      act(notifyScheduleChanged);
      await waitFor(() => expect(screen.queryByText('去填写')).toBeNull());
    },
  );

  test('a round whose deletion got no answer leaves the lists all the same, and can be deleted again', async () => {
    const pass = stopTime();
    openPanel({ openScheduleId: OVERDUE });
    await screen.findByText('去填写');
    // The first request deletes the round but its reply is lost, and further ones are cut off. The
    // page therefore can't learn that the deletion has worked.
    server.steer.next('DELETE /job-schedules/{id}').dropReply();
    server.steer.always('DELETE /job-schedules/{id}').cut();
    await press('删除这一轮');
    await press('删除');
    await waitFor(async () => {
      // The clock stands still, so it is moved on a second with each check. Pauses that the page
      // makes before it gives up would otherwise never end.
      await pass(1000);
      expect(screen.queryByText('网络异常，请检查网络后重试')).not.toBeNull();
    });
    await waitFor(() => expect(screen.queryByText('去填写')).toBeNull());

    server.steer.always('DELETE /job-schedules/{id}').work();
    // The round is already gone from the server, and deleting it again must end as a success.
    // Afterwards no reading may still be running, such as one for the round that no longer exists.
    await press('删除这一轮');
    await press('删除');
    await screen.findByText('已删除');
    await waitFor(() => expect([drawerTitle(), queryClient.isFetching()]).toEqual([undefined, 0]));
  });
});

test('the rounds of a job say that they didn’t load, and then whom they overlap, in order of time', async () => {
  // Gives the past round the highest number, so that an order by number would differ from the
  // order by time that is checked below.
  await api.updateJobSchedule(OVERDUE, { roundNo: 5, roundLabel: 'HR 面' });
  server.steer.always('GET /job-schedules').refuse(404);
  const added: unknown[] = [];
  const jobTargetId = SEED_JOB_TARGETS.find(({ company }) => company === '半夏科技')?.id ?? '';
  const element = (
    <JobRoundsList jobTargetId={jobTargetId} onOpen={() => {}} onAddRound={(r) => added.push(r)} />
  );
  openPage([{ path: '/', element }]);
  await screen.findByText('面试日程没加载成功');
  server.steer.always('GET /job-schedules').work();
  await press('重试');
  await screen.findByText(/和 砚池地理 · 一面 时间重叠$/);
  const states = [...document.querySelectorAll('.qv-tag')].map((tag) => tag.textContent);
  // The past round comes first in spite of its number 5, then the booked one, then the cancelled
  // one.
  expect(states).toEqual(['等结果', '已约', '已取消']);
  await press('加一轮');
  expect(added).toEqual([{ jobTargetId, roundNo: 3, roundLabel: '三面' }]);
});
