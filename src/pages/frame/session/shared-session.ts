import type { UserProfile } from '#shared/api/session';
import { tryToStore } from '#shared/base/page-storage';
import { SESSION_KEY } from '#shared/session/session-key';
import { isSendableToken } from '#shared/session/token-shape';
import { t } from '#shared/text/i18n';
import { type Clock, sleep } from '#shared/time/clock';
import { lastingStorage } from '../lasting-storage';
import {
  isSamePair,
  readSessionRecord,
  type Session,
  SIGNED_OUT,
  sessionRecord,
  type TokenPair,
  withKnownPhone,
} from './session-record';
import { liesInTheClear, TokenKeeper } from './token-keeper';

/** Where this window shows its session. */
interface SessionView {
  get(): Session;
  set(session: Partial<Session>): void;
}

/**
 * What one window writes into page storage reaches the others a moment later. A writer keeps the
 * record locked so long, and whoever reads it under the lock reads the latest.
 */
const SPREAD_MS = 250;
const RECORD_LOCK = 'quorvel-session-record';

type WriteOutcome = 'written' | 'unwanted' | 'no room';

/**
 * Keeps the session of this window and the record that all windows share the same.
 *
 * Every window follows what another one writes. Whoever signs in or out has the last word; a renewed
 * pair and a fresh profile only go into a record that still holds the pair they belong to.
 */
export class SharedSession {
  readonly #view: SessionView;
  readonly #clock: Clock;
  readonly #keeper: TokenKeeper;
  /** This window's pair as the record has it; nothing while a login or logout is on its way there. */
  #written: TokenPair | undefined = SIGNED_OUT;
  /** Grows with every change of the pair: a slower one that began before it gives up. */
  #run = 0;

  constructor(view: SessionView, clock: Clock) {
    this.#view = view;
    this.#clock = clock;
    this.#keeper = new TokenKeeper(clock);
  }

  /** Takes over what the record says, unless this window is about to write it anew. */
  async follow(): Promise<void> {
    if (!this.#written) return;
    const stored = this.#stored();
    if (isSamePair(stored, this.#written)) {
      if (this.#view.get().isLoggedIn) this.#view.set({ user: stored.user });
      return;
    }
    const run = ++this.#run;
    const pair = stored.isLoggedIn ? await this.#keeper.open(stored) : undefined;
    if (run !== this.#run || !isSamePair(stored, this.#stored())) return;
    this.#written = stored;
    if (!pair || !isSendableToken(pair.token)) {
      this.#keeper.letGo();
      this.#view.set(SIGNED_OUT);
      return;
    }
    this.#keeper.hold(stored, pair);
    this.#view.set({ ...stored, ...pair });
    if (liesInTheClear(stored)) this.renew(pair).catch((error) => console.warn('[session]', error));
  }

  /** Follows the others once all that they have written is here. */
  catchUp(): Promise<void> {
    return navigator.locks.request(RECORD_LOCK, () => this.follow());
  }

  /** Where the record has no room for it, the session lives in this window alone. */
  async signIn(session: Session): Promise<WriteOutcome> {
    const run = ++this.#run;
    this.#written = undefined;
    this.#view.set(session);
    const sealed = await this.#keeper.seal(session);
    const outcome = await this.#write(sealed, () => run === this.#run);
    // Whoever was signed in before must not come back with the next start.
    if (outcome === 'no room') lastingStorage.removeItem(SESSION_KEY);
    return outcome;
  }

  async signOut(): Promise<void> {
    const run = ++this.#run;
    this.#written = undefined;
    this.#view.set(SIGNED_OUT);
    if ((await this.#write(SIGNED_OUT, () => run === this.#run)) !== 'no room') return;
    lastingStorage.removeItem(SESSION_KEY);
    this.#written = SIGNED_OUT;
  }

  /**
   * Gives whether the pair was kept: somebody may have signed in or out meanwhile.
   *
   * Nothing is asked with the new pair before it is written down. Until the server has heard from
   * it, the old one gets another: so a window that ends here leaves the others signed in.
   */
  async renew(pair: TokenPair): Promise<boolean> {
    const run = ++this.#run;
    const replaced = this.#written;
    const sealed = await this.#keeper.seal(pair);
    const isWanted = (): boolean =>
      run === this.#run && (!replaced || isSamePair(replaced, this.#stored()));
    const outcome = await this.#write(sealed, isWanted, pair);
    if (outcome === 'unwanted') await this.follow();
    if (outcome === 'no room') {
      if (replaced) throw new Error(t('auth.sessionNotKept'));
      // No other window lives on the old pair of a login that was never written down.
      this.#view.set(pair);
    }
    return outcome !== 'unwanted';
  }

  async updateUser(user: UserProfile): Promise<void> {
    const written = this.#written;
    this.#view.set({ user });
    // A login on its way into the record takes the user along.
    if (!written) return;
    await this.#write(written, () => !!this.#written && isSamePair(written, this.#stored()));
  }

  /** Has page storage emptied, and puts the record back before any window can miss it. */
  keepThrough<Result>(empty: () => Promise<Result>): Promise<Result> {
    return navigator.locks.request(RECORD_LOCK, async () => {
      const record = lastingStorage.getItem(SESSION_KEY);
      const result = await empty();
      if (record === null) return result;
      // This window may still see the old entry, and writing the same again would be skipped.
      lastingStorage.removeItem(SESSION_KEY);
      tryToStore(lastingStorage, SESSION_KEY, record);
      await sleep(this.#clock, SPREAD_MS);
      return result;
    });
  }

  /** Leaves the record as it is. */
  stop(): void {
    this.#run += 1;
    this.#keeper.letGo();
  }

  #stored(): Session {
    const stored = readSessionRecord(lastingStorage.getItem(SESSION_KEY));
    return { ...stored, user: withKnownPhone(stored.user, this.#view.get().user) };
  }

  /** Puts the view, with a renewed pair, into the record, when that is still wanted by then. */
  #write(sealed: TokenPair, isWanted: () => boolean, renewed?: TokenPair): Promise<WriteOutcome> {
    return new Promise((resolve, reject) => {
      const write = async (): Promise<void> => {
        if (!isWanted()) return resolve('unwanted');
        const session = { ...this.#view.get(), ...renewed };
        const { token, refreshToken } = sealed;
        const record = sessionRecord({ ...session, token, refreshToken });
        const isNews = record !== lastingStorage.getItem(SESSION_KEY);
        if (isNews && !tryToStore(lastingStorage, SESSION_KEY, record)) return resolve('no room');
        this.#written = { token, refreshToken };
        this.#keeper.hold(this.#written, session);
        if (renewed) this.#view.set(renewed);
        resolve('written');
        if (isNews) await sleep(this.#clock, SPREAD_MS);
      };
      navigator.locks.request(RECORD_LOCK, write).catch(reject);
    });
  }
}
