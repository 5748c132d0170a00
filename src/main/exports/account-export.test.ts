import { randomUUID } from 'node:crypto';
import { EventEmitter } from 'node:events';
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BrowserWindow } from 'electron';
import { afterAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { bearer, Connection } from '#shared/api/connection';
import { exportEndpoints } from '#shared/endpoints/exports';
import type { AccountExportSaveRequest } from '#shared/history/account-export';
import { LOGIN } from '../../../stand-ins/server/seed';
import { startServer } from '../../../stand-ins/server/server';
import { noteMainWindow } from '../bridge/open-windows';
import { isPrivate } from '../files/testing/is-private';
import { systemClock } from '../time/system-clock';
import { answerAccountExport } from './account-export';
import { AccountExportTempJournal, temporaryName } from './account-export-temp';

const shell = vi.hoisted(() => ({ handlers: new Map(), askWhere: vi.fn() }));

vi.mock('electron', () => ({
  ipcMain: { handle: (name: string, handler: unknown) => shell.handlers.set(name, handler) },
  dialog: { showSaveDialog: shell.askWhere },
}));

/** What happens while a virus scanner holds the file, which it does for the first few tries. */
const scanner = vi.hoisted(() => ({ tries: 0, whileHeld: () => {} }));
vi.mock('node:fs/promises', async (load) => {
  const fs = await load<typeof import('node:fs/promises')>();
  return {
    ...fs,
    async rename(from: string, to: string) {
      if (to.endsWith('.zip') && scanner.tries-- > 0) {
        scanner.whileHeld();
        throw Object.assign(new Error('EBUSY'), { code: 'EBUSY' });
      }
      await fs.rename(from, to);
    },
  };
});

const STATE = 'GET /user/exports/{id}';

const server = await startServer();
afterAll(() => server.close());
const connect = (token: string) =>
  new Connection({ base: server.url, fetch, clock: systemClock, headers: bearer(token) });

const page = Object.assign(new EventEmitter(), {
  mainFrame: {},
  isDestroyed: () => false,
  send: vi.fn(),
});

let downloads: string;
let records: string;
let journal: AccountExportTempJournal;
let request: AccountExportSaveRequest;

beforeEach(async () => {
  const root = mkdtempSync(join(tmpdir(), 'account-export-'));
  onTestFinished(() => rmSync(root, { recursive: true }));
  downloads = join(root, 'downloads');
  records = join(root, 'account-export-temp');
  mkdirSync(downloads);
  journal = new AccountExportTempJournal(records);
  noteMainWindow({ webContents: page, isDestroyed: () => false } as unknown as BrowserWindow);
  shell.askWhere.mockReset().mockResolvedValue({ filePath: join(downloads, 'mine.zip') });

  server.steer.reset();
  const { token } = server.steer.signIn(LOGIN.phone, 'a'.repeat(64));
  const requestKey = randomUUID();
  const { id } = await connect(token).send(exportEndpoints.create(requestKey));
  server.areas.exports.finishPacking();
  request = { requestKey, jobId: id, token };
});

const startCore = () => answerAccountExport({ journal, server: connect });
const ask = async (name: string, sent?: unknown, sender: object = page) =>
  shell.handlers.get(name)({ sender, senderFrame: page.mainFrame }, sent);
const save = (differences = {}) => ask('export:account-data', { ...request, ...differences });
const files = () => [...readdirSync(downloads), ...readdirSync(records)];

/** Something happens once the temporary file and its record are there. */
function whileWriting(happen: () => unknown): void {
  const remember = journal.remember.bind(journal);
  vi.spyOn(journal, 'remember').mockImplementationOnce(async (...args) => {
    await remember(...args);
    await happen();
  });
}

/** The shell says "loading" of a change of route too. */
function navigate(to: { isSameDocument: boolean }): void {
  page.emit('did-start-loading');
  page.emit('did-start-navigation', { isMainFrame: true, ...to });
}

/** What a run leaves that is killed in the middle of the file. */
async function leaveHalfFile(): Promise<string> {
  const id = randomUUID();
  const path = join(downloads, temporaryName(id));
  writeFileSync(path, '');
  await journal.remember(id, path, statSync(path, { bigint: true }));
  writeFileSync(path, 'PK');
  return path;
}

test('the file has the bytes of the server and is private, also after a run that was killed', async () => {
  await leaveHalfFile();
  rmSync(await leaveHalfFile());
  writeFileSync(`${records}.tmp`, '{"v":1,"tempo');
  startCore();

  expect(await save({ jobId: '' })).toEqual({ saved: true });

  const [job, ...others] = server.areas.exports.jobs();
  expect(new Uint8Array(readFileSync(join(downloads, 'mine.zip')))).toEqual(job?.zip);
  expect(isPrivate(join(downloads, 'mine.zip'))).toBe(true);
  expect([files(), others]).toEqual([['mine.zip'], []]);
});

test.each<[string, () => Promise<unknown>]>([
  [
    'a stray file among the records',
    async () => {
      mkdirSync(records);
      writeFileSync(join(records, 'notes.txt'), '');
    },
  ],
  [
    'another file in the place of ours',
    async () => {
      const path = await leaveHalfFile();
      writeFileSync(join(downloads, 'theirs'), 'theirs');
      renameSync(join(downloads, 'theirs'), path);
    },
  ],
  [
    'a record that names a file of the user',
    async () => {
      const path = await leaveHalfFile();
      const record = join(records, readdirSync(records).join());
      renameSync(path, join(downloads, 'thesis.docx'));
      writeFileSync(
        record,
        readFileSync(record, 'utf8').replace(/\.quorvel-.*\.tmp/, 'thesis.docx'),
      );
    },
  ],
])('%s is left alone and blocks every save', async (_, prepare) => {
  await prepare();
  const before = files();
  startCore();
  await expect(save()).rejects.toThrow('EXPORT_TEMP_RECOVERY_REQUIRED');
  expect(files()).toEqual(before);
});

test.each<[string, () => unknown, string]>([
  ['a sign-out', () => ask('export:invalidate'), 'EXPORT_SCOPE_CHANGED'],
  ['a reload of the page', () => navigate({ isSameDocument: false }), 'EXPORT_SCOPE_CHANGED'],
  [
    'the end of the job',
    () => connect(request.token).send(exportEndpoints.cancel(request.jobId)),
    'EXPORT_FILE_CHANGED',
  ],
  [
    'a lost connection',
    () => {
      server.steer.always(STATE).cut();
      // The time for further tries is over at once.
      vi.spyOn(systemClock, 'now').mockReturnValueOnce(0);
    },
    'EXPORT_SAVE_FAILED',
  ],
])('%s during the write leaves the earlier file as it was', async (_, happen, code) => {
  writeFileSync(join(downloads, 'mine.zip'), 'earlier');
  startCore();
  whileWriting(happen);
  await expect(save()).rejects.toThrow(code);
  expect(files()).toEqual(['mine.zip']);
  expect(readFileSync(join(downloads, 'mine.zip'), 'utf8')).toBe('earlier');
});

test.each<[string, () => void]>([
  ['a change of route', () => navigate({ isSameDocument: true })],
  ['a request that fails once', () => server.steer.next(STATE).cut()],
  ['a server that restarts', () => server.steer.next(STATE).refuse(503)],
])('%s during the write does no harm', async (_, happen) => {
  startCore();
  whileWriting(happen);
  expect(await save()).toEqual({ saved: true });
});

test('a file that a scanner holds for a while is saved, unless its user signs out meanwhile', async () => {
  const onWindows = vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  onTestFinished(() => onWindows.mockRestore());
  startCore();
  scanner.tries = 5;
  expect(await save()).toEqual({ saved: true });
  expect(files()).toEqual(['mine.zip']);

  rmSync(join(downloads, 'mine.zip'));
  Object.assign(scanner, { tries: 1, whileHeld: () => void ask('export:invalidate') });
  await expect(save()).rejects.toThrow('EXPORT_SCOPE_CHANGED');
  expect(files()).toEqual([]);
});

test('a dialog that is left downloads nothing, and until then no other save begins', async () => {
  shell.askWhere.mockResolvedValue({ canceled: true, filePath: '' });
  startCore();
  const first = save();
  await expect(save()).rejects.toThrow('EXPORT_SAVE_IN_PROGRESS');
  expect(await first).toEqual({ saved: false });
  expect(server.log.filter(({ request }) => request.endsWith('/download'))).toEqual([]);
  expect(files()).toEqual([]);
});

test.each([
  [{ path: '/etc/passwd' }, 'EXPORT_REQUEST_INVALID'],
  [{ token: 'two words' }, 'EXPORT_REQUEST_INVALID'],
  [{ jobId: '../profile' }, 'EXPORT_PROTOCOL_INVALID'],
])('a request with %o is refused', async (differences, code) => {
  startCore();
  await expect(save(differences)).rejects.toThrow(code);
  expect(await save()).toEqual({ saved: true });
});

test('another window is refused, and a token that has run out signs nobody out', async () => {
  startCore();
  await expect(ask('export:account-data', request, {})).rejects.toThrow('EXPORT_SENDER_FORBIDDEN');
  server.steer.next(STATE).refuse(401);
  await expect(save()).rejects.toThrow('EXPORT_HTTP_401');
  expect(page.send).not.toHaveBeenCalled();
});
