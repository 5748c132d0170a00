import { ApiFailure } from '#shared/api/failure';
import { takeTurns } from '#shared/base/in-turn';
import { readStored, removeStored } from '#shared/base/page-storage';
import { Signal } from '#shared/base/signal';
import { Timer } from '#shared/time/timer';
import { api } from './api/api';
import { endBeforeQuit } from './before-quit';
import { lastingStorage } from './lasting-storage';
import { onServerBack } from './root/server-reach';
import { useAuthStore } from './session/auth-store';
import { forgetFormsOf } from './session/kept-forms';
import { pageClock } from './time/page-clock';
import { readUnsavedText, storeUnsavedText, textToSave } from './unsaved-text';

/** Who stops for so long thinks of the next sentence. */
const PAUSE_MS = 2000;
/** A text that was begun earlier may have been written anew on another computer since. */
const YOUNG_MS = 60_000;

const KEY_PREFIX = 'unsaved-text:v1:';

/** What stands in a field in place of the stored text. */
interface Draft {
  readonly text: string;
  /** `held` was only entered; `typed` waits for a pause; `sent` is on its way; `refused` is tried again. */
  readonly is: 'held' | 'typed' | 'sent' | 'refused';
}

/** Hears how a save went, and says it when somebody wants to know. */
export type Tell = (word: () => void) => void;

/** Asks the server what stands there. */
export type LookAtText = () => Promise<string | null | undefined>;

/** Comes first in each try to send a text, and fails where another one is to be saved instead. */
export type CheckText = () => Promise<void>;

/** Gives whether the text needs no further try. */
export type SaveText = (text: string | null, tell: Tell, check: CheckText) => Promise<boolean>;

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
  look: LookAtText = async () => null;
  save: SaveText = async () => false;
  onlyWhole = false;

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
  /** All that the server may have of it: what it was made from, and what was sent without a reply. */
  #versions: Set<string>;
  /** When that was last known for sure: long ago, for what a page shows or an earlier run has left. */
  #knownAtMs = 0;
  #endWaiting: (() => void) | undefined;

  constructor(name: string) {
    this.#name = name;
    this.#key = storageKey(name);
    const left = readUnsavedText(this.#key);
    this.draft = left && { text: left.text, is: 'refused' };
    this.#versions = new Set(left?.versions);
  }

  readonly follow = (listener: () => void): (() => void) => this.#changed.on(listener);

  /** The text must not change under the cursor. */
  enter(): void {
    this.#hasCursor = true;
    if (this.draft) return;
    this.#versions = new Set([this.stored]);
    this.#knownAtMs = 0;
    this.#show({ text: this.stored, is: 'held' });
  }

  type(text: string): void {
    if (!this.draft) this.enter();
    // Of two dates the newer one is kept, and this one is of just now.
    if (this.onlyWhole) this.#knownAtMs = pageClock.now();
    this.#show({ text, is: 'typed' });
    if (!this.onlyWhole) this.#pause.set(PAUSE_MS, () => this.#send());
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

  #send(isRepeat = false, isOwn = true): void {
    this.#pause.clear();
    const { draft } = this;
    if (draft?.is !== 'typed' && draft?.is !== 'refused') return;
    if (draft.text === this.stored && !this.#inDoubt) {
      this.#settle();
      return;
    }
    unsaved.set(this.#name, this);
    storeUnsavedText(this.#key, { text: draft.text, versions: [...this.#versions] });
    void this.#inTurn(async () => {
      // What has been typed since is sent at its own pause.
      if (this.draft !== draft) return;
      if (this.#isOwner) await this.#sendText(draft.text, isRepeat, isOwn);
      else this.#waitForServer(draft.text);
    });
  }

  async #sendText(text: string, isRepeat: boolean, isOwn: boolean): Promise<void> {
    const sent: Draft = { text, is: 'sent' };
    this.#inDoubt = sent;
    this.#versions.add(text);
    this.#show(sent);
    let word: (() => void) | undefined;
    const tell: Tell = (said) => {
      // Where all that was typed here gave way to what was written elsewhere, nothing of it is saved.
      if (isOwn) word = said;
    };
    const isDone = await this.save(text || null, tell, () => this.#check(sent));
    if (this.#inDoubt !== sent) return;
    // A repeat that fails too isn't worth another word.
    if (isDone || !isRepeat) this.#word = word;
    if (isDone) {
      this.#inDoubt = undefined;
      this.#begin(text);
    }
    if (this.draft !== sent) return;
    if (isDone) this.#settle();
    else this.#waitForServer(text);
    if (!this.#hasCursor) this.#say();
  }

  /**
   * Before the typing, a page can stand open for hours; between the typing and a try, a computer can
   * sleep and a server be away.
   */
  async #check(sent: Draft): Promise<void> {
    this.#checkOwner();
    if (pageClock.now() - this.#knownAtMs <= YOUNG_MS) return;
    const { text } = sent;
    const theirs = (await this.look()) ?? '';
    this.#checkOwner();
    const wanted = textToSave(text, this.#versions, theirs, this.onlyWhole);
    if (wanted === text) {
      this.#knownAtMs = pageClock.now();
      return;
    }
    this.#inDoubt = undefined;
    this.#word = undefined;
    // The text must not change under the cursor, so it waits until its field is left.
    if (this.draft === sent && this.#hasCursor) this.#show({ text, is: 'typed' });
    else if (this.draft === sent) {
      this.#begin(theirs);
      this.#show({ text: wanted, is: 'typed' });
      // Both together are a new text, so it is no repeat, and a failure is said.
      this.#send(false, wanted !== theirs);
    }
    throw new ApiFailure('aborted');
  }

  /** Another user may have signed in while it waited for other writes, or for the look. */
  #checkOwner(): void {
    if (!this.#isOwner) throw new ApiFailure('aborted');
  }

  #begin(madeFrom: string): void {
    this.#versions = new Set([madeFrom]);
    this.#knownAtMs = pageClock.now();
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
