import { expect, test, vi } from 'vitest';
import { type TrayFacts, trayMenu } from './tray-menu';

const calm: TrayFacts = {
  platform: 'win32',
  privacyLine: '状态：截屏与共享时隐藏：开',
  interviewActive: false,
  update: undefined,
};

function openMenu(facts: Partial<TrayFacts>) {
  const actions = {
    showMain: vi.fn(),
    toggleFloating: vi.fn(),
    openPrivacy: vi.fn(),
    quit: vi.fn(),
  };
  const menu = trayMenu({ ...calm, ...facts }, actions);
  const click = (label: string) => {
    const { click } = menu.find((item) => item.label === label) ?? {};
    (click as () => void)();
  };
  return { texts: menu.map(({ label }) => label ?? '—'), click, actions };
}

test('the menu offers what is possible now', () => {
  expect(openMenu({}).texts).toEqual([
    '状态：截屏与共享时隐藏：开',
    '—',
    '显示主窗口',
    '隐私与权限…',
    '—',
    '退出 Quorvel 栖答',
  ]);
  const update = { version: '2.4.0', open: vi.fn() };
  expect(openMenu({ interviewActive: true, update }).texts).toEqual([
    '状态：截屏与共享时隐藏：开',
    '—',
    '显示主窗口',
    '显示 / 隐藏悬浮窗',
    '隐私与权限…',
    '—',
    '前往下载 v2.4.0',
    '—',
    '退出 Quorvel 栖答…',
  ]);
});

test('installing an update from the menu goes the way of quitting, which asks first', () => {
  const install = vi.fn();
  const { click, actions } = openMenu({
    platform: 'darwin',
    interviewActive: true,
    update: { version: '2.4.0', open: install },
  });

  click('重启安装新版 v2.4.0');

  expect(install).not.toHaveBeenCalled();
  expect(actions.quit).toHaveBeenCalledWith(install);
});
