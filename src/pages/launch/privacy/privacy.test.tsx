import { act, cleanup, fireEvent, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import type { ReactNode } from 'react';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { AudioState } from '#shared/audio/capture';
import { markRelaunchResume, peekRelaunchResume } from '#shared/permissions/relaunch-markers';
import type { PrivacyStatusInput } from '#shared/privacy/privacy-status';
import { fakePrivacy } from '#shared/privacy/testing/fake-privacy';
import { useUpdateStore } from '../../frame/stores/update-store';
import { FakeCore } from '../../frame/testing/fake-core';
import { openPage } from '../../frame/testing/open-page';
import { press } from '../../frame/testing/press';
import { signIn } from '../../frame/testing/sign-in';
import { RelaunchResume } from '../relaunch-resume';
import { MainWindowPrivacyStrip } from './main-window-privacy-strip';
import { PermissionCheckDialog } from './permission-check-dialog';
import { usePrivacyPreflight } from './privacy-preflight';
import { ScreenRelaunchBanner } from './relaunch-hints';
import { setSelfCheckOpen } from './screen-relaunch';

const DENIED = { granted: false, status: 'denied' } as const;

let core: FakeCore;
let computer: Partial<PrivacyStatusInput>;

beforeEach(() => {
  core = new FakeCore();
  computer = {};
  core.answer('privacy:status', () => fakePrivacy(computer));
});

const show = (element: ReactNode): void => openPage([{ path: '/', element }]);
const asked = (start: string) => core.heard.filter(([name]) => name.startsWith(start));
const comeBack = () => fireEvent.focus(window);

describe('the strip in the title bar', () => {
  test('asks before windows become visible to others, and not before they are hidden', async () => {
    show(<MainWindowPrivacyStrip />);
    await press(/^截屏与共享时隐藏窗口，已开启/);
    await press('截屏与共享时隐藏窗口', 'switch');
    await press('取消');
    expect(asked('prefs')).toEqual([]);

    await press('截屏与共享时隐藏窗口', 'switch');
    computer = { contentProtection: false };
    await press('确认关闭');
    await screen.findByRole('switch', { name: '截屏与共享时隐藏窗口', checked: false });
    await press('截屏与共享时隐藏窗口', 'switch');
    await press('主窗口置顶', 'switch');
    expect(asked('prefs').map(([, patch]) => patch)).toEqual([
      { app: { contentProtection: false } },
      { app: { contentProtection: true } },
      { app: { mainAlwaysOnTop: true } },
    ]);
  });

  test('follows what another window changes, and only shows during an interview', async () => {
    useUpdateStore.setState({ interviewActive: true });
    show(<MainWindowPrivacyStrip />);
    await press(/^麦克风/);
    expect(screen.getByRole('dialog').textContent).toContain('面试中请在悬浮窗里调整。');
    expect(screen.queryByRole('switch')).toBeNull();

    computer = { contentProtectionSupport: 'black-box' };
    core.tell('prefs:patch', {});
    await screen.findByText('1 项需要处理');
    await userEvent.keyboard('{Escape}');
    expect(screen.queryByRole('dialog')).toBeNull();
  });

  test('leads to the permission for the screen, and then to the restart', async () => {
    computer = { systemAudio: 'denied' };
    core.answer('permission:check', () => DENIED);
    show(<MainWindowPrivacyStrip />);
    await press(/^面试官声音/);
    await press('去授权');
    expect(asked('permission')).toEqual([
      ['permission:ask-screen'],
      ['permission:open-settings', 'screen'],
    ]);

    comeBack();
    core.answer('permission:relaunch', () => ({ ok: true }) as const);
    await press('重开 Quorvel');
    expect(peekRelaunchResume(localStorage, Date.now())).toBe(true);
  });
});

describe('the banner about the restart', () => {
  beforeEach(() => {
    const lastCaptureError = { permission: 'screen' };
    core.answer('audio:state', () => ({ lastCaptureError }) as AudioState);
    core.answer('permission:check', () => DENIED);
    vi.spyOn(console, 'warn').mockImplementation(() => {});
  });

  test('steps back behind the self-check, and is not shown to a later page', async () => {
    show(<ScreenRelaunchBanner />);
    await screen.findByText('已经打开开关了？重开一下才生效');
    act(() => setSelfCheckOpen(true));
    expect(screen.queryByRole('status')).toBeNull();

    cleanup();
    setSelfCheckOpen(false);
    core.heard.length = 0;
    show(<ScreenRelaunchBanner />);
    expect(core.heard).toEqual([]);
  });

  test.each([
    ['practice-active', 1, /^面试或模拟练习中不能重开/],
    ['frame-gone', 2, /^没能重开/],
  ] as const)('a restart refused as %s is asked for %i times', async (reason, times, notice) => {
    core.answer('permission:relaunch', () => ({ ok: false, reason }));
    show(<ScreenRelaunchBanner />);
    await press('重开 Quorvel');
    await screen.findByText(notice);
    expect(asked('permission:relaunch')).toHaveLength(times);
    expect(peekRelaunchResume(localStorage, Date.now())).toBe(false);
  });

  test('offers the restart again to who would rather go on with a form', async () => {
    core.answer('permission:relaunch', () => ({ ok: false, reason: 'user-stays' }) as const);
    show(<ScreenRelaunchBanner />);
    for (const times of [1, 2]) {
      await press('重开 Quorvel');
      await waitFor(() => expect(asked('permission:relaunch')).toHaveLength(times));
      await waitFor(() => expect(peekRelaunchResume(localStorage, Date.now())).toBe(false));
    }
    expect(screen.queryByText(/^没能重开/)).toBeNull();
  });
});

test('after a restart in the middle of a start, the launch page opens', async () => {
  markRelaunchResume(localStorage, Date.now());
  openPage([
    { path: '/', element: <RelaunchResume /> },
    { path: '/interview-config', element: 'launch page' },
  ]);
  expect(await screen.findByText('launch page')).toBeTruthy();
});

test('the check of permissions opens the settings where the system no longer asks', async () => {
  computer = { microphone: 'denied' };
  core.answer('permission:ask-microphone', () => DENIED);
  show(<PermissionCheckDialog onClose={() => {}} />);
  await press('去授权');
  expect(asked('permission:open-settings')).toEqual([['permission:open-settings', 'microphone']]);

  computer = {};
  comeBack();
  await screen.findByText('都已开启，可以开始面试了');
  expect(screen.queryByRole('button', { name: /去授权|切换设备/ })).toBeNull();
});

function SetUp({ proceed }: { proceed(): void }) {
  const { request, modal } = usePrivacyPreflight();
  return (
    <>
      <button type="button" onClick={() => request(proceed)}>
        练习
      </button>
      {modal}
    </>
  );
}

describe('before a spoken practice', () => {
  const proceed = vi.fn();
  beforeEach(() => {
    proceed.mockClear();
    signIn('lin');
    show(<SetUp proceed={proceed} />);
  });

  test('only the microphone counts', async () => {
    computer = { systemAudio: 'denied', contentProtectionSupport: 'black-box' };
    await press('练习');
    await waitFor(() => expect(proceed).toHaveBeenCalledOnce());
  });

  test('a missing one can be plugged in', async () => {
    computer = { microphoneDevice: 'missing' };
    await press('练习');
    const dialog = within(await screen.findByRole('dialog'));
    expect(dialog.getByText('有 1 项需要处理')).toBeTruthy();

    computer = { microphoneDevice: 'present' };
    await press('再试一次');
    await dialog.findByText('都处理好了');
    expect(proceed).not.toHaveBeenCalled();
    await press('开始');
    expect(proceed).toHaveBeenCalledOnce();
  });
});
