import { readStored, removeStored, tryToStore } from '#shared/base/page-storage';
import { Signal } from '#shared/base/signal';
import { Timer } from '#shared/time/timer';
import { api } from './api/api';
import { endBeforeQuit } from './before-quit';
import { lastingStorage } from './lasting-storage';
import { onServerBack } from './root/server-reach';
import { useAuthStore } from './session/auth-store';
import { forgetFormsOf } from './session/kept-forms';
import { pageClock } from './time/page-clock';

/** Who stops for so long thinks of the next sentence. */
const PAUSE_MS = 2000;

const KEY_PREFIX = 'unsaved-text:v1:';

/** What stands in a field in place of the stored text. */
interface Draft {
  readonly text: string;
  /** `held` was only entered; `typed` waits for a pause; `sent` is on its way; `refused` is tried again. */
  readonly is: 'held' | 'typed' | 'sent' | 'refused';
}

/** Gives whether the text needs no further try. A repeat that fails too isn't worth another word. */
export type SaveText = (text: string | null, isRepeat: boolean) => Promise<boolean>;

/** By name, every text of this run that the server doesn't have yet. */
const unsaved = new Map<string, SavedText>();

/** The one that an earlier field of this name has left unsaved, or a new one. */
export function savedTextOf(name: string): SavedText {
  return unsaved.get(name) ?? new SavedText(name);
}

function storageKey(name: string): string {
  const owner = useAuthStore.getState().user?.id ?? '';
  return KEY_PREFIX + [api.getBaseURL(), owner, name].map(encodeURIComponent).join(':');
}

/** What they were written about has been deleted, and they with it. */
export function dropTextsOf(subject: string): void {
  for (const [name, text] of unsaved) if (name.startsWith(`${subject} `)) text.drop();
  forgetFormsOf(subject);
}

/**
 * A text that saves itself. Once sent it is also in page storage until the server has it, so that it
 * outlives its field, and the application.
 */
export class SavedText {
  draft: Draft | null;
  stored = '';
  save: SaveText = async () => false;

  readonly #name: string;
  readonly #key: string;
  readonly #changed = new Signal<void>('[saved text] a field failed:');
  readonly #pause = new Timer(pageClock);
  #hasCursor = false;
  /** The last one sent, until it is saved: as long as there is one, nobody knows what is stored. */
  #inDoubt: Draft | undefined;
  #endWaiting: (() => void) | undefined;

  constructor(name: string) {
    this.#name = name;
    this.#key = storageKey(name);
    const left = readStored(localStorage, this.#key);
    this.draft = left === null ? null : { text: left, is: 'refused' };
  }

  readonly follow = (listener: () => void): (() => void) => this.#changed.on(listener);

  /** The text must not change under the cursor. */
  enter(): void {
    this.#hasCursor = true;
    if (!this.draft) this.#show({ text: this.stored, is: 'held' });
  }

  type(text: string, savesInPauses: boolean): void {
    this.#show({ text, is: 'typed' });
    if (savesInPauses) this.#pause.set(PAUSE_MS, () => this.#send());
  }

  leave(): void {
    this.#hasCursor = false;
    if (this.draft?.is === 'held') this.#show(null);
    else this.#send();
  }

  /** For a new field in which the text stands that an earlier one couldn't save. */
  tryAgain(isUnseen = false): void {
    const isOwner = storageKey(this.#name) === this.#key;
    if (this.draft?.is === 'refused' && isOwner) this.#send(isUnseen);
  }

  drop(): void {
    this.#hasCursor = false;
    this.#settle();
  }

  #send(isRepeat = false): void {
    this.#pause.clear();
    const { draft } = this;
    if (draft?.is !== 'typed' && draft?.is !== 'refused') return;
    if (draft.text === this.stored && !this.#inDoubt) this.#settle();
    else void this.#sendText(draft.text, isRepeat);
  }

  async #sendText(text: string, isRepeat: boolean): Promise<void> {
    const sent: Draft = { text, is: 'sent' };
    this.#inDoubt = sent;
    this.#show(sent);
    unsaved.set(this.#name, this);
    tryToStore(lastingStorage, this.#key, text);
    const isDone = await this.save(text || null, isRepeat);
    if (this.#inDoubt !== sent) return;
    if (isDone) this.#inDoubt = undefined;
    if (this.draft !== sent) return;
    if (isDone) this.#settle();
    else this.#waitForServer(text);
  }

  #settle(): void {
    this.#pause.clear();
    this.#inDoubt = undefined;
    this.#endWaiting?.();
    this.#endWaiting = undefined;
    unsaved.delete(this.#name);
    if (readStored(localStorage, this.#key) !== null) removeStored(lastingStorage, this.#key);
    this.#show(this.draft && this.#hasCursor ? { ...this.draft, is: 'held' } : null);
  }

  #waitForServer(text: string): void {
    this.#show({ text, is: 'refused' });
    if (this.#endWaiting) return;
    const repeat = (): void => this.tryAgain(true);
    const ends = [onServerBack(repeat), endBeforeQuit(async () => repeat())];
    this.#endWaiting = () => {
      for (const end of ends) end();
    };
  }

  #show(draft: Draft | null): void {
    this.draft = draft;
    this.#changed.raise();
  }
}
