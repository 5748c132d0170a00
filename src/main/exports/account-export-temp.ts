/*
 * Keeps a small JSON record for each temporary export file, so that a later run can delete what a
 * killed one left behind. A record is named by the export's id and holds the file's path with its
 * device, inode and birth time. A save remembers its file while that is still empty, and forgets
 * it after the file is gone. Recovery walks the folder of records, deletes a file only if path and
 * identity both match, and counts the entries that it couldn't settle.
 */
import type { BigIntStats } from 'node:fs';
import { lstat, mkdir, readdir, readFile, rm } from 'node:fs/promises';
import { basename, isAbsolute, join } from 'node:path';
import * as v from 'valibot';
import { isLowerCaseRandomUuid } from '#shared/base/uuid';
import { demandOfExport } from '#shared/history/account-export';
import { flushFolder } from '../files/flush-folder';
import { TWO_SECONDS } from '../files/retry-while-busy';
import { writeFileAtomically } from '../files/write-file-atomically';

const MAX_RECORD_BYTES = 16_384;
const MAX_ENTRIES = 1000;

/**
 * The numbers are kept as strings, since JSON can't hold a bigint and a plain number loses digits
 * above 2^53.
 */
const Digits = v.pipe(v.string(), v.digits());
const TempRecord = v.strictObject({
  v: v.literal(1),
  temporary: v.string(),
  dev: Digits,
  ino: Digits,
  birth: Digits,
});

export const temporaryName = (id: string): string => `.quorvel-export-${id}.tmp`;

export const isPlainAbsolutePath = (path: string): boolean =>
  isAbsolute(path) && !path.includes('\0');

/**
 * The name must be the one made from the record's own id, so a record can't point at a file of any
 * other name.
 */
const isTemporaryOf = (id: string, path: string): boolean =>
  isLowerCaseRandomUuid(id) && isPlainAbsolutePath(path) && basename(path) === temporaryName(id);

/** Tells a file from one that later takes its place. */
const identityOf = ({ dev, ino, birthtimeNs }: BigIntStats) => ({
  dev: String(dev),
  ino: String(ino),
  birth: String(birthtimeNs),
});

/**
 * Knows where an export waits to get its name, so that a crash leaves nobody's data in a hidden
 * file. Those lie in the user's own folders: only what is surely ours is ever deleted.
 */
export class AccountExportTempJournal {
  readonly #folder: string;

  constructor(folder: string) {
    this.#folder = folder;
  }

  async remember(id: string, temporary: string, file: BigIntStats): Promise<void> {
    await this.#prepare();
    const text = JSON.stringify({ v: 1, temporary, ...identityOf(file) });
    const fits = Buffer.byteLength(text) <= MAX_RECORD_BYTES;
    // A record that #clearUp would refuse later is refused before it is written, or it would stay
    // unresolved.
    demandOfExport(isTemporaryOf(id, temporary) && file.isFile() && fits, 'EXPORT_TEMP_INVALID');
    // Half a record in the folder would block every later export, so it is written beside it.
    const options = { mode: 0o600, temporaryPath: `${this.#folder}.tmp`, patience: TWO_SECONDS };
    await writeFileAtomically(this.#pathOf(id), text, options);
    flushFolder(this.#folder);
  }

  forget(id: string): Promise<void> {
    return rm(this.#pathOf(id), { force: true });
  }

  /** Clears up after earlier runs. */
  async recover(): Promise<{ removed: number; unresolved: number }> {
    await this.#prepare();
    const names = await readdir(this.#folder);
    demandOfExport(names.length <= MAX_ENTRIES, 'EXPORT_TEMP_RECOVERY_REQUIRED');
    let removed = 0;
    for (const name of names) {
      // An entry that fails counts as unresolved and doesn't stop the rest. A record whose file
      // had already gone counts as removed.
      if (await this.#clearUp(name).catch(() => false)) removed++;
    }
    return { removed, unresolved: names.length - removed };
  }

  async #clearUp(name: string): Promise<boolean> {
    // Without the ending, basename gives the name back unchanged: "notes.txt" stays "notes.txt"
    // and is left alone.
    const id = basename(name, '.json');
    if (id === name || !isLowerCaseRandomUuid(id)) return false;
    // lstat doesn't follow a link, so a link in the place of a record is not read.
    const entry = await lstat(this.#pathOf(id));
    if (!entry.isFile() || entry.size > MAX_RECORD_BYTES) return false;
    const record = v.parse(TempRecord, JSON.parse(await readFile(this.#pathOf(id), 'utf8')));
    if (!isTemporaryOf(id, record.temporary)) return false;

    const file = await lstat(record.temporary, { bigint: true }).catch(unlessMissing);
    if (file) {
      const { dev, ino, birth } = identityOf(file);
      const isSame = dev === record.dev && ino === record.ino && birth === record.birth;
      if (!file.isFile() || !isSame) return false;
      await rm(record.temporary);
    }
    // The record goes last: if deleting the file throws, it is still there for the next start.
    await this.forget(id);
    return true;
  }

  async #prepare(): Promise<void> {
    demandOfExport(isAbsolute(this.#folder), 'EXPORT_TEMP_JOURNAL_INVALID');
    const found = await lstat(this.#folder).catch(unlessMissing);
    if (found) demandOfExport(found.isDirectory(), 'EXPORT_TEMP_JOURNAL_INVALID');
    else await mkdir(this.#folder, { recursive: true, mode: 0o700 });
  }

  #pathOf(id: string): string {
    return join(this.#folder, `${id}.json`);
  }
}

function unlessMissing(error: NodeJS.ErrnoException): undefined {
  // Other errors go on, so that a path that can't be examined isn't taken for one that is free.
  if (error.code !== 'ENOENT') throw error;
}
