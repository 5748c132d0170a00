import { act, fireEvent, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, onTestFinished, test, vi } from 'vitest';
import { writeScheduleLiveMarker } from '#shared/launch/schedule-live-marker';
import type { OpenRound } from '#shared/schedule/reminder-card';
import type { ReminderSnapshot } from '#shared/schedule/reminder-snapshot';
import { HOUR_MS, MINUTE_MS } from '#shared/time/local-time';
import { api } from '../../frame/api/api';
import { notifyJobTargetsChanged } from '../../frame/hooks/job-target-refresh';
import { queryClient } from '../../frame/query/query-client';
import { startServerData } from '../../frame/query/server-data';
import { useAuthStore } from '../../frame/session/auth-store';
import { SIGNED_OUT } from '../../frame/session/session-record';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { FakeCore } from '../../frame/testing/fake-core';
import { holdReply, serverIsBack } from '../../frame/testing/on-the-server';
import { openPage, openRoutedPage } from '../../frame/testing/open-page';
import { stopTime } from '../../frame/testing/stop-time';
import { pageClock } from '../../frame/time/page-clock';
import { notifySavedWithReminders, notifyScheduleChanged } from '../schedule-events';
import { playScheduleServer, press, roundId } from '../testing/schedule-pages';
import { ReminderCard } from './reminder-card';
import { ScheduleReminderHost } from './reminder-host';

const TOMORROW = roundId('二面 · 技术面');

const server = await playScheduleServer();

function openHost() {
  const core = new FakeCore();
  const snapshots: ReminderSnapshot[] = [];
  core.answer('reminder:hand-over', (snapshot) => ({ ok: snapshots.push(snapshot) > 0 }));
  const router = openRoutedPage([{ path: '*', element: <ScheduleReminderHost /> }], '/');
  const synced = (times = 1) => waitFor(() => expect(snapshots).toHaveLength(times));
  return { core, router, snapshots, synced };
}

test('the core gets every change, for which only the changed round is read again', async () => {
  const { snapshots, synced } = openHost();
  await synced();
  const reads = () => server.sent('GET /job-schedules/').length;
  expect([snapshots[0]?.entries.length, reads()]).toEqual([5, 5]);
  expect(snapshots[0]?.entries[0]?.modeLine).toBe('视频 · 腾讯会议 662084173');

  await api.updateJobSchedule(TOMORROW, { reminderOffsets: [5] });
  act(notifyScheduleChanged);
  await synced(2);
  const rows = snapshots[1]?.plan.filter(({ scheduleId }) => scheduleId === TOMORROW);
  expect([rows?.map(({ offsetMin }) => offsetMin), reads()]).toEqual([[5], 6]);

  await act(() => usePreferencesStore.getState().update({ reminders: { enabled: false } }));
  await synced(3);
  expect([snapshots[2]?.prefs.enabled, reads()]).toEqual([false, 6]);
});

test.each([
  { reminderOffsets: null, checklist: null },
  { reminder: { mode: 'custom', items: null } },
])('rounds with %j have the usual reminders', async (lacking) => {
  const { schedules } = await api.listJobSchedules();
  const bare = schedules.map((round) => ({ ...round, ...lacking }));
  server.steer.next('GET /job-schedules').answer({ schedules: bare });
  const { snapshots, synced } = openHost();
  await synced();
  const rows = snapshots[0]?.plan.filter(({ scheduleId }) => scheduleId === TOMORROW);
  expect(rows?.map(({ offsetMin }) => offsetMin)).toEqual([1440, 60, 15]);
});

test('a failed request costs the core nothing for longer than seconds', async () => {
  const pass = stopTime();
  const meetings = ({ entries }: ReminderSnapshot) =>
    entries.filter(({ meetingUrl }) => meetingUrl).map(({ id }) => id);
  server.steer.next('GET /job-schedules').refuse(429);
  const { snapshots, synced } = openHost();
  await waitFor(() => expect(server.sent('GET /job-schedules')).toHaveLength(1));
  server.steer.next(`GET /job-schedules/${TOMORROW}`).refuse(500);
  await waitFor(async () => {
    await pass(5000);
    expect(snapshots).not.toEqual([]);
  });
  await waitFor(async () => {
    await pass(5000);
    expect(snapshots.length).toBeGreaterThan(1);
  });
  expect(snapshots.map((one) => meetings(one).includes(TOMORROW))).toEqual([false, true]);
  await pass(60_000);
  await synced(2);
});

test.each(['GET /job-schedules', `GET /job-schedules/${TOMORROW}`] as const)(
  'while %s goes on failing, no wait for the next try grows longer than a quarter of an hour',
  async (request) => {
    stopTime();
    const waits = () => vi.mocked(pageClock.setTimeout).mock.calls.map(([, ms]) => ms);
    server.steer.always(request).refuse(500);
    openHost();
    await waitFor(() => {
      serverIsBack();
      expect(server.sent(request).length).toBeGreaterThan(20);
    });
    // One of 25 days would be none at all in a browser.
    expect(Math.max(...waits())).toBe(15 * MINUTE_MS);
  },
);

test('after a long outage the core needn’t wait for the next try', async () => {
  const pass = stopTime();
  server.steer.always('GET /job-schedules').refuse(503);
  const { synced } = openHost();
  for (const tries of [1, 2, 3]) {
    await waitFor(async () => {
      await pass(20_000);
      expect(server.sent('GET /job-schedules').length).toBeGreaterThan(tries);
    });
  }
  server.steer.always('GET /job-schedules').work();
  serverIsBack();
  await synced();
});

test('the core needn’t wait for somebody to open the window when the server was silent at the start', async () => {
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  onTestFinished(() => hidden.mockRestore());
  onTestFinished(startServerData());
  const request = 'GET /job-targets/capabilities';
  server.steer.always(request).refuse(503);
  const { synced } = openHost();
  const [query] = queryClient.getQueryCache().getAll();
  await waitFor(() => expect(query?.state.status).toBe('error'));
  server.steer.always(request).work();
  serverIsBack();
  await synced();
});

test('a snapshot that is still being made at a sign-out is never sent', async () => {
  const late = holdReply('getJobSchedule');
  const { snapshots } = openHost();
  await waitFor(() => expect(server.sent('GET /job-schedules/')).toHaveLength(5));
  await late.answered;
  act(() => useAuthStore.setState(SIGNED_OUT));
  await late.deliver();
  expect(snapshots).toEqual([]);
});

test('reminders are cleared when the server hides the schedule, not when it is silent', async () => {
  const request = 'GET /job-targets/capabilities';
  server.steer.next(request).refuse(429);
  const { core } = openHost();
  const clearings = () => core.heard.filter(([name]) => name === 'reminder:clear').length;
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));
  expect([server.sent(request).length, clearings()]).toEqual([1, 0]);

  server.areas.jobs.offer({ schedule: { visible: false } });
  act(notifyJobTargetsChanged);
  await waitFor(() => expect(clearings()).toBe(1));
});

/** These were missed, and the main window hears of it. */
function miss(core: FakeCore, ids: string): void {
  const items = [...ids].map((id) => ({
    scheduleId: id,
    title: `${id} 面`,
    modeLine: '电话',
    when: '明天 10:00',
  }));
  core.answer('reminder:take-summary', () => ({ reason: 'missed' as const, items }));
  act(() => core.tell('reminder:summary'));
}

test('missed reminders are listed in one notice, which leaves with its user', async () => {
  const { core, router } = openHost();
  miss(core, 'abcdefg');
  await screen.findByText('你错过了 7 条面试提醒');
  expect(screen.getByText('还有 4 条').previousSibling?.textContent).toBe(
    '明天 10:00 c 面（电话）',
  );
  await press('看');
  expect(router.state.location.state).toEqual({ scheduleIntent: { openScheduleId: 'a' } });

  fireEvent.focus(window);
  await screen.findByText('还有 4 条');
  act(() => useAuthStore.setState(SIGNED_OUT));
  await waitFor(() => expect(screen.queryByText('还有 4 条')).toBeNull());
});

test('missed reminders wait for somebody who looks', async () => {
  const { core } = openHost();
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  onTestFinished(() => hasFocus.mockRestore());
  miss(core, 'a');
  const isTaken = () => core.heard.some(([name]) => name === 'reminder:take-summary');
  expect(isTaken()).toBe(false);
  fireEvent.focus(window);
  await screen.findByText('明天 10:00 a 面（电话）');
});

test('no notice calls a day “明天” that has come', async () => {
  const pass = stopTime();
  const { core } = openHost();
  miss(core, 'a');
  await screen.findByText('明天 10:00 a 面（电话）');
  core.answer('reminder:take-summary', () => null);
  await pass(11.9 * HOUR_MS);
  screen.getByText('明天 10:00 a 面（电话）');
  await pass(0.2 * HOUR_MS);
  await waitFor(() => expect(screen.queryByText('明天 10:00 a 面（电话）')).toBeNull());

  miss(core, 'b');
  await screen.findByText('明天 10:00 b 面（电话）');
  await pass(HOUR_MS);
  screen.getByText('明天 10:00 b 面（电话）');
});

test('a card’s button leads to its round, or into its practice, but not without a login', async () => {
  const { core, router } = openHost();
  const click = (action: OpenRound['action']) =>
    act(() => core.tell('reminder:open-entry', { scheduleId: TOMORROW, action }));
  click('checklist');
  await waitFor(() =>
    expect(router.state.location.state).toEqual({ scheduleIntent: { openScheduleId: TOMORROW } }),
  );
  click('practice');
  await waitFor(() => expect(router.state.location.pathname).toBe('/practice'));
  expect(router.state.location.state).toMatchObject({ fromReminder: true });

  act(() => useAuthStore.setState(SIGNED_OUT));
  click('open');
  expect(router.state.location.pathname).toBe('/practice');
});

test('starting with the computer is offered once', async () => {
  const { synced } = openHost();
  await synced();
  act(notifySavedWithReminders);
  await press('先不用');
  const { app, reminders } = usePreferencesStore.getState();
  expect([app.autoLaunch, reminders.autoLaunchAsked]).toEqual([false, true]);
  await waitFor(() => expect(screen.queryByText('先不用')).toBeNull());
  act(notifySavedWithReminders);
  expect(screen.queryByText('先不用')).toBeNull();
});

const HELD = '半夏科技 · 前端架构师 · HR 初面 · 用时 35 分钟';

/** The interview of a round ends while nobody looks at the main window, and then somebody does. */
async function comeFromInterview(id = roundId('HR 初面'), heading: string | RegExp = HELD) {
  const pass = stopTime();
  const { core, router, synced } = openHost();
  await synced();
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  onTestFinished(() => hasFocus.mockRestore());
  const ownerId = useAuthStore.getState().user?.id ?? '';
  writeScheduleLiveMarker(localStorage, id, ownerId, Date.now());
  core.tell('interview:active', { active: true });
  core.tell('interview:active', { active: false });
  await pass(1500);
  expect(screen.queryByText('这一轮怎么样？')).toBeNull();

  fireEvent.focus(window);
  await screen.findByText(heading);
  return router;
}

test('after a round’s interview its result is asked for, once somebody looks', async () => {
  await comeFromInterview();
  await press('通过');
  await userEvent.type(screen.getByLabelText(/^一句话/), '  ');
  await userEvent.click(screen.getByLabelText(/^下一步/));
  await userEvent.paste('字'.repeat(101));
  server.steer.next('POST /job-schedules/{id}/result').refuse(500);
  await press('保存');
  await screen.findByText('保存失败，请重试');
  await press('保存');
  await screen.findByText('已记下');
  const nextStep = '字'.repeat(100);
  const saved = { status: 'DONE', result: 'PASSED', resultNote: null, nextStep };
  expect(server.sent('POST')).toEqual([saved, saved]);
});

test.each([
  ['等结果', 'is to begin', 'SCHEDULED', 'PENDING', MINUTE_MS],
  ['等结果', 'has begun', 'DONE', 'PENDING', -MINUTE_MS],
  ['我放弃了', 'is to begin', 'DONE', 'WITHDRAWN', MINUTE_MS],
])('%s makes a round that %s %s', async (answer, _, status, result, inMs) => {
  await api.updateJobSchedule(TOMORROW, { startAt: new Date(Date.now() + inMs).toISOString() });
  await comeFromInterview(TOMORROW, /二面 · 技术面$/);
  await press(answer);
  await userEvent.type(screen.getByLabelText(/^一句话/), '能听清');
  await press('保存');
  await screen.findByText('已记下');
  const saved = { status, result, resultNote: '能听清' };
  expect(await api.getJobSchedule(TOMORROW)).toMatchObject(saved);
});

test.each([
  ['查看', /^\/history\//],
  ['约三面 →', /^\/jobs$/],
])('%s takes along what was answered, and waits until it is saved', async (way, path) => {
  const router = await comeFromInterview();
  const request = 'POST /job-schedules/{id}/result';
  await press('通过');
  await userEvent.type(screen.getByLabelText(/^一句话/), '聊了薪资');
  server.steer.next(request).refuse(500);
  await press(way);
  await screen.findByText('保存失败，请重试');
  expect([
    screen.getByLabelText<HTMLInputElement>(/^一句话/).value,
    router.state.location.pathname,
  ]).toEqual(['聊了薪资', '/']);

  await press(way);
  await waitFor(() => expect(router.state.location.pathname).toMatch(path));
  expect(await api.getJobSchedule(roundId('HR 初面'))).toMatchObject({
    status: 'DONE',
    result: 'PASSED',
    resultNote: '聊了薪资',
  });
});

test('the next round can be booked before anybody knows which one it is', async () => {
  const { jobTargetId } = await api.getJobSchedule(roundId('HR 初面'));
  holdReply('listPendingJobScheduleResults');
  const router = await comeFromInterview();
  await press('约下一轮');
  const scheduleIntent = { newRound: { jobTargetId } };
  await waitFor(() => expect(router.state.location.state).toEqual({ scheduleIntent }));
});

test('a way on needs no server while nothing is answered, and no way out drops an answer unasked', async () => {
  const router = await comeFromInterview();
  await userEvent.type(screen.getByLabelText(/^一句话/), '聊了薪资');
  await userEvent.keyboard('{Escape}');
  await press('继续填写');
  await press('以后再填');
  await press('继续填写');
  await userEvent.clear(screen.getByLabelText(/^一句话/));
  await press('查看');
  await waitFor(() => expect(router.state.location.pathname).toMatch(/^\/history\//));
  expect(server.sent('POST')).toEqual([]);
});

test('an answer that was begun comes up again after an expired login', async () => {
  await comeFromInterview();
  await userEvent.type(screen.getByLabelText(/^一句话/), '聊了薪资');
  const { token, user } = useAuthStore.getState();
  act(() => useAuthStore.setState(SIGNED_OUT));
  expect(screen.queryByText('这一轮怎么样？')).toBeNull();
  act(() => useAuthStore.setState({ token, user, isLoggedIn: true }));
  await screen.findByDisplayValue('聊了薪资');
  await press('以后再填');
  await press('放弃');
  await waitFor(() => expect(screen.queryByText('这一轮怎么样？')).toBeNull());
});

test('a card offers to prepare, and from an hour before to go in', async () => {
  const core = new FakeCore();
  const texts = { badge: '明天', timeRange: '全天', title: '星河', modeLine: '', prepLine: null };
  const card = { ...texts, scheduleId: 'a', hasMeeting: false, near: false };
  const buttons = () => screen.getAllByRole('button').map(({ textContent }) => textContent);
  core.answer('reminder:card', () => card);
  openPage([{ path: '/', element: <ReminderCard /> }]);
  await screen.findByText('星河');
  expect(buttons()).toEqual(['', '先练一场', '看准备清单', '知道了']);

  act(() => core.tell('reminder:card-changed', { ...card, near: true }));
  expect(buttons()).toEqual(['', '开始面试', '5 分钟后']);
  await press('5 分钟后');
  expect(core.heard.at(-1)).toEqual(['reminder:card-action', 'snooze']);
});
