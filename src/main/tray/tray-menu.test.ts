import { expect, test, vi } from 'vitest';
import { type TrayFacts, trayMenu } from './tray-menu';

const calm: TrayFacts = {
  platform: 'win32',
  privacyLine: '状态：截屏与共享时隐藏：开',
  interviewActive: false,
  practiceActive: false,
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

const DURING_INTERVIEW = { interviewActive: true };

test.each([
  ['显示主窗口', {}, 'showMain'],
  ['隐私与权限…', {}, 'openPrivacy'],
  ['退出 Quorvel 栖答', {}, 'quit'],
  ['显示 / 隐藏悬浮窗', DURING_INTERVIEW, 'toggleFloating'],
  ['退出 Quorvel 栖答…', DURING_INTERVIEW, 'quit'],
] as const)('"%s" does what it says', (entry, facts, action) => {
  const { click, actions } = openMenu(facts);

  click(entry);

  const called = Object.entries(actions).filter(([, act]) => act.mock.calls.length > 0);
  expect(called.map(([name]) => name)).toEqual([action]);
});

test('the status stands first and quitting last, whatever is between them', () => {
  const { texts } = openMenu({ ...DURING_INTERVIEW, update: { version: '2.4.0', open: vi.fn() } });
  expect(texts.slice(0, 2)).toEqual([calm.privacyLine, '—']);
  expect(texts.slice(-2)).toEqual(['—', '退出 Quorvel 栖答…']);
});

test('without an interview or an update, the menu offers nothing for them', () => {
  expect(openMenu({}).texts.join()).not.toMatch(/悬浮窗|下载|安装/);
});

test('on Windows an update is downloaded, and the application runs on', () => {
  const download = vi.fn();
  const { click, actions } = openMenu({ update: { version: '2.4.0', open: download } });

  click('前往下载 v2.4.0');

  expect(download).toHaveBeenCalled();
  expect(actions.quit).not.toHaveBeenCalled();
});

test('on macOS an update is installed from the menu, but never during an interview or a practice', () => {
  const install = vi.fn();
  const facts = { platform: 'darwin', update: { version: '2.4.0', open: install } };

  openMenu(facts).click('重启安装新版 v2.4.0');

  expect(install).toHaveBeenCalledOnce();
  for (const occupied of [DURING_INTERVIEW, { practiceActive: true }])
    expect(openMenu({ ...facts, ...occupied }).texts.join()).not.toMatch(/安装/);
});
