import { defaultPrefsFor, mergePrefsPatch, type Prefs, type PrefsPatch } from '#shared/prefs/prefs';
import type { Clock } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';
import {
  A_MOMENT,
  type Patience,
  retryWhileBusySync,
  TWO_SECONDS,
} from '../files/retry-while-busy';
import type { PrefsFile } from './prefs-file';
import { needsRewrite, normalizePrefs } from './stored-prefs';

/** A slider that is moved changes the preferences many times, and the file once. */
const WRITE_DELAY_MS = 150;

/** A virus scanner or a backup that holds the file is done with it soon. */
const TRY_AGAIN_MS = 5000;

interface PrefsStoreOptions {
  readonly file: PrefsFile;
  readonly platform: string;
  readonly clock: Clock;
  /** What the operating system says about starting at login, where it holds the truth. */
  osAutoLaunch(): boolean | undefined;
  /** The file could be read at last, and the record is another one now. */
  onReadLate(prefs: Prefs): void;
  onWriteFailed(error: unknown): void;
}

/** How the file stands to the record. */
type FileState =
  | { readonly kind: 'not opened' }
  | { readonly kind: 'in step' }
  | { readonly kind: 'behind' }
  /** It is there, but could not be read yet. The changes made since then go on top of it. */
  | { readonly kind: 'unread'; readonly changes: readonly PrefsPatch[] };

/** The one record of the user's preferences, and the file that follows it. */
export class PrefsStore {
  readonly #options: PrefsStoreOptions;
  #prefs: Prefs;
  #file: FileState = { kind: 'not opened' };
  readonly #nextTry: Timer;
  /** A write has failed, and none has succeeded since. It was reported: every further one fails alike. */
  #hasFailed = false;

  constructor(options: PrefsStoreOptions) {
    this.#options = options;
    this.#nextTry = new Timer(options.clock);
    this.#prefs = frozen(defaultPrefsFor(options.platform));
  }

  /** The record as it is now. It is frozen: a change makes a new one. */
  get(): Prefs {
    if (this.#file.kind === 'not opened') this.#load();
    return this.#prefs;
  }

  apply(patch: PrefsPatch): Prefs {
    this.#adopt(mergePrefsPatch(this.get(), patch, this.#options.platform));
    this.#file =
      this.#file.kind === 'unread'
        ? { ...this.#file, changes: [...this.#file.changes, structuredClone(patch)] }
        : { kind: 'behind' };
    this.#catchUpIn(WRITE_DELAY_MS);
    return this.#prefs;
  }

  /** Writes a change that still waits, for there may be no later. */
  flush(): void {
    this.#nextTry.clear();
    if (this.#file.kind === 'behind') this.#write(TWO_SECONDS);
    if (this.#file.kind !== 'unread' || this.#file.changes.length === 0) return;
    try {
      this.#readPatiently(this.#file.changes, TWO_SECONDS);
    } catch (error) {
      console.error('[prefs] prefs.json is still locked, the last changes are lost');
      this.#report(error);
    }
  }

  /** Never fails: without a file that can be read, the defaults serve. */
  #load(): void {
    try {
      this.#readPatiently([]);
    } catch (error) {
      console.error('[prefs] failed to read prefs.json, defaults serve until then', error);
      this.#file = { kind: 'unread', changes: [] };
      this.#catchUpIn(TRY_AGAIN_MS);
    }
  }

  #catchUpIn(delayMs: number): void {
    this.#nextTry.set(delayMs, () => this.#catchUp());
  }

  #catchUp(): void {
    if (this.#file.kind === 'behind') void this.#writePatiently();
    if (this.#file.kind !== 'unread') return;
    try {
      this.#read(this.#file.changes);
    } catch (error) {
      // A change that can't join its file is as good as one that can't be written.
      if (this.#file.changes.length > 0) this.#report(error);
      this.#catchUpIn(TRY_AGAIN_MS);
      return;
    }
    this.#options.onReadLate(this.#prefs);
  }

  #readPatiently(changes: readonly PrefsPatch[], patience = A_MOMENT): void {
    retryWhileBusySync(this.#options.platform, () => this.#read(changes, patience), patience);
  }

  /** Makes the record from the file. Fails, and changes nothing, while the file can't be read. */
  #read(changes: readonly PrefsPatch[], patience = A_MOMENT): void {
    const { file, platform, osAutoLaunch } = this.#options;
    const found = file.read();
    const stored = normalizePrefs(found?.value, platform);
    this.#adopt(
      changes.reduce<Prefs>((prefs, patch) => mergePrefsPatch(prefs, patch, platform), stored),
    );
    this.#file = { kind: 'in step' };
    if (!found && changes.length === 0) this.#create();
    else if (changes.length > 0 || needsRewrite(found?.value)) this.#write(patience);

    const autoLaunch = osAutoLaunch();
    if (autoLaunch !== undefined) {
      this.#adopt({ ...this.#prefs, app: { ...this.#prefs.app, autoLaunch } });
    }
  }

  #create(): void {
    try {
      this.#options.file.create(this.#prefs);
    } catch (error) {
      console.error('[prefs] failed to write initial prefs.json', error);
    }
  }

  #write(patience: Patience): void {
    try {
      this.#options.file.replaceAtOnce(this.#prefs, patience);
      this.#file = { kind: 'in step' };
      this.#hasFailed = false;
    } catch (error) {
      this.#noteUnwritten(error);
    }
  }

  async #writePatiently(): Promise<void> {
    const written = this.#prefs;
    try {
      // A scanner that holds every new file for longer than a moment would never let go of one.
      await this.#options.file.replace(written, this.#hasFailed ? TWO_SECONDS : A_MOMENT);
      this.#hasFailed = false;
      // A change made meanwhile has a write of its own before it.
      if (written === this.#prefs) this.#file = { kind: 'in step' };
    } catch (error) {
      this.#noteUnwritten(error);
    }
  }

  /** Still behind: it is written again before long, with the next change, and on quitting. */
  #noteUnwritten(error: unknown): void {
    this.#file = { kind: 'behind' };
    this.#report(error);
    // A newer change that waits takes this one along, and comes sooner.
    if (!this.#nextTry.isSet) this.#catchUpIn(TRY_AGAIN_MS);
  }

  #report(error: unknown): void {
    if (this.#hasFailed) return;
    this.#hasFailed = true;
    console.error('[prefs] failed to write prefs.json', error);
    this.#options.onWriteFailed(error);
  }

  #adopt(prefs: Prefs): void {
    this.#prefs = frozen(structuredClone(prefs));
  }
}

/** Whoever tries to change what he was only shown fails at once, in his own line. */
function frozen<T>(value: T): T {
  if (typeof value === 'object' && value !== null) {
    for (const part of Object.values(value)) frozen(part);
    Object.freeze(value);
  }
  return value;
}
