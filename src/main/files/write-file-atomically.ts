import {
  closeSync,
  fsyncSync,
  mkdirSync,
  openSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { mkdir, open, rename, rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import { removeFileQuietly } from './remove-file-quietly';
import { type Patience, retryWhileBusy, retryWhileBusySync } from './retry-while-busy';

/*
 * Whoever reads a file that is replaced here finds the old content or the new one, never a half.
 * That holds for a power cut too: the new content lies on the storage device before it takes the
 * file's name. The folder is made when it is missing. Both forms give the number of the rename that
 * succeeded, above 1 only when Windows kept the file busy; when none does, nothing new is left behind.
 *
 * Two writes of one file at the same moment would share a temporary file, so an owner lets its
 * writes take turns.
 */

interface AtomicWriteOptions {
  /** 0o600 for private content. */
  readonly mode?: number;
  /** Where the content waits until it is whole: `.tmp` behind the file's name. */
  readonly temporaryPath?: string;
  readonly platform?: string;
  /** A moment, if nothing else is said. */
  readonly patience?: Patience;
}

interface PatientWriteOptions extends AtomicWriteOptions {
  /** Gives the finished content its name, for an owner that may have written something newer. */
  takeName?(temporaryPath: string): void;
}

export async function writeFileAtomically(
  path: string,
  content: string | Uint8Array,
  options: PatientWriteOptions = {},
): Promise<number> {
  const { mode, temporaryPath = `${path}.tmp`, platform = process.platform } = options;
  const { patience, takeName } = options;
  const folder = dirname(path);
  // Windows refuses to make the root of a drive, even where nothing would have to be made.
  if (dirname(folder) !== folder) await mkdir(folder, { recursive: true });
  // A file left by a crash would keep its own access rights, so a new one is made.
  await rm(temporaryPath, { force: true });
  try {
    const file = await open(temporaryPath, 'wx', mode);
    try {
      await file.writeFile(content);
      await file.sync();
    } finally {
      await file.close();
    }
    const replace = async (attempt: number) => {
      await (takeName ? takeName(temporaryPath) : rename(temporaryPath, path));
      return attempt;
    };
    return await retryWhileBusy(platform, replace, patience);
  } catch (error) {
    await rm(temporaryPath, { force: true }).catch(() => {});
    throw error;
  }
}

/** For the few files that must be written before anything else runs. */
export function writeFileAtomicallySync(
  path: string,
  content: string | Uint8Array,
  options: AtomicWriteOptions = {},
): number {
  const { mode, temporaryPath = `${path}.tmp`, platform = process.platform, patience } = options;
  mkdirSync(dirname(path), { recursive: true });
  retryWhileBusySync(platform, () => rmSync(temporaryPath, { force: true }), patience);
  try {
    const file = openSync(temporaryPath, 'wx', mode);
    try {
      writeFileSync(file, content);
      fsyncSync(file);
    } finally {
      closeSync(file);
    }
    const replace = (attempt: number) => {
      renameSync(temporaryPath, path);
      return attempt;
    };
    return retryWhileBusySync(platform, replace, patience);
  } catch (error) {
    removeFileQuietly(temporaryPath);
    throw error;
  }
}
