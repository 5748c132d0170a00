import { EventEmitter } from 'node:events';
import { expect, test, vi } from 'vitest';
import { FakeClock } from '#shared/time/fake-clock';

const clock = new FakeClock();
const createFloatingWindow = vi.fn();
vi.doMock('electron', () => ({}));
vi.doMock('../time/system-clock', () => ({ systemClock: clock }));
vi.doMock('../floating/floating-close', () => ({ closeFloatingWindow: vi.fn() }));
vi.doMock('../floating/floating-page', () => ({ whenPageLoaded: async () => true }));
vi.doMock('../floating/floating-window', () => ({ createFloatingWindow }));
vi.doMock('../windows/main-window', () => ({}));
vi.doMock('../windows/main-window-lifecycle', () => ({ isAppQuitting: () => false }));
const { floatingPageListens, interviewWindows } = await import('./interview-windows');

test.each([
  ['its page listens', true],
  ['its page has kept silent for ten seconds', true],
  ['it is closed', false],
])('a start waits at a loaded floating window until %s', async (what, goesOn) => {
  const window = Object.assign(new EventEmitter(), { isDestroyed: () => !goesOn });
  createFloatingWindow.mockReturnValue(window);
  const opened = vi.fn();
  void interviewWindows.openFloating(() => {}).then(opened);
  await clock.advance(5000);
  expect(opened).not.toHaveBeenCalled();

  if (what === 'its page listens') floatingPageListens.raise();
  if (what === 'it is closed') window.emit('closed');
  await clock.advance(what.includes('silent') ? 5000 : 0);
  expect(opened).toHaveBeenCalledWith(goesOn);
});
