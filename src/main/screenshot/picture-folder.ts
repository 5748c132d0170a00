import { randomUUID } from 'node:crypto';
import { lstat, mkdir, readdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Clock } from '#shared/time/clock';
import { removeFileQuietly } from '../files/remove-file-quietly';

/** No upload takes so long: an older file was left by a crash. */
const ABANDONED_AFTER_MS = 600_000;

/** Where pictures wait for their upload. They show the user's screen, so only the user may read them. */
export class PictureFolder {
  readonly #path: string;
  readonly #clock: Clock;

  constructor(path: string, clock: Clock) {
    this.#path = path;
    this.#clock = clock;
  }

  /** Gives the path of the new file; whoever gets it removes it. */
  async put(jpeg: Uint8Array): Promise<string> {
    await mkdir(this.#path, { recursive: true, mode: 0o700 });
    const file = join(this.#path, `${this.#clock.now()}-${randomUUID()}.jpg`);
    try {
      await writeFile(file, jpeg, { flag: 'wx', mode: 0o600 });
    } catch (error) {
      removeFileQuietly(file);
      throw error;
    }
    return file;
  }

  /** Never fails: what can't go now is met again by the next sweep. */
  async sweep(): Promise<void> {
    const names = await readdir(this.#path).catch(() => []);
    await Promise.allSettled(
      names.map(async (name) => {
        const file = join(this.#path, name);
        const { mtimeMs } = await lstat(file);
        if (this.#clock.now() - mtimeMs > ABANDONED_AFTER_MS) await rm(file);
      }),
    );
  }
}
