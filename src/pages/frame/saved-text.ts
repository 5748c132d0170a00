import { takeTurns } from '#shared/base/in-turn';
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

/** Hears how a save went, and says it when somebody wants to know. */
export type Tell = (word: () => void) => void;

/** Gives whether the text needs no further try. */
export type SaveText = (text: string | null, tell: Tell) => Promise<boolean>;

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

/** What the texts and forms were about has been deleted, and they with it. */
export function dropUnsavedOf(subject: string): void {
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
  /** On a slow line one save at a time: the next takes what stands there by then. */
  readonly #inTurn = takeTurns();
  #hasCursor = false;
  /** How the last save went, until the field is left: nobody wants to hear it at each pause. */
  #word: (() => void) | undefined;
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
    if (!this.draft) this.#say();
  }

  /** For a new field in which the text stands that an earlier one couldn't save. */
  tryAgain(isUnseen = false): void {
    if (this.draft?.is === 'refused' && this.#isOwner) this.#send(isUnseen);
  }

  drop(): void {
    this.#hasCursor = false;
    this.#word = undefined;
    this.#settle();
  }

  get #isOwner(): boolean {
    return storageKey(this.#name) === this.#key;
  }

  #send(isRepeat = false): void {
    this.#pause.clear();
    const { draft } = this;
    if (draft?.is !== 'typed' && draft?.is !== 'refused') return;
    if (draft.text === this.stored && !this.#inDoubt) {
      this.#settle();
      return;
    }
    unsaved.set(this.#name, this);
    tryToStore(lastingStorage, this.#key, draft.text);
    void this.#inTurn(async () => {
      // What has been typed since is sent at its own pause.
      if (this.draft !== draft) return;
      if (this.#isOwner) await this.#sendText(draft.text, isRepeat);
      else this.#waitForServer(draft.text);
    });
  }

  async #sendText(text: string, isRepeat: boolean): Promise<void> {
    const sent: Draft = { text, is: 'sent' };
    this.#inDoubt = sent;
    this.#show(sent);
    let word: (() => void) | undefined;
    const isDone = await this.save(text || null, (said) => {
      word = said;
    });
    if (this.#inDoubt !== sent) return;
    // A repeat that fails too isn't worth another word.
    if (isDone || !isRepeat) this.#word = word;
    if (isDone) this.#inDoubt = undefined;
    if (this.draft !== sent) return;
    if (isDone) this.#settle();
    else this.#waitForServer(text);
    if (!this.#hasCursor) this.#say();
  }

  #say(): void {
    this.#word?.();
    this.#word = undefined;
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
