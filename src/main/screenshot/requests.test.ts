import { beforeEach, expect, test, vi } from 'vitest';
import { defaultPrefsFor } from '#shared/prefs/prefs';
import { t } from '#shared/text/i18n';
import { setScreenshotContext } from './capture-context';
import { maybeAutoTrigger, setAutoTriggerInterviewActive } from './index';
import { answerScreenshotRequests } from './requests';

/** A machine that doesn't let its screen be captured, with a floating window on it. */
const { machine, floating } = vi.hoisted(() => {
  const machine = {
    handlers: new Map<string, (event: unknown) => unknown>(),
    isBlocked: false,
    hidesFloating: true,
    story: [] as unknown[],
    getSources: vi.fn(),
  };
  const floating = {
    visible: true,
    isDestroyed: () => false,
    isVisible: () => floating.visible,
    isFocused: () => true,
    focus: () => machine.story.push('focused'),
    hide: () => setVisible(false),
    showInactive: () => setVisible(true),
    moveTop() {},
    webContents: { mainFrame: {}, send: (...told: unknown[]) => machine.story.push(told) },
  };
  function setVisible(visible: boolean): void {
    floating.visible = visible;
    machine.story.push(`visible: ${visible}`);
  }
  return { machine, floating };
});

vi.mock('electron', () => {
  const size = { width: 800, height: 600 };
  const display = { id: 1, bounds: size, size, scaleFactor: 1 };
  return {
    app: { getPath: () => '', getAppPath: () => '' },
    ipcMain: { handle: machine.handlers.set.bind(machine.handlers) },
    desktopCapturer: { getSources: machine.getSources },
    screen: {
      getCursorScreenPoint: () => ({}),
      getDisplayNearestPoint: () => display,
      getAllDisplays: () => [display],
    },
  };
});
vi.mock('../config/load-config', () => ({ appConfig: {} }));
vi.mock('../knowledge/index', () => ({}));
vi.mock('../bridge/open-windows', () => ({ getFloatingWindow: () => floating }));
vi.mock('../prefs/prefs-bridge', () => ({
  getPrefs: () => ({
    screenshot: {
      ...defaultPrefsFor('darwin').screenshot,
      autoCaptureEnabled: true,
      hideFloatingDuringCapture: machine.hidesFloating,
    },
  }),
}));
vi.mock('./overlay-window', async (original) => ({
  ...(await original<object>()),
  openOverlayWindow: () => machine.story.push('overlay'),
}));
vi.mock('../permissions/permissions', () => ({
  checkPermission: () => ({ shouldBlock: machine.isBlocked }),
}));

answerScreenshotRequests();

const ask = (name: string) =>
  machine.handlers.get(`screenshot:${name}`)?.({
    sender: floating.webContents,
    senderFrame: floating.webContents.mainFrame,
  });

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
  Object.assign(machine, { isBlocked: false, hidesFloating: true, story: [] });
  floating.visible = true;
  machine.getSources.mockReset().mockRejectedValue(Object.assign(new Error(), { code: 'EIO' }));
  setScreenshotContext('token', 'interview');
});

test.each(['select-region', 'capture-full'])('%s needs an interview and the permission', (name) => {
  machine.isBlocked = true;
  const [code, message] = ['PERMISSION_DENIED', t('system.screenshot.permissionDenied')];
  expect(ask(name)).toEqual({ ok: false, error: message, code });
  setScreenshotContext(undefined, undefined);
  expect(ask(name)).toEqual({ ok: false, error: 'interview not active' });
  expect(machine.story).toEqual([['screenshot:error', { phase: 'capture', code, message }]]);
});

test.each(['select-region', 'capture-full'])('%s takes over from a countdown', (name) => {
  machine.hidesFloating = false;
  setAutoTriggerInterviewActive(true);
  maybeAutoTrigger('看屏幕');
  ask(name);
  setAutoTriggerInterviewActive(false);
  const requestId = expect.any(String);
  expect(machine.story.slice(0, 2)).toEqual([
    ['screenshot:countdown', { requestId, countdownMs: 2000, matchedPhrase: '看屏幕' }],
    ['screenshot:countdown-cancelled', { requestId }],
  ]);
});

const failure = [
  'screenshot:error',
  { requestId: expect.any(String), phase: 'capture', code: 'EIO', message: 'unknown' },
];

const away = ['visible: false', 'visible: true'];

test.each([
  ['comes back without the keyboard, which the press had brought', true, true, [...away, failure]],
  ['was never gone, as the user wants it', false, true, [failure]],
  ['stays hidden, as the user left it', true, false, [failure]],
])('after a failed capture the window %s', async (_what, hidesFloating, visible, story) => {
  machine.hidesFloating = hidesFloating;
  floating.visible = visible;
  expect(ask('capture-full')).toEqual({ ok: true });
  await expect.poll(() => machine.story).toEqual(story);
});

test('the next interview hears nothing of a capture that failed for the last one', async () => {
  ask('capture-full');
  setScreenshotContext('token', 'next');
  await expect.poll(() => machine.story).toEqual(away);
});
