import { EventEmitter } from 'node:events';
import { type BrowserWindow, ipcMain } from 'electron';
import { beforeAll, expect, test, vi } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { askFloatingToConfirmQuit, listenForQuitAnswers } from './floating-quit-question';

vi.mock('electron', () => ({ ipcMain: new EventEmitter() }));
beforeAll(listenForQuitAnswers);

/** A floating window whose page hears questions and answers when the test wants it to. */
class Floating extends EventEmitter {
  readonly heard: [name: string, id: string][] = [];
  readonly webContents = Object.assign(new EventEmitter(), {
    mainFrame: {},
    isDestroyed: () => false,
    isCrashed: () => false,
    isLoadingMainFrame: () => this.loading,
    send: (name: string, { id }: { id: string }) => this.heard.push([name, id]),
  });
  visible = false;
  loading = false;

  isDestroyed = () => false;
  isVisible = () => this.visible;
  show = () => {
    this.visible = true;
  };
  focus = () => {};

  says(name: string, message: Record<string, unknown> = {}): void {
    const { webContents } = this;
    const id = this.heard.at(-1)?.[1];
    const event = { sender: webContents, senderFrame: webContents.mainFrame };
    ipcMain.emit(name, event, { id, ...message });
  }
}

function ask(floating = new Floating()) {
  const clock = new FakeClock();
  const outcome: { answer?: boolean | undefined } = {};
  const window = floating as unknown as BrowserWindow;
  void askFloatingToConfirmQuit(window, clock).then((answer) => {
    outcome.answer = answer;
  });
  return { floating, clock, outcome };
}

test('the question comes to the front and waits for as long as the user thinks', async () => {
  const { floating, clock, outcome } = ask();
  expect(floating.visible).toBe(true);

  floating.says('quit:confirm-shown');
  await clock.advance(3_600_000);
  expect(outcome).toEqual({});

  floating.says('quit:answer', { end: true });
  await clock.advance(0);
  expect(outcome).toEqual({ answer: true });
  expect([clock.waiting, floating.eventNames(), floating.webContents.eventNames()]).toEqual([
    0,
    [],
    [],
  ]);
});

test('only a plain yes ends an interview', async () => {
  const { floating, clock, outcome } = ask();
  floating.says('quit:answer', { end: 'true' });
  await clock.advance(0);
  expect(outcome).toEqual({ answer: false });
});

test('answers to another question, or from another window, count for nothing', async () => {
  const { floating, clock, outcome } = ask();
  const id = floating.heard[0]?.[1];
  floating.says('quit:answer', { id: 'an older one', end: true });
  new Floating().says('quit:answer', { id, end: true });
  await clock.advance(0);
  expect(outcome).toEqual({});
});

test('a page that shows nothing within 1.5 seconds is told to forget the question', async () => {
  const { floating, clock, outcome } = ask();
  await clock.advance(1500);
  const [[, id] = []] = floating.heard;
  expect(floating.heard).toEqual([
    ['quit:confirm', id],
    ['quit:withdraw', id],
  ]);
  expect(outcome).toEqual({ answer: undefined });
});

test.each([
  ['crashes', 'render-process-gone'],
  ['is loaded anew', 'did-finish-load'],
])('a page that %s over the question gives no answer', async (_what, event) => {
  const { floating, clock, outcome } = ask();
  floating.says('quit:confirm-shown');
  floating.webContents.emit(event);
  await clock.advance(0);
  expect(outcome).toHaveProperty('answer', undefined);
});

test('a page that has not loaded is not asked', async () => {
  const loading = new Floating();
  loading.loading = true;
  const { clock, outcome } = ask(loading);
  await clock.advance(0);
  expect(outcome).toHaveProperty('answer', undefined);
  expect(loading.heard).toEqual([]);
});
