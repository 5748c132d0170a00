import { mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { takeTurns } from '#shared/base/in-turn';
import type { Prefs } from '#shared/prefs/prefs';
import { readTextIfThere } from '../files/read-text-if-there';
import type { Patience } from '../files/retry-while-busy';
import { writeFileAtomically, writeFileAtomicallySync } from '../files/write-file-atomically';

/** `prefs.json` on the disk. */
export class PrefsFile {
  readonly #path: string;
  readonly #platform: string;
  readonly #inTurn = takeTurns();
  /** Grows with every write that waited for nobody: a patient one asked for before it gives up. */
  #urgentWrites = 0;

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

  /** An interview goes on while the storage device takes its time. */
  replace(prefs: Prefs, patience: Patience): Promise<void> {
    const urgentWrites = this.#urgentWrites;
    return this.#inTurn(async () => {
      const takeName = (temporaryPath: string): void => {
        if (urgentWrites === this.#urgentWrites) renameSync(temporaryPath, this.#path);
        else rmSync(temporaryPath);
      };
      const options = { platform: this.#platform, patience, takeName };
      noteAttempt(await writeFileAtomically(this.#path, toText(prefs), options));
    });
  }

  /** Nothing else runs until the file is written: there may be no later. */
  replaceAtOnce(prefs: Prefs, patience: Patience): void {
    // A patient write may hold the other temporary file just now.
    const temporaryPath = `${this.#path}.urgent.tmp`;
    const options = { platform: this.#platform, patience, temporaryPath };
    noteAttempt(writeFileAtomicallySync(this.#path, toText(prefs), options));
    this.#urgentWrites += 1;
  }
}

function noteAttempt(attempt: number): void {
  if (attempt === 1) return;
  console.warn(`[prefs] prefs.json rename 第 ${attempt} 次尝试成功(Windows 文件占用)`);
}

function toText(prefs: Prefs): string {
  return JSON.stringify(prefs, null, 2);
}
