import { randomUUID } from 'node:crypto';
import {
  existsSync,
  linkSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  watch,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';

/** A running instance answers within a moment; a process that merely has its old id never does. */
const HANDOVER_TIMEOUT_MS = 20_000;

export interface Launch {
  argv: string[];
  cwd: string;
  data: unknown;
}

/**
 * Keeps one running instance to a user-data folder. A second launch leaves a note in the folder
 * and goes; the first one reads it. Both must be done before the caller goes on, so files serve
 * better than a socket.
 */
export class InstanceLock {
  readonly #lockFile: string;
  readonly #notesDir: string;
  #held = false;

  constructor(folder: string) {
    this.#lockFile = join(folder, 'running-instance');
    this.#notesDir = join(folder, 'second-launches');
    mkdirSync(this.#notesDir, { recursive: true });
  }

  get isHeld(): boolean {
    return this.#held;
  }

  request(launch: Launch, onSecondLaunch: (launch: Launch) => void): boolean {
    if (this.#held) return true;
    if (!this.#take()) {
      if (isRunning(this.#owner()) && this.#leaveNote(launch)) return false;
      rmSync(this.#lockFile, { force: true });
      if (!this.#take()) return false;
    }
    this.#held = true;
    for (const name of readdirSync(this.#notesDir)) rmSync(join(this.#notesDir, name));
    watch(this.#notesDir, { persistent: false }, () => {
      for (const note of this.#takeNotes()) onSecondLaunch(note);
    });
    return true;
  }

  #takeNotes(): Launch[] {
    const names = readdirSync(this.#notesDir).filter((name) => name.endsWith('.json'));
    return names.map((name) => {
      const path = join(this.#notesDir, name);
      const note = JSON.parse(readFileSync(path, 'utf8')) as Launch;
      rmSync(path);
      return note;
    });
  }

  release(): void {
    if (this.#held) rmSync(this.#lockFile, { force: true });
    this.#held = false;
  }

  /** A link appears with its content, so that nobody reads a lock without an owner. */
  #take(): boolean {
    const draft = `${this.#lockFile}.${process.pid}`;
    writeFileSync(draft, String(process.pid));
    try {
      linkSync(draft, this.#lockFile);
      return true;
    } catch {
      return false;
    } finally {
      rmSync(draft);
    }
  }

  #owner(): number {
    try {
      return Number(readFileSync(this.#lockFile, 'utf8'));
    } catch {
      return 0;
    }
  }

  /** True once the running instance has taken the note. */
  #leaveNote(launch: Launch): boolean {
    const note = join(this.#notesDir, `${randomUUID()}.json`);
    writeFileSync(`${note}.part`, JSON.stringify(launch));
    renameSync(`${note}.part`, note);
    const pause = new Int32Array(new SharedArrayBuffer(4));
    for (let waited = 0; waited < HANDOVER_TIMEOUT_MS; waited += 10) {
      if (!existsSync(note)) return true;
      Atomics.wait(pause, 0, 0, 10);
    }
    rmSync(note, { force: true });
    return false;
  }
}

function isRunning(pid: number): boolean {
  if (!pid) return false;
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM';
  }
}
