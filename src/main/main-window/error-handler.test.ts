/*
 * Drives `setupErrorHandlers` through a fake window and page that are plain event emitters, and
 * checks what the user and the page get out of it. Dialogs, quitting, reports and reloads all
 * write to the one list `shell.done`, so a single comparison covers both what happened and its
 * order. A test sets the buttons and the window's place in `shell`, emits an event, lets `settle`
 * run the timers and promises, and then reads the list. Window and page are new for each test,
 * while the interview state and the process hooks live in modules and outlast them.
 */
import { EventEmitter } from 'node:events';
import type { BrowserWindow } from 'electron';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setInterviewActive } from '../activity/interview-state';
import { noteMainWindow } from '../bridge/open-windows';
import { setupErrorHandlers } from './error-handler';

const shell = vi.hoisted(() => ({
  /** What happened, in order. */
  done: [] as unknown[],
  /** The button that the user presses in the next dialog. */
  pressed: 0,
  /** Where the main window is. */
  mainWindow: 'on screen' as 'on screen' | 'minimized' | 'hidden',
  /** The user is asked before an interview ends, and may stay. */
  staysForInterview: false,
}));

vi.mock('electron', async () => {
  const { EventEmitter } = await import('node:events');
  return {
    app: new EventEmitter(),
    BrowserWindow: { getAllWindows: () => [] },
    dialog: {
      // Electron takes the options alone or after a parent window. Popping the last argument finds
      // the options either way, and nothing left over means that the box had no parent, which adds
      // an entry that no expected list contains.
      async showMessageBox(...args: unknown[]) {
        const { title, buttons } = args.pop() as { title: string; buttons: string[] };
        if (args.length === 0) shell.done.push('a box of its own');
        shell.done.push(title, buttons[shell.pressed]);
        return { response: shell.pressed };
      },
    },
  };
});
vi.mock('../quit/quit', () => ({
  // The answer is written to the list, and `isAppQuitting` below reads it back from there. So
  // after "quit" no reload may follow, while after "stay" the handler goes on to reload. Emptying
  // the list also ends the quitting.
  requestQuit: async () => shell.done.push(shell.staysForInterview ? 'stay' : 'quit'),
}));
vi.mock('../activity/quitting', () => ({
  isAppQuitting: () => shell.done.includes('quit'),
}));
vi.mock('../reports/report-error', () => ({
  reportError: ({ kind, message }: { kind: string; message: string }) =>
    shell.done.push(`${kind}: ${message}`),
  reportException: (kind: string, error: Error) => shell.done.push(`${kind}: ${error.message}`),
}));

class Page extends EventEmitter {
  isDestroyed = () => false;
  isCrashed = () => false;
  reload = () => shell.done.push('reload');
  forcefullyCrashRenderer = () => {
    shell.done.push('end the hung process');
    // The end of the process is announced only after the call has returned, as an event from
    // another process would be.
    queueMicrotask(() => this.end('crashed'));
  };
  end(reason: string): void {
    this.emit('render-process-gone', {}, { reason, exitCode: 9 });
  }
}

let page: Page;
let window: BrowserWindow;
// The count of revivals and the state of a hang belong to one call of `setupErrorHandlers`, so a
// new window for each test starts them afresh.
beforeEach(() => {
  vi.useFakeTimers();
  shell.done = [];
  shell.pressed = 0;
  shell.staysForInterview = false;
  shell.mainWindow = 'on screen';
  page = new Page();
  window = Object.assign(new EventEmitter(), {
    webContents: page,
    isDestroyed: () => false,
    isVisible: () => shell.mainWindow === 'on screen',
    isMinimized: () => shell.mainWindow === 'minimized',
    // The place changes before the event goes out, because the handler looks at the window again
    // while the event is being delivered.
    show() {
      shell.mainWindow = 'on screen';
      window.emit('show');
    },
  }) as unknown as BrowserWindow;
  noteMainWindow(window);
  setupErrorHandlers(window);
});
// The interview state isn't renewed with the window, so a test that left it active would change
// what the next one sees.
afterEach(() => {
  setInterviewActive(false);
  vi.useRealTimers().restoreAllMocks();
});

const QUESTION = ['Quorvel 遇到了问题', '重新加载', 'reload'];

/** Lets the dialog be answered and its consequences follow. */
const settle = () => vi.runAllTimersAsync();

// Button 0 of the crash dialog reloads and button 1 quits. Running out of memory reloads without a
// dialog, and a clean exit is neither reported nor followed by anything.
test.each([
  ['clean-exit', 0, []],
  ['oom', 0, ['renderer_crashed: renderer oom', 'reload']],
  [
    'crashed',
    0,
    ['renderer_crashed: renderer crashed', 'Quorvel 遇到了问题', '重新加载', 'reload'],
  ],
  ['killed', 1, ['renderer_crashed: renderer killed', 'Quorvel 遇到了问题', '退出', 'quit']],
])('a page that ends by "%s", button %d', async (reason, pressed, done) => {
  shell.pressed = pressed;
  page.end(reason);
  await settle();
  expect(shell.done).toEqual(done);
});

test('a page that runs out of memory at every load is given up without a question', async () => {
  for (let deaths = 1; deaths <= 5; deaths++) {
    page.end('oom');
    await settle();
  }
  // Five deaths give five reports, which the filter drops, but only three reloads: from the fourth
  // death on, reviving no longer counts as worthwhile.
  expect(shell.done.filter((done) => done !== 'renderer_crashed: renderer oom')).toEqual([
    'reload',
    'reload',
    'reload',
  ]);
});

test('whoever stays for a live interview gets the crashed page back', async () => {
  shell.pressed = 1;
  shell.staysForInterview = true;
  page.end('crashed');
  await settle();
  expect(shell.done.slice(-3)).toEqual(['退出', 'stay', 'reload']);
});

test('a hung page is left alone, or replaced without a second dialog', async () => {
  shell.pressed = 0;
  window.emit('unresponsive');
  // This second event arrives while the first question is still open, so the list below holds one
  // dialog, not two.
  window.emit('unresponsive');
  await settle();
  expect(shell.done).toEqual(['应用无响应', '等待']);

  shell.done = [];
  shell.pressed = 1;
  window.emit('unresponsive');
  await settle();
  // There is no "renderer_crashed" here: the handler ended the process itself and takes its end as
  // the cue to reload.
  expect(shell.done).toEqual(['应用无响应', '重新加载', 'end the hung process', 'reload']);

  shell.done = [];
  // The earlier replacement must not swallow a later, real crash. The reload is missing from the
  // list because it waits for a timer and nothing settles here.
  page.end('oom');
  expect(shell.done).toEqual(['renderer_crashed: renderer oom']);
});

test('during an interview a page out of sight comes back unasked, unless it dies of every load', async () => {
  // Marks the window as once shown. Otherwise the handler would bring it up itself after the
  // fourth death.
  window.show();
  shell.mainWindow = 'minimized';
  setInterviewActive(true);
  window.emit('unresponsive');
  for (let deaths = 1; deaths <= 4; deaths++) {
    page.end('crashed');
    await settle();
  }
  const died = 'renderer_crashed: renderer crashed';
  // Three deaths are answered with a reload each. The fourth is only reported, and its question
  // waits. The hang before them left no trace, as nobody is asked about a window out of sight.
  expect(shell.done).toEqual([died, 'reload', died, 'reload', died, 'reload', died]);

  shell.done = [];
  // The end of the interview alone isn't enough, since the window is still minimized. The question
  // comes with "restore", once both conditions hold.
  setInterviewActive(false);
  await settle();
  expect(shell.done).toEqual([]);
  shell.mainWindow = 'on screen';
  window.emit('restore');
  await settle();
  expect(shell.done).toEqual(QUESTION);
});

test.each([
  ['in the tray waits until it is back', true, []],
  ['that was never shown is shown for it', false, QUESTION],
])(
  'the question about a page that dies of every load in a window %s',
  async (_, wasShown, asked) => {
    if (wasShown) window.show();
    shell.mainWindow = 'hidden';
    window.emit('unresponsive');
    for (let deaths = 1; deaths <= 3; deaths++) {
      page.end('killed');
      await settle();
    }
    const died = 'renderer_crashed: renderer killed';
    expect(shell.done).toEqual([died, 'reload', died, 'reload', died, 'reload']);

    shell.done = [];
    page.end('killed');
    await settle();
    // A window that was never shown is brought up by the handler, whose "show" event then releases
    // the question at once. One that was shown before stays hidden, and the list ends with the
    // report.
    expect(shell.done).toEqual([died, ...asked]);
    // Whichever "show" releases the question also removes its listeners, so repeated showing can't
    // ask a second time.
    for (const event of ['show', 'hide', 'show']) {
      shell.mainWindow = event === 'show' ? 'on screen' : 'hidden';
      window.emit(event);
    }
    await settle();
    expect(shell.done).toEqual([died, ...QUESTION]);
  },
);

test('an error that nobody caught is reported once, without tokens in the log', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  // The test runner may listen for uncaught exceptions too. Taking the newest listener and calling
  // it directly keeps this error away from the others.
  const [hook] = process.listeners('uncaughtException').slice(-1);
  // `inspect` prints an error's own properties as well, so these headers would reach the log if
  // nothing replaced the token.
  const headers = { authorization: 'Bearer 0123456789abcdef' };
  hook?.(Object.assign(new Error('request failed'), { headers }), 'uncaughtException');

  expect(shell.done).toEqual(['main_uncaught: request failed']);
  expect(log.mock.calls).toEqual([
    ['Uncaught exception in main process:', expect.stringContaining('Bearer [token]')],
  ]);
  // The hooks belong to the process, not to a window. `beforeEach` has already installed them, so
  // another setup must leave the count as it is, or each error would be reported twice.
  const hooks = process.listenerCount('uncaughtException');
  setupErrorHandlers(window);
  expect(process.listenerCount('uncaughtException')).toBe(hooks);
});
