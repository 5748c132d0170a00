import { createHash, randomBytes } from 'node:crypto';
import { lstatSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import * as v from 'valibot';
import { parseUrl } from '#shared/base/parse-url';
import { isCanonicalUuid } from '#shared/base/uuid';
import { flushFolder } from '../files/flush-folder';
import { TWO_SECONDS } from '../files/retry-while-busy';
import { writeFileAtomicallySync } from '../files/write-file-atomically';
import { systemClock } from '../time/system-clock';

const MAX_NATIVE_DURATION_SECONDS = 7 * 24 * 3600;
const MAX_ENTRIES = 50;
const MAX_FILE_BYTES = 256;

const QUARANTINE = 'quarantine';
const TEMPORARY_FILE = /^\.[0-9a-f-]{36}\.[0-9a-f]{16}\.tmp$/;
/** File managers leave these in every folder that they show. */
const SYSTEM_FILES = ['.ds_store', 'desktop.ini', 'thumbs.db'];

const Seconds = v.pipe(
  v.number(),
  v.integer(),
  v.minValue(0),
  v.maxValue(MAX_NATIVE_DURATION_SECONDS),
);

const RecordSchema = v.strictObject({
  v: v.literal(1),
  interviewId: v.custom<string>((id) => isCanonicalUuid(id) && id === id.toLowerCase()),
  ended: v.literal(true),
  nativeDurationSeconds: v.nullable(Seconds),
});

/** An end that the server hasn't confirmed yet. */
export interface NativeEndIntent {
  readonly interviewId: string;
  /** Null leaves the measuring to the server, which only a server-timed journal allows. */
  readonly nativeDurationSeconds: number | null;
}

export interface NativeEndJournal {
  /** By ascending id. Fails as a whole when anything in the folder is damaged. */
  load(): NativeEndIntent[];
  /** The end is on the storage device when this returns. */
  add(intent: NativeEndIntent): void;
  remove(interviewId: string): void;
  /** Moves what is damaged out of the way, and gives its names. */
  quarantine(): string[];
}

const invalid = (): Error => new Error('NATIVE_END_JOURNAL_INVALID');

export function normalizeNativeEndBase(apiBase: string): string {
  const url = parseUrl(apiBase);
  const isWeb = url?.protocol === 'http:' || url?.protocol === 'https:';
  if (!isWeb || url.username || url.password || url.search || url.hash) throw invalid();
  return url.href.replace(/\/$/, '');
}

/** The folder's name: ends of different servers or users never meet, and it names neither. */
export function nativeEndNamespace(apiBase: string, ownerId: string): string {
  if (!isCanonicalUuid(ownerId)) throw invalid();
  const scope = [normalizeNativeEndBase(apiBase), ownerId.toLowerCase(), 'NATIVE_END'];
  return createHash('sha256').update(JSON.stringify(scope)).digest('hex');
}

/**
 * Opens the ends of one user on one server, a small file for each. Everything is synchronous: an
 * end is written at moments after which the process may be gone.
 */
export function fileNativeEndJournal(
  root: string,
  scope: { apiBase: string; ownerId: string },
  { serverTimed = false } = {},
): NativeEndJournal {
  const folder = join(root, nativeEndNamespace(scope.apiBase, scope.ownerId));
  makeFolder(folder);

  const isSound = (record: unknown): record is NativeEndIntent =>
    v.is(RecordSchema, record) && (serverTimed || record.nativeDurationSeconds !== null);

  function entries(): string[] {
    checkFolder(folder);
    return readdirSync(folder).filter(isEntry).sort();
  }

  function read(name: string): NativeEndIntent | undefined {
    const record = readSmallJson(join(folder, name));
    if (!isSound(record) || name !== fileNameOf(record.interviewId)) return undefined;
    return { interviewId: record.interviewId, nativeDurationSeconds: record.nativeDurationSeconds };
  }

  function load(): NativeEndIntent[] {
    const names = entries();
    if (names.length > MAX_ENTRIES) throw invalid();
    const intents = names.flatMap((name) => read(name) ?? []);
    if (intents.length < names.length) throw invalid();
    return intents;
  }

  function add({ interviewId: givenId, nativeDurationSeconds }: NativeEndIntent): void {
    const interviewId = givenId.toLowerCase();
    const record = { v: 1, interviewId, ended: true, nativeDurationSeconds };
    if (!isSound(record)) throw invalid();
    const known = load();
    const earlier = known.find((intent) => intent.interviewId === interviewId);
    if (earlier?.nativeDurationSeconds === nativeDurationSeconds) return;
    if (earlier) throw invalid();
    if (known.length >= MAX_ENTRIES) throw new Error('NATIVE_END_JOURNAL_FULL');

    const path = join(folder, fileNameOf(interviewId));
    const body = JSON.stringify(record);
    const temporaryPath = join(folder, `.${interviewId}.${randomHex(8)}.tmp`);
    writeFileAtomicallySync(path, body, { mode: 0o600, temporaryPath, patience: TWO_SECONDS });
    flushFolder(folder);
    if (readFileSync(path, 'utf8') !== body) throw invalid();
  }

  function remove(interviewId: string): void {
    if (!isCanonicalUuid(interviewId)) throw invalid();
    rmSync(join(folder, fileNameOf(interviewId.toLowerCase())), { force: true });
  }

  function quarantine(): string[] {
    const damaged = entries().filter((name) => !read(name));
    if (damaged.length > 0) makeFolder(join(folder, QUARANTINE));
    for (const name of damaged) {
      const newName = `${systemClock.now()}-${randomHex(4)}-${name}`;
      renameSync(join(folder, name), join(folder, QUARANTINE, newName));
    }
    return damaged;
  }

  return { load, add, remove, quarantine };
}

const fileNameOf = (interviewId: string): string => `${interviewId}.end`;
const randomHex = (bytes: number): string => randomBytes(bytes).toString('hex');

function isEntry(name: string): boolean {
  const isOurs = name === QUARANTINE || TEMPORARY_FILE.test(name);
  return !isOurs && !SYSTEM_FILES.includes(name.toLowerCase());
}

function readSmallJson(path: string): unknown {
  try {
    const file = lstatSync(path);
    if (!file.isFile() || file.size > MAX_FILE_BYTES) return undefined;
    return JSON.parse(readFileSync(path, 'utf8'));
  } catch {
    return undefined;
  }
}

function makeFolder(path: string): void {
  if (!lstatSync(path, { throwIfNoEntry: false }))
    mkdirSync(path, { recursive: true, mode: 0o700 });
  checkFolder(path);
}

/** A link would lead our writes to wherever it points. */
function checkFolder(path: string): void {
  if (!lstatSync(path, { throwIfNoEntry: false })?.isDirectory()) throw invalid();
}
