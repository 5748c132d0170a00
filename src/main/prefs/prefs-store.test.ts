/*
 * Runs the store on a real `PrefsFile` in a fresh temporary folder, so what is checked is both the
 * record and the bytes on the disk. Delays pass only when a test advances the fake clock, but
 * patient writes are real disk work, which a test must await separately. Failures come from a
 * folder put in a file's place, or from a scanner mocked into `node:fs`. The store's two callbacks
 * end up in `told`, whose order and length show what was reported, and how often.
 */
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { defaultPrefsFor, type Prefs } from '#shared/prefs/prefs';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { PrefsFile } from './prefs-file';
import { PrefsStore } from './prefs-store';

/**
 * Vitest moves `vi.mock` above the imports, so the object its factory uses must be hoisted too.
 * Tests change its field later, and the mocked module sees that because it holds the same object.
 */
const scanner = vi.hoisted(() => ({ holdsForTries: 0 }));
vi.mock('node:fs', async (load) => {
  const { scanned } = await import('../files/testing/scanner');
  return scanned(await load(), scanner);
});

const defaults = defaultPrefsFor('darwin');

let folder: string;
let path: string;
let clock: FakeClock;
/** What the store told its owner. */
let told: string[];

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'prefs-'));
  // `user-data` doesn't exist yet, so the first write has to make the folder as well.
  path = join(folder, 'user-data', 'prefs.json');
  clock = new FakeClock();
  told = [];
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

afterEach(() => {
  // The object outlives a test, so a hold left in it would reach the next one.
  scanner.holdsForTries = 0;
  rmSync(folder, { recursive: true });
  vi.restoreAllMocks();
});

function startApplication(osAutoLaunch?: boolean, platform = 'darwin'): PrefsStore {
  const store = new PrefsStore({
    file: new PrefsFile(path, platform),
    platform,
    clock,
    osAutoLaunch: () => osAutoLaunch,
    onReadLate: ({ appearance }) => told.push(`read late: ${appearance.fontSize} px`),
    onWriteFailed: () => told.push('write failed'),
  });
  // The constructor reads nothing; the first `get` loads or creates the file. A lock therefore
  // counts at the start only when it is set before this call.
  store.get();
  return store;
}

function stored(): Prefs {
  return JSON.parse(readFileSync(path, 'utf8'));
}

function store(content: string): void {
  mkdirSync(join(path, '..'), { recursive: true });
  writeFileSync(path, content);
}

/** A folder in the file's place can't be read as a file, and can't be replaced by one. */
function lock(inTheWay = path): () => void {
  // A Buffer is truthy even when it is empty, so unlocking restores an empty file too; `undefined`
  // means that nothing was there, and nothing is put back.
  const content = existsSync(inTheWay) ? readFileSync(inTheWay) : undefined;
  rmSync(inTheWay, { force: true });
  mkdirSync(join(inTheWay, 'held'), { recursive: true });
  return () => {
    rmSync(inTheWay, { recursive: true });
    if (content) writeFileSync(inTheWay, content);
  };
}

test.each([undefined, '{"version": 1, "appea', ''])(
  'a file that holds %j begins anew',
  (content) => {
    if (content !== undefined) store(content);
    const prefs = startApplication(true).get();
    // The operating system's answer joins the record after the file is created, so `autoLaunch:
    // true` shows in the record and not on the disk.
    expect(stored()).toEqual(defaults);
    expect(prefs).toEqual({ ...defaults, app: { ...defaults.app, autoLaunch: true } });
  },
);

test('a file of the first shortcuts is brought up to date at once, any other is left alone', () => {
  store('{"app": {"keepInTray": false}}');
  startApplication();
  // Without `shortcutDefaults` the file counts as generation 1, and loading rewrites it
  // synchronously, so there is no clock to advance here.
  expect(stored().app).toEqual({
    ...defaults.app,
    keepInTray: false,
    shortcutNoticePending: true,
  });

  store('{"shortcutDefaults": 2}');
  startApplication();
  expect(stored()).toEqual({ shortcutDefaults: 2 });
});

test('a slider that moves writes the file once it rests', async () => {
  const prefs = startApplication();
  prefs.apply({ appearance: { fontSize: 16 } });
  // The second change comes at 100 ms and starts the 150 ms anew, so the write falls due at 250
  // ms: nothing is written at 249, and one more millisecond starts it.
  await clock.advance(100);
  prefs.apply({ appearance: { fontSize: 40 }, app: { keepInTray: false } });
  await clock.advance(149);
  expect(stored()).toEqual(defaults);
  await clock.advance(1);
  await vi.waitFor(() => expect(stored()).toEqual(prefs.get()));
  // The merge limits the size: 40 was asked for and 20 is kept.
  expect(prefs.get()).toMatchObject({ appearance: { fontSize: 20 }, app: { keepInTray: false } });
});

test('quitting right after a change still writes it', () => {
  const prefs = startApplication();
  prefs.apply({ audio: { inputLabel: 'USB' } });
  prefs.flush();
  expect(stored().audio.inputLabel).toBe('USB');
  expect(clock.waiting).toBe(0);
});

test('quitting while an earlier change is being written leaves the last one', async () => {
  const writes = vi.spyOn(PrefsFile.prototype, 'replace');
  const prefs = startApplication();
  // Each round starts a patient write without awaiting it, so both may still be under way when the
  // third change is flushed.
  for (const inputLabel of ['USB', 'Headset']) {
    prefs.apply({ audio: { inputLabel } });
    await clock.advance(150);
  }
  prefs.apply({ audio: { inputLabel: 'Built-in' } });
  prefs.flush();
  await Promise.all(writes.mock.results.map(({ value }) => value));
  // The flush goes through `replaceAtOnce`, so it isn't counted here. It raises the count of
  // urgent writes, and a patient write that finds the count changed removes its temporary file
  // instead of renaming it over the newer content.
  expect(writes).toHaveBeenCalledTimes(2);
  expect(stored().audio.inputLabel).toBe('Built-in');
  expect(readdirSync(join(path, '..'))).toEqual(['prefs.json']);
});

test('a change that could not be written is written on quitting', async () => {
  const prefs = startApplication();
  // Only the temporary file's place is blocked: the write fails, while `prefs.json` stays readable
  // for the check below.
  const unlock = lock(`${path}.tmp`);
  prefs.apply({ audio: { inputLabel: 'USB' } });
  await clock.advance(150);
  await vi.waitFor(() => expect(told).toEqual(['write failed']));
  expect(stored().audio.inputLabel).toBe(null);

  unlock();
  // The failed write left the store behind with a retry due in 5000 ms; flushing drops that timer
  // and writes now.
  prefs.flush();
  expect(stored().audio.inputLabel).toBe('USB');
});

test('a change that could not be written is tried again, and reported once', async () => {
  const writes = vi.spyOn(PrefsFile.prototype, 'replace');
  // Collects the promises anew at each call, so that later writes are included, and tolerates
  // those that reject.
  const settled = () => Promise.allSettled(writes.mock.results.map(({ value }) => value));
  const prefs = startApplication();
  const unlock = lock(`${path}.tmp`);
  prefs.apply({ audio: { inputLabel: 'USB' } });
  await clock.advance(150);
  await settled();
  await clock.advance(5000);
  // The write that fails just now doesn't put off a newer change.
  prefs.apply({ app: { keepInTray: false } });
  // The second write fails after the new change has set its 150 ms timer. The store must leave
  // that timer alone: putting 5000 ms in its place would make the last advance too short.
  await settled();
  expect([writes.mock.calls.length, told]).toEqual([2, ['write failed']]);

  unlock();
  await clock.advance(150);
  await settled();
  expect(stored()).toMatchObject({ audio: { inputLabel: 'USB' }, app: { keepInTray: false } });
  expect(clock.waiting).toBe(0);
});

test('on Windows, a scanner that holds every new file for half a second costs no change', async () => {
  const writes = vi.spyOn(PrefsFile.prototype, 'replace');
  const prefs = startApplication(undefined, 'win32');
  scanner.holdsForTries = 5;
  prefs.apply({ audio: { inputLabel: 'USB' } });
  // First the write delay, then the wait before another try. After a failure the store gives the
  // next write `TWO_SECONDS` in place of `A_MOMENT`, which is enough to outlast the hold.
  for (const waitMs of [150, 5000]) {
    await clock.advance(waitMs);
    await Promise.allSettled(writes.mock.results.map(({ value }) => value));
  }
  expect(stored().audio.inputLabel).toBe('USB');
  expect(readdirSync(join(path, '..'))).toEqual(['prefs.json']);
});

test('on Windows, quitting waits for a scanner that holds the last change', () => {
  const prefs = startApplication(undefined, 'win32');
  scanner.holdsForTries = 5;
  prefs.apply({ audio: { inputLabel: 'USB' } });
  // Nothing is awaited: the flush must return only after its retries have put the file in place.
  prefs.flush();
  expect(stored().audio.inputLabel).toBe('USB');
});

test('a file that is locked for a while keeps its content, and gets the changes made meanwhile', async () => {
  store(JSON.stringify({ ...defaults, appearance: { ...defaults.appearance, fontSize: 18 } }));
  const unlock = lock();
  const prefs = startApplication();
  prefs.apply({ app: { keepInTray: false } });
  prefs.apply({ app: { mainAlwaysOnTop: true } });
  // Tries fall due at 150, 5150 and 10150 ms. The first two fail within this advance and are
  // reported once; the third comes after unlocking.
  await clock.advance(10_000);
  expect(told).toEqual(['write failed']);
  const app = { ...defaults.app, keepInTray: false, mainAlwaysOnTop: true };
  // Until the file can be read, the changes lie on the defaults, so the stored size of 18 is still
  // missing.
  expect(prefs.get()).toEqual({ ...defaults, app });

  unlock();
  await clock.advance(5000);
  expect(told).toEqual(['write failed', 'read late: 18 px']);
  expect(prefs.get()).toMatchObject({ appearance: { fontSize: 18 }, app });
  expect(stored()).toEqual(prefs.get());
});

test('changes that are lost on quitting, since the file stays locked, are reported', () => {
  store(JSON.stringify(defaults));
  lock();
  const prefs = startApplication();
  prefs.flush();
  // With no changes waiting, nothing can be lost, so an unreadable file alone isn't reported.
  expect(told).toEqual([]);
  prefs.apply({ app: { keepInTray: false } });
  prefs.flush();
  expect(told).toEqual(['write failed']);
});

test('quitting joins the changes and the file as soon as that can be read', () => {
  store(JSON.stringify({ ...defaults, audio: { ...defaults.audio, inputLabel: 'USB' } }));
  const unlock = lock();
  const prefs = startApplication();
  prefs.apply({ app: { keepInTray: false } });
  unlock();
  // The flush reads the file again, lays the waiting change on top and writes the result, all
  // before it returns.
  prefs.flush();
  expect(stored()).toMatchObject({ audio: { inputLabel: 'USB' }, app: { keepInTray: false } });
});

test('nobody changes the preferences by changing what he was given, or what he gave', () => {
  const prefs = startApplication();
  const phrases = ['look here'];
  prefs.apply({ screenshot: { triggerPhrases: phrases } });
  // The store cloned the patch, so this reaches only the caller's own array; the record's array is
  // frozen, and its `push` throws.
  phrases.push('and there');
  expect(() => prefs.get().screenshot.triggerPhrases.push('no')).toThrow(TypeError);
  expect(prefs.get().screenshot.triggerPhrases).toEqual(['look here']);
});
