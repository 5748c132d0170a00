import { EventEmitter } from 'node:events';
import { expect, test, vi } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';

const clock = new FakeClock();
const createFloatingWindow = vi.fn();
vi.doMock('electron', () => ({}));
vi.doMock('../time/system-clock', () => ({ systemClock: clock }));
vi.doMock('../floating/floating-close', () => ({ closeFloatingWindow: vi.fn() }));
vi.doMock('../floating/floating-page', () => ({ whenPageLoaded: async () => true }));
vi.doMock('../floating/floating-window', () => ({ createFloatingWindow }));
vi.doMock('../main-window/main-window', () => ({}));
vi.doMock('../bridge/open-windows', () => ({ getFloatingWindow: createFloatingWindow }));
const { noteFloatingPageListens, interviewWindows } = await import('./interview-windows');

function loadedWindow({ destroyed = false } = {}) {
  const window = Object.assign(new EventEmitter(), { isDestroyed: () => destroyed });
  createFloatingWindow.mockReturnValue(window);
  return window;
}

function open() {
  const opened = vi.fn();
  void interviewWindows.openFloating(() => {}).then(opened);
  return opened;
}

test.each([
  ['its page listens', true],
  ['its page has kept silent for ten seconds', true],
  ['it is closed', false],
])('a start waits at a loaded floating window until %s', async (what, goesOn) => {
  const window = loadedWindow({ destroyed: !goesOn });
  const opened = open();
  await clock.advance(5000);
  expect(opened).not.toHaveBeenCalled();

  if (what === 'its page listens') noteFloatingPageListens();
  if (what === 'it is closed') window.emit('closed');
  await clock.advance(what.includes('silent') ? 5000 : 0);
  expect(opened).toHaveBeenCalledWith(goesOn);
});

test('a start doesn’t wait at a window that was called up before it, and listens already', async () => {
  loadedWindow();
  noteFloatingPageListens();
  const opened = open();
  await clock.advance(0);
  expect(opened).toHaveBeenCalledWith(true);
});
