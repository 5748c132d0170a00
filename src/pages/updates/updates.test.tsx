import { act, fireEvent, screen, waitFor } from '@testing-library/react';
import { beforeEach, describe, expect, test } from 'vitest';
import type { UpdateReply } from '#shared/updates/update-state';
import { formKey, keepForm } from '../frame/session/kept-forms';
import { type UpdateStore, useUpdateStore } from '../frame/stores/update-store';
import { FakeCore } from '../frame/testing/fake-core';
import { openPage } from '../frame/testing/open-page';
import { signIn } from '../frame/testing/sign-in';
import { stopTime } from '../frame/testing/stop-time';
import { AboutUpdatePanel } from './about/update-panel';
import { UpdateDialog } from './dialog/update-dialog';
import { ForcedUpdateOverlay } from './forced/overlay';
import { UpdatePill } from './update-pill';
import { UpdateStrips } from './update-strips';

const OK: UpdateReply = { ok: true };
const INFO = { version: '4.9.0', releaseNotes: '- 更快' };
const PROGRESS = { percent: 99.6, transferred: 2 ** 20, total: 2 ** 21, bytesPerSecond: 2048 };
const FORCED = { version: '5.0.0', minVersion: '5.0.0', reason: '', cta: '立即升级', source: '' };

let core: FakeCore;
let pass: (ms: number) => Promise<void>;

beforeEach(() => {
  core = new FakeCore();
  core.answer('app:version', () => '4.8.16');
  core.answer('update:install', () => OK);
  pass = stopTime();
});

const happens = (change: (store: UpdateStore) => void) =>
  act(() => change(useUpdateStore.getState()));
const click = (name: string) => fireEvent.click(screen.getByRole('button', { name }));
const asked = () => core.heard.filter(([name]) => name !== 'app:version');
const buttons = () =>
  screen
    .queryAllByRole('button')
    .map((button) => button.textContent)
    .filter(Boolean);

describe('the main window', () => {
  beforeEach(() => {
    const element = (
      <>
        <UpdatePill />
        <UpdateStrips />
        <UpdateDialog />
        <ForcedUpdateOverlay />
      </>
    );
    openPage([{ path: '/', element }]);
  });

  test('an update that came during an interview opens after it; "稍后" keeps it away for a day', async () => {
    happens((store) => store.setInterviewActive(true));
    happens((store) => store.onDownloaded(INFO));
    expect(document.body.textContent).toBe('');

    happens((store) => store.setInterviewActive(false));
    await screen.findByRole('dialog', { name: '新版 4.9.0 已准备好' });
    click('关闭升级提示（等价于稍后）');
    await waitFor(() => expect(buttons()).toEqual(['新版已就绪 · 重启安装']));
    expect(asked()).toEqual([['update:defer', { version: '4.9.0' }]]);

    await pass(24 * 3_600_000 - 60_000);
    expect(screen.queryByRole('status')).toBeNull();
    await pass(60_000);
    expect(screen.getByRole('status').textContent).toContain('新版 4.9.0 已下载完成');
  });

  test('nothing of an update shows in a practice, not even of one that is forced', async () => {
    happens((store) => store.onDownloaded(INFO));
    await screen.findByRole('dialog');
    happens((store) => store.setPracticeActive(true));
    expect(document.body.textContent).toBe('');
    happens((store) => store.onForced(FORCED));
    expect(document.body.textContent).toBe('');

    happens((store) => store.setPracticeActive(false));
    await screen.findByText('当前版本 4.8.16 不再支持');
  });

  test.each<[string, (store: UpdateStore) => void, string[], string[]]>([
    [
      '新版 4.9.0 可用',
      () => {},
      ['新版可用', '跳过此版本', '稍后', '立即下载'],
      ['update:download'],
    ],
    [
      '正在下载新版 4.9.0',
      (store) => store.onProgress(PROGRESS),
      ['新版下载中 100%', '跳过此版本', '后台下载'],
      [],
    ],
    [
      '新版 4.9.0 下载没完成',
      (store) => store.onError('reset', 'download'),
      ['下载没完成 · 点此重试', '跳过此版本', '稍后', '去官网下载', '重新下载'],
      ['update:download'],
    ],
    [
      '检查更新失败',
      (store) => store.onError('offline', 'check'),
      ['跳过此版本', '稍后', '去官网下载', '重新检查'],
      ['update:check'],
    ],
    [
      '新版本已经准备好，下载安装包更新',
      (store) =>
        store.onAvailable({
          ...INFO,
          manualDownloadUrl: 'https://a.example',
          windowsInstalled: true,
        }),
      ['新版可用', '跳过此版本', '稍后', '退出应用', '前往下载页'],
      ['app:open-link', 'https://a.example'],
    ],
  ])('the dialog "%s" and its main button', async (name, change, offered, request) => {
    happens((store) => store.onAvailable(INFO));
    happens(change);
    await screen.findByRole('dialog', { name });
    expect(buttons()).toEqual(offered);
    click(offered.at(-1) ?? '');
    expect(asked().flat()).toEqual(request);
  });

  test('a skipped version leaves the window alone, and the next one shows again', async () => {
    happens((store) => store.onDownloaded(INFO));
    click('跳过此版本');
    click('确认跳过');
    await waitFor(() => expect(buttons()).toEqual([]));

    happens((store) => store.onAvailable({ ...INFO, version: '4.9.1' }));
    await screen.findByRole('dialog', { name: '新版 4.9.1 可用' });
  });

  test('a forced update waits for the interview, offers a retry, and installs by itself', async () => {
    happens((store) => store.setInterviewActive(true));
    happens((store) => store.onForced(FORCED));
    happens((store) => store.onForcedDownloadFailed('stalled'));
    expect(document.body.textContent).toBe('面试结束后将更新到 5.0.0');

    happens((store) => store.setInterviewActive(false));
    await screen.findByText('当前版本 4.8.16 不再支持');
    expect(screen.getByRole('alert').textContent).toMatch(
      /^下载没有完成.*：quorvel.example\/download$/,
    );
    click('重试');

    happens((store) => store.onDownloaded({ ...INFO, version: '5.0.1' }));
    await pass(59_000);
    screen.getByText('将在 1 秒后自动重启更新');
    expect([buttons(), asked()]).toEqual([['退出', '立即升级'], [['update:retry-forced']]]);
    await pass(10_000);
    expect(asked()).toEqual([['update:retry-forced'], ['update:install']]);

    happens((store) => store.onError('refused', 'install'));
    happens((store) => store.onForcedDownloadFailed('error'));
    expect(buttons()).toEqual(['退出', '去官网下载', '重试']);
  });
});

test('only a forced update, which covers a form, keeps quitting from asking about it', () => {
  signIn('a');
  openPage([{ path: '/', element: <ForcedUpdateOverlay /> }]);
  keepForm(formKey('note', 'a'), { state: '带作品集', since: 'new token', holdsUnsaved: true });
  const asks = [core.asksBeforeQuit];
  happens((store) => store.onForced(FORCED));
  asks.push(core.asksBeforeQuit);
  happens((store) => store.setInterviewActive(true));
  expect([...asks, core.asksBeforeQuit]).toEqual([true, false, true]);
});

describe('the About page', () => {
  beforeEach(() =>
    openPage([{ path: '/', element: <AboutUpdatePanel runningVersion="4.8.16" /> }]),
  );

  test.each<[string, UpdateReply, ((store: UpdateStore) => void)?]>([
    ['当前已是最新版（4.8.16）', OK, (store) => store.onNotAvailable()],
    [
      '已检测到新版 4.9.0，正在下载…',
      OK,
      (store) => {
        store.onAvailable(INFO);
        store.onProgress(PROGRESS);
      },
    ],
    [
      '检查更新失败，请稍后重试',
      { ok: false, error: 'offline' },
      (store) => store.onError('offline'),
    ],
    ['检查超时，请稍后重试', OK],
  ])('a check ends in the one toast "%s"', async (toast, reply, outcome) => {
    core.answer('update:check', () => reply);
    click('检查更新');
    screen.getByText('正在检查更新…');
    if (outcome) {
      happens((store) => store.onChecking());
      happens(outcome);
    }
    await pass(15_000);

    const toasts = () => [...document.querySelectorAll('.ant-message-notice')];
    await waitFor(() => expect(toasts().map(({ textContent }) => textContent)).toEqual([toast]));
    expect(screen.queryByText('正在检查更新…')).toBeNull();
  });

  test('a version that must be replaced is not called the latest', () => {
    happens((store) => store.onForced(FORCED));
    screen.getByText('当前版本不再支持');
    happens((store) => store.onAvailable(INFO));
    screen.getByText('新版 4.9.0 可用');
  });
});
