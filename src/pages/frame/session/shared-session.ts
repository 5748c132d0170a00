import type { UserProfile } from '#shared/api/session';
import type { Clock } from '#shared/time/clock';
import {
  isSamePair,
  readSessionRecord,
  SESSION_KEY,
  type Session,
  SIGNED_OUT,
  sessionRecord,
  type TokenPair,
} from './session-record';
import { liesInTheClear, TokenKeeper } from './token-keeper';

/** Where this window shows its session. */
export interface SessionView {
  get(): Session;
  set(session: Partial<Session>): void;
}

/**
 * Keeps the session of this window and the record that all windows share the same.
 *
 * Every window follows what another one writes. Whoever signs in or out has the last word; a renewed
 * pair and a fresh profile only go into a record that still holds the pair they belong to.
 */
export class SharedSession {
  readonly #view: SessionView;
  readonly #keeper: TokenKeeper;
  /** This window's pair as the record has it; nothing while a login is on its way there. */
  #written: TokenPair | undefined = SIGNED_OUT;
  /** Grows with every change of the pair: a slower one that began before it gives up. */
  #run = 0;

  constructor(view: SessionView, clock: Clock) {
    this.#view = view;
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
    if (run !== this.#run) return;
    this.#written = stored;
    if (!pair) {
      this.#keeper.letGo();
      this.#view.set(SIGNED_OUT);
      return;
    }
    this.#keeper.hold(stored, pair);
    this.#view.set({ ...stored, ...pair });
    if (liesInTheClear(stored)) await this.renew(pair);
  }

  async signIn(session: Session): Promise<void> {
    const run = ++this.#run;
    this.#written = undefined;
    this.#view.set(session);
    const sealed = await this.#keeper.seal(session);
    if (run === this.#run) this.#write(sealed);
  }

  signOut(): void {
    this.#run += 1;
    this.#view.set(SIGNED_OUT);
    this.#write(SIGNED_OUT);
  }

  /** Gives whether the pair was taken: the session may have ended or changed meanwhile. */
  async renew(pair: TokenPair): Promise<boolean> {
    const run = ++this.#run;
    const replaced = this.#written;
    const sealed = await this.#keeper.seal(pair);
    if (run !== this.#run) return false;
    if (replaced && !isSamePair(replaced, this.#stored())) {
      await this.follow();
      return false;
    }
    this.#view.set(pair);
    this.#write(sealed);
    return true;
  }

  updateUser(user: UserProfile): void {
    this.#view.set({ user });
    if (this.#written && isSamePair(this.#written, this.#stored())) this.#write(this.#written);
  }

  /** Leaves the record as it is. */
  stop(): void {
    this.#run += 1;
    this.#keeper.letGo();
  }

  #stored(): Session {
    return readSessionRecord(localStorage.getItem(SESSION_KEY));
  }

  #write({ token, refreshToken }: TokenPair): void {
    const session = this.#view.get();
    localStorage.setItem(SESSION_KEY, sessionRecord({ ...session, token, refreshToken }));
    this.#written = { token, refreshToken };
    this.#keeper.hold(this.#written, session);
  }
}
