import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import type { Prefs } from '#shared/prefs/prefs';
import { readTextIfThere } from '../files/read-text-if-there';
import { writeFileAtomicallySync } from '../files/write-file-atomically';

/** `prefs.json` on the disk. */
export class PrefsFile {
  readonly #path: string;
  readonly #platform: string;

  constructor(path: string, platform: string) {
    this.#path = path;
    this.#platform = platform;
  }

  /**
   * What the file holds; nothing when there is none, or when it isn't JSON. Fails when the file is
   * there and can't be read just now, so that nobody takes the user's preferences for lost.
   */
  read(): { value: unknown } | undefined {
    const text = readTextIfThere(this.#path);
    if (text === undefined) return undefined;
    try {
      return { value: JSON.parse(text) };
    } catch {
      return undefined;
    }
  }

  /** Puts a first file where there is none to lose. */
  create(prefs: Prefs): void {
    mkdirSync(dirname(this.#path), { recursive: true });
    writeFileSync(this.#path, toText(prefs));
  }

  replace(prefs: Prefs): void {
    const attempt = writeFileAtomicallySync(this.#path, toText(prefs), {
      platform: this.#platform,
    });
    if (attempt > 1) {
      console.warn(`[prefs] prefs.json rename 第 ${attempt} 次尝试成功(Windows 文件占用)`);
    }
  }
}

function toText(prefs: Prefs): string {
  return JSON.stringify(prefs, null, 2);
}
