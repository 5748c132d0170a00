import { act, fireEvent, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import type { ReactNode } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { defaultPrefsFor, type Prefs } from '#shared/prefs/prefs';
import { fakePrivacy } from '#shared/privacy/testing/fake-privacy';
import { LOGIN } from '../../../stand-ins/server/seed';
import { newCue } from '../../../stand-ins/server/steering';
import { useAuthStore } from '../frame/session/auth-store';
import { usePreferencesStore } from '../frame/stores/preferences-store';
import { useUpdateStore } from '../frame/stores/update-store';
import { playBrowser } from '../frame/testing/browser';
import { FakeCore } from '../frame/testing/fake-core';
import { openPage } from '../frame/testing/open-page';
import { playServer } from '../frame/testing/server';
import { stopTime } from '../frame/testing/stop-time';
import { GuideProvider } from '../guides/index';
import { AppCard } from './cards/app-card';
import { CareerProfileCard } from './cards/career-card';
import { GuideCentre } from './cards/guide-centre';
import { ReminderSettings } from './cards/reminder-card';
import { ImproveServiceRow } from './privacy/improve-service-row';
import { InstallStatsConsentDialog } from './privacy/install-stats-consent-dialog';
import { PrivacySettingsSection } from './privacy/privacy-section';

const server = await playServer();

function open(card: ReactNode, prepare?: (core: FakeCore) => void, platform = 'win32'): FakeCore {
  playBrowser();
  const core = new FakeCore(platform);
  prepare?.(core);
  const { token, user } = server.steer.signIn(LOGIN.phone, 'this computer');
  useAuthStore.setState({ token, user, isLoggedIn: true });
  openPage([{ path: '/', element: <GuideProvider>{card}</GuideProvider> }]);
  return core;
}

const click = async (role: string, name: string | RegExp) =>
  userEvent.click(await screen.findByRole(role, { name }));
const isOn = (name: string | RegExp) =>
  screen.getByRole('switch', { name }).getAttribute('aria-checked') === 'true';
const told = (core: FakeCore, request: string) =>
  core.heard.filter(([name]) => name === request).map(([, first]) => first);
const sent = (request: string) =>
  server.log.filter((one) => one.request === request).map(({ body }) => body);

test('a career choice is taken back by choosing it again, a sub-track to its category', async () => {
  stopTime();
  open(<CareerProfileCard />);
  await waitFor(() => expect(screen.getByLabelText('校招')).toHaveProperty('disabled', false));
  for (const name of ['校招', '校招', '技术岗', '前端', '前端']) await click('radio', name);
  await click('button', '清空');

  await waitFor(() =>
    expect(sent('PATCH /user/career-profile')).toEqual(
      [
        { careerStage: 'CAMPUS' },
        { careerStage: null },
        ...['TECH', 'TECH_FRONTEND', 'TECH', null].map((roleTrack) => ({ roleTrack })),
      ].map((patch) => ({ ...patch, source: 'settings' })),
    ),
  );
  await screen.findByText('已保存');
});

test.each([
  ['both', null, 2],
  ['only the first', '产品岗', 1],
])(
  'of two quick career choices of which %s can’t be saved, the server’s stay',
  async (_, kept, told) => {
    const [first, second] = [newCue(), newCue()];
    server.steer.next('PATCH /user/career-profile').until(first).refuse(500);
    const next = server.steer.next('PATCH /user/career-profile').until(second);
    if (kept) next.work();
    else next.refuse(500);
    open(<CareerProfileCard />);
    await waitFor(() => expect(screen.getByLabelText('校招')).toHaveProperty('disabled', false));
    await click('radio', '校招');
    await click('radio', '产品岗');
    first.give();
    second.give();

    await waitFor(() => expect(screen.getAllByText('没保存上，请稍后再试')).toHaveLength(told));
    const chosen = () =>
      screen.getAllByRole<HTMLInputElement>('radio').filter((one) => one.checked);
    await waitFor(() =>
      expect(chosen().map((one) => one.closest('label')?.textContent ?? null)).toEqual(
        kept ? [kept] : [],
      ),
    );
    expect(screen.queryByText('已保存')).toBeNull();
  },
);

test('a stored track that is no text counts as none, and can be chosen anew', async () => {
  server.steer
    .next('GET /user/career-profile')
    .answer({ careerStage: 'CAMPUS', roleTrack: 7, careerProfileAskedAt: null });
  open(<CareerProfileCard />);
  await waitFor(() => expect(screen.getByLabelText('校招')).toHaveProperty('checked', true));
  await click('radio', '产品岗');
  await waitFor(() =>
    expect(sent('PATCH /user/career-profile')).toEqual([
      { roleTrack: 'PRODUCT', source: 'settings' },
    ]),
  );
});

test('the latency switch shows what the core holds, and off when that can’t be read', async () => {
  const LATENCY = /耗时/;
  const core = open(<AppCard />, (core) =>
    core.answer('prefs:read', () => defaultPrefsFor('win32')),
  );
  await click('switch', LATENCY);
  await screen.findByText('设置没保存成功，请检查网络后再试');
  expect(isOn(LATENCY)).toBe(true);
  expect(told(core, 'prefs:update')).toHaveLength(1);

  core.answer('prefs:read', () => Promise.reject(new Error('gone')));
  await click('switch', LATENCY);
  await click('switch', LATENCY);
  await waitFor(() => expect(isOn(LATENCY)).toBe(false));
  expect(told(core, 'prefs:update').at(-1)).toEqual({
    interview: { sttLatencyUpload: false, sttLatencyUploadUserSet: true },
  });
});

test('of two quick changes of the latency switch only the second is checked', async () => {
  const reads: ((prefs: Prefs) => void)[] = [];
  open(<AppCard />, (core) =>
    core.answer('prefs:read', () => new Promise((give) => reads.push(give))),
  );
  await click('switch', /耗时/);
  await click('switch', /耗时/);
  await act(async () => {
    for (const give of reads) give(defaultPrefsFor('win32'));
  });
  expect([reads.length, screen.queryByText(/没保存成功/)]).toEqual([2, null]);
});

test('a switch of the install statistics that the core refuses springs back', async () => {
  const core = open(<AppCard />, (core) => {
    core.answer('statistics:settings', () => ({ visible: true, on: false }));
    core.answer('statistics:switch', () => false);
  });
  await click('switch', '安装与使用统计');
  await waitFor(() => expect(told(core, 'statistics:settings')).toHaveLength(2));
  expect([told(core, 'statistics:switch'), isOn('安装与使用统计')]).toEqual([[true], false]);
});

test.each([
  ['new', '安装与使用统计', '同意', 'statistics:consent'],
  ['upgrade', '隐私政策更新了', '不同意', 'statistics:dismiss'],
] as const)(
  'consent (%s) is asked under “%s”, and one answer is sent',
  async (variant, title, button, request) => {
    const core = open(<InstallStatsConsentDialog />, (core) =>
      core.answer('statistics:prompt', () => ({ prompt: true, policyVersion: '7', variant })),
    );
    await screen.findByText(title);
    await userEvent.keyboard('{Escape}');
    await userEvent.dblClick(screen.getByRole('button', { name: button }));
    await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
    expect(told(core, request)).toEqual(['7']);
  },
);

test('during an interview the privacy items only show how they stand', async () => {
  const ways = { onOpenShortcuts() {}, onOpenData() {}, onOpenAbout() {} };
  open(<PrivacySettingsSection {...ways} />, (core) =>
    core.answer('privacy:status', () => fakePrivacy()),
  );
  const improve = await screen.findByRole('switch', { name: '帮助改进 Quorvel' });
  expect(screen.getAllByRole('switch').length).toBeGreaterThan(1);

  act(() => useUpdateStore.setState({ interviewActive: true }));
  expect(screen.getAllByRole('switch')).toEqual([improve]);
  expect(
    screen
      .getAllByRole('button')
      .slice(1)
      .map(({ textContent }) => textContent),
  ).toEqual(['重新检测', '修改', '去管理', '去看看']);
});

test('the improvement service is turned on only after its terms, and off at once', async () => {
  const IMPROVE = '帮助改进 Quorvel';
  const pass = stopTime();
  open(<ImproveServiceRow />);
  await click('switch', IMPROVE);
  await click('button', '先不打开');
  expect(sent('PUT /user/improve-service')).toEqual([]);

  await click('switch', IMPROVE);
  await click('button', '打开');
  await waitFor(() => expect(isOn(IMPROVE)).toBe(true));
  server.steer.next('DELETE /user/improve-service').refuse(500);
  await click('switch', IMPROVE);
  await screen.findByText('设置没保存，请稍后再试');
  expect(isOn(IMPROVE)).toBe(true);

  await click('switch', IMPROVE);
  await screen.findByText('已关闭，已抽取的片段会在 7 天内删除');
  expect([isOn(IMPROVE), screen.queryByText(/设置没保存/)]).toEqual([false, null]);
  await pass(3000);
  expect(screen.queryByText(/已抽取的片段会在 7 天内删除/)).toBeNull();
});

test('a leave to learn that the server has is shown, though its reply was lost', async () => {
  open(<ImproveServiceRow />);
  await click('switch', '帮助改进 Quorvel');
  server.steer.next('PUT /user/improve-service').dropReply();
  await click('button', '打开');
  await waitFor(() => expect(isOn('帮助改进 Quorvel')).toBe(true));
  expect(screen.queryByText('设置没保存，请稍后再试')).toBeNull();
});

test('the improvement service is read again when the network is back, and locked without one', async () => {
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  onTestFinished(() => online.mockRestore());
  const turn = (isOnline: boolean) => {
    online.mockReturnValue(isOnline);
    fireEvent(window, new Event(isOnline ? 'online' : 'offline'));
  };
  server.steer.next('GET /user/improve-service').refuse(503);
  open(<ImproveServiceRow />);
  await waitFor(() => expect(sent('GET /user/improve-service')).toHaveLength(1));
  turn(true);
  const control = await screen.findByRole('switch');
  turn(false);
  expect(control).toHaveProperty('disabled', true);
});

test('reminders keep between one and five offsets, and starting at login counts as asked', async () => {
  server.areas.jobs.offer({ schedule: { visible: true } });
  const core = open(<ReminderSettings />);
  const offsets = () => usePreferencesStore.getState().reminders.defaultOffsets;
  for (const name of ['提前 5 分钟', '提前 2 天']) {
    await click('button', /^添加|提醒时间/);
    await click('menuitem', name);
  }
  expect(offsets()).toEqual([2880, 1440, 60, 15, 5]);
  expect(screen.getAllByRole('button')).toHaveLength(5);

  for (const chip of screen.getAllByRole('button')) await userEvent.click(chip);
  expect(offsets()).toEqual([5]);

  await click('switch', '开机自动打开 Quorvel');
  expect(told(core, 'prefs:update').at(-1)).toEqual({
    app: { autoLaunch: true },
    reminders: { autoLaunchAsked: true },
  });
});

test('a reset forgets what the guides know but keeps them paused; resuming lifts both', async () => {
  open(<GuideCentre />);
  const preview = within(await screen.findByRole('listitem', { name: '悬浮窗速览' }));
  const live = within(screen.getByRole('listitem', { name: '悬浮窗实地引导' }));
  expect(live.queryByRole('switch')).toBeNull();
  const standing = () =>
    [preview.queryByText('不再提醒'), screen.queryByText(/^已暂停全部引导/)].map(Boolean);
  await userEvent.click(preview.getByRole('switch'));
  await click('button', '暂停全部引导');
  await click('button', '暂停');
  expect(standing()).toEqual([true, true]);

  await click('button', '重置引导进度');
  await click('button', '重置');
  expect(standing()).toEqual([false, true]);

  await userEvent.click(live.getByRole('button', { name: '现在看' }));
  await screen.findByText(/^面试时点悬浮窗右上角的「？」/);
  await userEvent.keyboard('{Escape}');

  await userEvent.click(preview.getByRole('switch'));
  await click('button', '全部恢复提醒');
  expect(standing()).toEqual([false, false]);
});
