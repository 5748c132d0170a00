import { createWriteStream, existsSync, mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join, win32 } from 'node:path';
import type { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';

/** A file name may have 255 bytes, of which a Chinese character takes three. */
const MAX_NAME_LENGTH = 80;

/** Files between the person's machine and the application's. Outside only their numbers are known. */
export class PassingFiles {
  /** Nobody else on this machine can look into it. */
  readonly #folder = mkdtempSync(join(tmpdir(), 'quorvel-files-'));
  readonly #paths: string[] = [];
  /** For the person, who doesn't have them yet. */
  readonly #exports = new Set<number>();

  /** Whatever the name says, the file stays in a folder of its own. */
  #add(wanted: string): number {
    const name = win32.basename(wanted).slice(-MAX_NAME_LENGTH);
    const folder = join(this.#folder, `${this.#paths.length}`);
    mkdirSync(folder);
    return this.#paths.push(join(folder, /^\.*$/.test(name) ? 'file' : name)) - 1;
  }

  pathOf(id: number): string {
    const path = this.#paths[id];
    if (!path) throw new Error(`No file ${id}`);
    return path;
  }

  async receive(name: string, content: Readable): Promise<number> {
    const id = this.#add(name);
    await pipeline(content, createWriteStream(this.pathOf(id)));
    return id;
  }

  placeForExport(name: string): string {
    const id = this.#add(name);
    this.#exports.add(id);
    return this.pathOf(id);
  }

  /** Only whole ones: the application gives a file its name last. */
  exports(): { id: number; name: string }[] {
    return [...this.#exports]
      .filter((id) => existsSync(this.pathOf(id)))
      .map((id) => ({ id, name: basename(this.pathOf(id)) }));
  }

  handOut(id: number): Promise<Buffer> {
    this.#exports.delete(id);
    return readFile(this.pathOf(id));
  }

  remove(): void {
    rmSync(this.#folder, { recursive: true, force: true, maxRetries: 5 });
  }
}
