import type { Connection } from '#shared/api/connection';
import { isCanonicalUuid } from '#shared/base/uuid';
import { accountEndpoints } from '#shared/endpoints/account';
import { practiceEndpoints } from '#shared/endpoints/practice';
import type { PracticeEndResult } from '#shared/practice/core-link';
import type { Clock } from '#shared/time/clock';
import { askBriefly, type NativeEndIntent, type NativeEndJournal } from '../interview/index';
import { classifyPracticeEnd, isSettled, type PracticeEndOutcome } from './end-outcome';

const PRACTICE_END_RETRY_MS = [5000, 30_000, 120_000];

interface PracticeEndJournalOptions {
  /** The ends of one user on disk. Opening it can fail, like everything that it does. */
  store(ownerId: string): NativeEndJournal;
  server(token: string): Connection;
  clock: Clock;
}

/** An end on its way to the server. */
interface PracticeEnd {
  readonly intent: NativeEndIntent;
  readonly token: string;
  /** Filled in as soon as anybody tells. */
  ownerId: string | undefined;
}

/**
 * Sees to it that the server learns of every end of a practice: an end is on disk before it is sent,
 * is tried again three times, and what is left goes out after a later login.
 */
export class PracticeEndJournal {
  readonly #options: PracticeEndJournalOptions;
  /** By session, the ends that aren't on disk: nobody knows their owner, or the write failed. */
  readonly #volatile = new Map<string, PracticeEnd>();
  readonly #flights = new Map<string, Promise<PracticeEndOutcome>>();

  constructor(options: PracticeEndJournalOptions) {
    this.#options = options;
  }

  async resolveOwner(token: string): Promise<string | undefined> {
    const reply = await askBriefly(this.#options.server(token), accountEndpoints.getProfile());
    const id = reply?.data?.id;
    return isCanonicalUuid(id) ? id : undefined;
  }

  /**
   * An end with an owner is on disk before this returns, for the process may be about to go. One that
   * is held up stays there until a replay sends it.
   */
  async commit(
    given: PracticeEnd,
    sendAfter?: Promise<unknown>,
    isHeldUp = false,
  ): Promise<PracticeEndResult> {
    const end = { ...given, ownerId: given.ownerId ?? (await this.resolveOwner(given.token)) };
    const wasWritten = this.#keep(end);
    if (wasWritten && isHeldUp) return { durable: true, ended: false };
    await sendAfter;
    const ended = isSettled(await this.#attempt(end, 0));
    const isWrittenNow = !ended && !this.#volatile.has(end.intent.interviewId);
    return { durable: wasWritten || isWrittenNow, ended };
  }

  /** For a practice that its candidate has gone back to, because the server hadn't heard of its end. */
  takeBack(sessionId: string, ownerId: string | undefined): void {
    this.#forget(sessionId, ownerId);
  }

  /** Sends this user's ends but those that are held up, and says how many are left after that. */
  async replay(
    token: string,
    ownerId: string,
    heldUp: readonly string[] = [],
  ): Promise<{ pending: number }> {
    if (!isCanonicalUuid(ownerId)) throw new Error('PRACTICE_END_SCOPE_INVALID');
    const signedIn = await this.resolveOwner(token);
    if (!signedIn) throw new Error('PRACTICE_END_SCOPE_UNAVAILABLE');
    if (signedIn !== ownerId) throw new Error('PRACTICE_END_SCOPE_INVALID');
    for (const intent of this.#intentsOf(ownerId)) {
      if (!heldUp.includes(intent.interviewId)) await this.#attempt({ intent, token, ownerId }, 0);
    }
    return { pending: this.#intentsOf(ownerId).length };
  }

  async #attempt(end: PracticeEnd, failures: number): Promise<PracticeEndOutcome> {
    // Another attempt, or a replay, may have got it through meanwhile.
    if (!this.#isPending(end)) return 'ended';
    if (!end.ownerId) this.#learnOwner(end, await this.resolveOwner(end.token));
    const outcome = await this.#sendOnce(end);
    const delayMs = PRACTICE_END_RETRY_MS[failures];
    if (outcome === 'transient' && delayMs !== undefined) {
      this.#options.clock.setTimeout(() => void this.#attempt(end, failures + 1), delayMs);
    }
    return outcome;
  }

  #sendOnce(end: PracticeEnd): Promise<PracticeEndOutcome> {
    const key = `${end.ownerId}:${end.intent.interviewId}`;
    const flight =
      this.#flights.get(key) ?? this.#send(end).finally(() => this.#flights.delete(key));
    this.#flights.set(key, flight);
    return flight;
  }

  async #send(end: PracticeEnd): Promise<PracticeEndOutcome> {
    const { interviewId: id, nativeDurationSeconds } = end.intent;
    const call = practiceEndpoints.endPracticeSession(id, nativeDurationSeconds ?? undefined);
    const reply = await askBriefly(this.#options.server(end.token), call);
    if (!end.ownerId && reply?.data?.id === id) this.#learnOwner(end, reply.data.userId);
    const outcome = classifyPracticeEnd(reply, id, end.ownerId);
    if (isSettled(outcome)) this.#forget(id, end.ownerId);
    return outcome;
  }

  #forget(sessionId: string, ownerId: string | undefined): void {
    this.#volatile.delete(sessionId);
    this.#onDisk(ownerId, (store) => store.remove(sessionId));
  }

  #learnOwner(end: PracticeEnd, ownerId: unknown): void {
    if (!isCanonicalUuid(ownerId)) return;
    end.ownerId = ownerId;
    this.#keep(end);
  }

  /** Says whether it is on disk. */
  #keep(end: PracticeEnd): boolean {
    const isWritten = this.#onDisk(end.ownerId, (store) => {
      store.add(end.intent);
      return true;
    });
    if (isWritten) this.#volatile.delete(end.intent.interviewId);
    else this.#volatile.set(end.intent.interviewId, end);
    return isWritten === true;
  }

  /** A folder that can't be read may hold it. */
  #isPending({ intent: { interviewId: id }, ownerId }: PracticeEnd): boolean {
    if (this.#volatile.has(id)) return true;
    const stored = ownerId ? this.#onDisk(ownerId, (store) => store.load()) : [];
    return stored?.some(({ interviewId }) => interviewId === id) ?? true;
  }

  #intentsOf(ownerId: string): NativeEndIntent[] {
    const stored = this.#onDisk(ownerId, (store) => store.load()) ?? [];
    const held = [...this.#volatile.values()].filter((end) => end.ownerId === ownerId);
    const all = [...stored, ...held.map(({ intent }) => intent)];
    return [...new Map(all.map((intent) => [intent.interviewId, intent])).values()];
  }

  /** A disk that fails never fails an end. */
  #onDisk<Result>(ownerId: string | undefined, work: (store: NativeEndJournal) => Result) {
    try {
      return ownerId ? work(this.#options.store(ownerId)) : undefined;
    } catch {
      return undefined;
    }
  }
}
