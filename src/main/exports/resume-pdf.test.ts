/*
 * Drives the résumé handler from request to file, with Electron's window, dialog and printing
 * replaced by mocks and a real temporary folder to save in. Each request registers the handler
 * anew and calls it as the page would. The tests cover a file that is replaced, requests that are
 * refused, steps that hang, and the other ways in which a save ends without a file.
 */
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BrowserWindow } from 'electron';
import { PDFDocument } from 'pdf-lib';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { signalSignOut } from '../activity/sign-out-signal';
import { noteMainWindow } from '../bridge/open-windows';
import { answerResumePdf } from './resume-pdf';

/**
 * Hoisted, because vitest moves the vi.mock factories above the imports and they use these
 * functions.
 */
const shell = vi.hoisted(() => ({
  handle: vi.fn(),
  load: vi.fn(),
  print: vi.fn(),
  destroy: vi.fn(),
  askWhere: vi.fn(),
}));

vi.mock('../bridge/trusted', () => ({ isTrustedSender: () => true }));
vi.mock('electron', () => ({
  ipcMain: { handle: shell.handle },
  dialog: { showSaveDialog: shell.askWhere },
  BrowserWindow: class {
    webContents = { setWindowOpenHandler() {}, on() {}, printToPDF: shell.print };
    loadURL = shell.load;
    destroy = shell.destroy;
    isDestroyed = () => false;
  },
}));

/**
 * The file name tries to climb out of its folder; the dialog must be offered plain 简历.pdf.
 */
const REQUEST = { parsedData: {}, title: '简历', fileName: '../简历' };
const mainPage = { mainFrame: {}, isDestroyed: () => false };

let folder: string;
let clock: FakeClock;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'resume-pdf-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  clock = new FakeClock();
  for (const call of Object.values(shell)) call.mockReset();
  // A real empty PDF, since the saved file is expected to carry a label that has to be written
  // into it.
  shell.print.mockImplementation(async () => (await PDFDocument.create()).save());
  shell.askWhere.mockResolvedValue({ filePath: join(folder, 'a.pdf') });
  noteMainWindow({ webContents: mainPage, isDestroyed: () => false } as unknown as BrowserWindow);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

/**
 * Takes the handler registered last, so each call can have its own producer code.
 */
async function ask(request: unknown = REQUEST, { from = mainPage, producerCode = 'Q-01' } = {}) {
  answerResumePdf({ producerCode, clock });
  return shell.handle.mock.lastCall?.[1]({ sender: from, senderFrame: from.mainFrame }, request);
}

test('an old file is replaced whole, and nothing else in its folder is touched', async () => {
  const path = join(folder, 'a.pdf');
  writeFileSync(path, 'old');
  writeFileSync(`${path}.tmp`, 'the user’s own');
  // A new inode shows that another file took the name, and that the old one wasn't written over in
  // place.
  const old = statSync(path).ino;

  expect(await ask()).toEqual({ saved: true });
  expect(shell.askWhere.mock.lastCall?.[1].defaultPath).toBe('简历.pdf');
  expect(readFileSync(path, 'latin1')).toMatch(/^%PDF.*\/AIGC </s);
  expect(statSync(path).ino).not.toBe(old);
  expect(readdirSync(folder).sort()).toEqual(['a.pdf', 'a.pdf.tmp']);
});

// 70,000 of these characters are 210,000 bytes in UTF-8, so a limit in bytes is met well before
// one in characters. JSON.stringify throws for the 1n.
test.each<[string, object]>([
  ['a list', { parsedData: [] }],
  ['too many bytes', { parsedData: { skills: ['长'.repeat(70_000)] } }],
  ['what JSON can’t hold', { parsedData: { basic: 1n } }],
  ['a long title', { title: 'a'.repeat(201) }],
  ['no name', { fileName: undefined }],
])('a request with %s prints nothing', async (_, wrong) => {
  expect(await ask({ ...REQUEST, ...wrong })).toEqual({ saved: false, error: 'INVALID_REQUEST' });
  expect(shell.load).not.toHaveBeenCalled();
});

test.each(['load', 'print'] as const)(
  'a %s that never ends is given up, with its window',
  async (step) => {
    // A promise that never settles, so nothing but the clock can end the step.
    shell[step].mockReturnValue(new Promise(() => {}));
    const reply = ask();
    // Exactly the time limit of the renderer, on a fake clock, so the test doesn't really wait.
    await clock.advance(20_000);
    expect(await reply).toEqual({ saved: false, error: 'RENDER_FAILED' });
    expect(shell.destroy).toHaveBeenCalledOnce();
  },
);

test('each other way of not saving has its answer, and leaves no file', async () => {
  const pointAt = (answer: object) => {
    shell.askWhere.mockResolvedValueOnce(answer);
    return ask();
  };
  // The sign-out comes while the dialog is open, and a valid path is chosen all the same.
  const signOutAndSave = () => {
    shell.askWhere.mockImplementationOnce(async () => {
      signalSignOut('forced');
      return { filePath: join(folder, 'a.pdf') };
    });
    return ask();
  };
  // A folder with something in it stands where the file should go, so the file can't take that
  // name.
  mkdirSync(join(folder, 'taken', 'by something'), { recursive: true });
  const replies = [
    await ask(REQUEST, { from: { ...mainPage, mainFrame: {} } }),
    await ask(REQUEST, { producerCode: 'Q 01' }),
    await pointAt({ canceled: true, filePath: '' }),
    await pointAt({ filePath: 'a.pdf' }),
    await pointAt({ filePath: join(folder, 'taken') }),
    await signOutAndSave(),
  ];
  const errors = [
    'FORBIDDEN',
    'LABEL_FAILED',
    undefined,
    'INVALID_PATH',
    'WRITE_FAILED',
    'WRITE_FAILED',
  ];
  // The cancelled dialog has no error; toEqual treats an undefined member like one that is absent.
  expect(replies).toEqual(errors.map((error) => ({ saved: false, error })));
  // No temporary file may be left either, after the failed write or after the sign-out.
  expect(readdirSync(folder)).toEqual(['taken']);
});
