import { EventEmitter } from 'node:events';
import type { BrowserWindow } from 'electron';
import { expect, test, vi } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { reviveDeadPage, whenPageLoaded } from './floating-page';

vi.mock('electron', () => ({}));

function loadingWindow() {
  const story: string[] = [];
  const page = Object.assign(new EventEmitter(), {
    isDestroyed: () => false,
    isCrashed: () => false,
    isLoadingMainFrame: () => true,
    reload: () => story.push('reloaded'),
  });
  const window = { webContents: page, isDestroyed: () => false, close: () => story.push('closed') };
  return { window: window as unknown as BrowserWindow, page, story, clock: new FakeClock() };
}

test.each([
  ['did-finish-load', true],
  ['did-fail-load', false],
  ['destroyed', false],
  ['nothing', false],
])('a page that says "%s" within its time has loaded: %s', async (event, expected) => {
  const { window, page, clock } = loadingWindow();
  const loaded = whenPageLoaded(window, clock, 15_000);
  await clock.advance(14_999);
  page.emit(event);
  if (event === 'nothing') await clock.advance(1);
  expect([await loaded, page.eventNames(), clock.waiting]).toEqual([expected, [], 0]);
});

test('a dead page is loaded again, until it dies for the fourth time in a minute', async () => {
  const { window, page, story, clock } = loadingWindow();
  reviveDeadPage(window, clock);
  for (const livesMs of [60_000, 1000, 1000, 1000, 1000]) {
    page.emit('render-process-gone');
    await clock.advance(livesMs);
  }
  expect(story).toEqual(['reloaded', 'reloaded', 'reloaded', 'reloaded', 'closed']);
});
