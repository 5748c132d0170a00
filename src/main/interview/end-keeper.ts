import { join } from 'node:path';
import type * as v from 'valibot';
import { at, type Call, get } from '#shared/api/call';
import type { Connection } from '#shared/api/connection';
import { isCanonicalUuid } from '#shared/base/uuid';
import type { NativeEndResolution } from '#shared/interview/held-ends';
import { takenOverFromBody } from '#shared/interview/takeover';
import { isWellFormedToken } from '#shared/session/token-shape';
import { type Clock, ifInTime, sleep, within } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';
import { TWO_SECONDS } from '../files/retry-while-busy';
import {
  fileNativeEndJournal,
  type NativeEndIntent,
  type NativeEndJournal,
} from './native-end-journal';
import { askBriefly, type ShortReply } from './short-reply';
import { type OwnedSession, UnsentAnswers } from './unsent-answers';

const RETRY_DELAYS_MS = [5000, 30_000, 120_000];
const PAUSE_MS = 1000;

/** Where the server takes answers after the end, too, somebody may already wait for the next launch. */
const ANSWERS_FIRST_MS = 3000;

/** A request that the server answers at all is mostly answered by then. */
const ON_ITS_WAY_MS = 8000;

/** What interviews and practices do differently. */
export interface SessionKind<Answer> {
  /** Begins the codes of refusals. */
  readonly code: 'NATIVE_END' | 'PRACTICE_END';
  /** In the user-data folder. */
  readonly folders: { readonly ends: string; readonly answers: string };
  /** An end may leave it to the server how long the session took. */
  readonly serverTimed: boolean;
  readonly answer: v.GenericSchema<unknown, Answer>;
  save(id: string, answer: Answer): Call;
  /** So long an answer may be stuck before the end passes it. 0: the server takes it later, too. */
  readonly waitWhileStuckMs: number;
  /** Trouble that passes within so long is waited out, since somebody waits for what comes of it. */
  readonly keepTryingMs: number;
  end(intent: NativeEndIntent): Call;
  /** Whether a refusal says that there is nothing left to end. */
  isOver(refusal: ShortReply, id: string, ask: Ask): boolean | Promise<boolean>;
  /** The statuses after which an end waits for another login. */
  readonly rejections: readonly number[];
}

type Ask = (call: Call) => Promise<ShortReply | undefined>;

interface EndKeeperOptions<Answer> {
  readonly kind: SessionKind<Answer>;
  /** The user-data folder. */
  readonly root: string;
  readonly apiBase: string;
  readonly server: (token: string) => Connection;
  readonly clock: Clock;
  /** Completes when nothing else has to reach the server before an end. Never fails. */
  ready?(): Promise<unknown>;
}

interface EndResult {
  readonly outcome: 'ended' | 'rejected' | 'transient';
  /** The server has got an answer that waited for it. */
  readonly saved: boolean;
}

/** What only memory holds of one user. */
interface OwnerMemory {
  /** The newest: an older one is refused once they have signed in again. */
  token?: string;
  /** The ends of this run: the journal may not take one, and can't be read while Windows holds a file. */
  readonly ends: Map<string, NativeEndIntent>;
  readonly flights: Map<string, Promise<EndResult>>;
  /** Until what is left is tried again. */
  nextTry?: Timer;
  /** The session that the main window is still to hear of. */
  notice: string | null;
}

/**
 * Sees to it that the server learns of every session that ended here, and before that of the answers
 * that no page could save. Both are written down before they are sent, and stay so until the server
 * confirms them, be that in a later run.
 */
export class EndKeeper<Answer> {
  readonly #options: EndKeeperOptions<Answer>;
  readonly #answers: UnsentAnswers<Answer>;
  readonly #memories = new Map<string, OwnerMemory>();
  readonly #running = new Set<Promise<unknown>>();

  constructor(options: EndKeeperOptions<Answer>) {
    const { kind, root, apiBase, clock } = options;
    const folder = join(root, kind.folders.answers);
    this.#options = options;
    this.#answers = new UnsentAnswers({ ...kind, root: folder, apiBase, clock });
  }

  /** For interviews, whose pages may not know it. */
  async bindOwner(token: string, interviewId: string, expected?: string): Promise<OwnedSession> {
    if (!isWellFormedToken(token) || !isCanonicalUuid(interviewId)) throw this.#invalid;
    const path = at`/knowledge/interviews/${interviewId}/recovery-scope`;
    const { status, data: scope } = await this.#proof(token, path);
    const isScope = scope?.protocolVersion === 1 && scope.interviewId === interviewId;
    let ownerId = isScope ? scope.ownerId : undefined;
    if (status >= 500 && expected === undefined) {
      // Without chosen knowledge, an interview needs nothing of the service for it.
      const { data: record } = await this.#proof(token, at`/interviews/${interviewId}`);
      ownerId = record?.id === interviewId ? record.userId : undefined;
    }
    const isExpected = expected === undefined || ownerId === expected;
    if (!isCanonicalUuid(ownerId) || !isExpected) throw this.#invalid;
    this.noteLogin(ownerId, token);
    return { interviewId, ownerId };
  }

  noteLogin(ownerId: string, token: string): void {
    this.#memory(ownerId).token = token;
  }

  /**
   * In place of what was kept before; they go out before the end. Nothing else runs while this waits
   * for a file that Windows holds, so a session that goes on gets only a moment's patience.
   */
  keepAnswers(session: OwnedSession, answers: readonly Answer[], patience = TWO_SECONDS): void {
    this.#answers.keep(session, answers, patience);
  }

  answersOf(session: OwnedSession): readonly Answer[] {
    return this.#answers.of(session);
  }

  /** Gives whether none is left. */
  async sendAnswers(session: OwnedSession): Promise<boolean> {
    const { token = '' } = this.#memory(session.ownerId);
    return !(await this.#answers.send(session, this.#options.server(token))).trouble;
  }

  /**
   * Writes an end down, and gives whether the disk has taken it. It waits like `keepAnswers`: the
   * session is heard no more.
   */
  record(session: OwnedSession, seconds: number | null): boolean {
    const { interviewId: givenId, ownerId } = session;
    this.#answers.writeHeld(session);
    const interviewId = givenId.toLowerCase();
    const nativeDurationSeconds = seconds === null ? null : Math.max(0, Math.floor(seconds));
    // Whoever ends it again knows no better how long it took.
    const intent = this.#open(ownerId).get(interviewId) ?? { interviewId, nativeDurationSeconds };
    this.#memory(ownerId).ends.set(interviewId, intent);
    try {
      this.#journal(ownerId).add(intent);
      return true;
    } catch {
      return false;
    }
  }

  /** Records an end before it returns, and begins to send it. */
  commit(
    session: OwnedSession,
    seconds: number | null,
    { notify = false } = {},
  ): { durable: boolean; sent: Promise<EndResult> } {
    const { ownerId, interviewId } = session;
    const durable = this.record(session, seconds);
    if (notify) this.#memory(ownerId).notice = interviewId.toLowerCase();
    const sent = this.#send(ownerId, interviewId.toLowerCase());
    void sent.then(({ outcome }) => {
      if (outcome !== 'rejected') this.#sendRest(ownerId);
    });
    return { durable, sent };
  }

  /**
   * For a session that its candidate goes back to: forgets its end unless the server has heard of it,
   * and gives the answers that are left.
   */
  async takeBack({ ownerId, interviewId }: OwnedSession): Promise<readonly Answer[]> {
    const { flights } = this.#memory(ownerId);
    const underWay = flights.get(interviewId);
    this.#forget(ownerId, interviewId);
    if (underWay) await within(this.#options.clock, ON_ITS_WAY_MS, underWay);
    // The next end doesn't join one that hangs.
    flights.delete(interviewId);
    return this.answersOf({ ownerId, interviewId });
  }

  /** Sends every open end of a user, and says what is left. */
  async resolve(token: string, ownerId: string): Promise<NativeEndResolution> {
    if (!isWellFormedToken(token) || !isCanonicalUuid(ownerId)) throw this.#invalid;
    const { data: profile } = await this.#proof(token, '/user/profile');
    if (profile?.id !== ownerId) throw this.#invalid;

    this.noteLogin(ownerId, token);
    await this.#sendAll(ownerId);
    this.#sendRest(ownerId);
    const memory = this.#memory(ownerId);
    const left = this.#load(ownerId);
    const stored = left?.map(({ interviewId }) => interviewId) ?? [];
    const volatile = [...memory.ends.keys()].filter((id) => !stored.includes(id)).length;
    const { notice } = memory;
    memory.notice = null;
    return { notice, pending: stored.length, invalid: !left, volatile };
  }

  /** Puts a journal that can't be read aside. Dormant: nothing calls it. */
  quarantineInvalid(ownerId: string): string[] {
    return this.#journal(ownerId).quarantine();
  }

  /** Completes when nothing is being sent, though retries may still wait for their time. */
  async settled(): Promise<void> {
    while (this.#running.size > 0) await Promise.all(this.#running);
  }

  get #invalid(): Error {
    return new Error(`${this.#options.kind.code}_SCOPE_INVALID`);
  }

  get #takesLateAnswers(): boolean {
    return this.#options.kind.waitWhileStuckMs === 0;
  }

  #memory(ownerId: string): OwnerMemory {
    const known = this.#memories.get(ownerId);
    const memory = known ?? { ends: new Map(), flights: new Map(), notice: null };
    this.#memories.set(ownerId, memory);
    return memory;
  }

  #journal(ownerId: string): NativeEndJournal {
    const { kind, root, apiBase } = this.#options;
    return fileNativeEndJournal(join(root, kind.folders.ends), { apiBase, ownerId }, kind);
  }

  #load(ownerId: string): NativeEndIntent[] | undefined {
    try {
      return this.#journal(ownerId).load();
    } catch {
      return undefined;
    }
  }

  /** All that the server hasn't confirmed yet, by session. */
  #open(ownerId: string): Map<string, NativeEndIntent> {
    const all = [...(this.#load(ownerId) ?? []), ...this.#memory(ownerId).ends.values()];
    return new Map(all.map((intent) => [intent.interviewId, intent]));
  }

  /** Tries whatever is left of a user. */
  async #sendAll(ownerId: string): Promise<void> {
    const open = [...this.#open(ownerId).keys()];
    // Nobody waits for answers whose session has ended without them.
    for (const interviewId of this.#overdue(ownerId)) {
      if (!open.includes(interviewId)) this.#track(this.sendAnswers({ interviewId, ownerId }));
    }
    for (const interviewId of open) await this.#send(ownerId, interviewId);
  }

  #overdue(ownerId: string): string[] {
    return this.#takesLateAnswers ? this.#answers.sessionsOf(ownerId) : [];
  }

  /** Tries it a few times more. Each end and each launch begins anew, in place of the one before. */
  #sendRest(ownerId: string): void {
    const memory = this.#memory(ownerId);
    const nextTry = new Timer(this.#options.clock);
    const wait = ([delayMs, ...laterMs]: readonly number[]): void => {
      const isDone = this.#open(ownerId).size === 0 && this.#overdue(ownerId).length === 0;
      if (isDone || !delayMs || memory.nextTry !== nextTry) return;
      const send = (): Promise<void> => this.#sendAll(ownerId).then(() => wait(laterMs));
      nextTry.set(delayMs, () => this.#track(send()));
    };
    memory.nextTry?.clear();
    memory.nextTry = nextTry;
    wait(RETRY_DELAYS_MS);
  }

  /** Whoever comes while a session is being sent joins: what was kept meanwhile goes out, too. */
  #send(ownerId: string, interviewId: string): Promise<EndResult> {
    const { flights } = this.#memory(ownerId);
    const underWay = flights.get(interviewId);
    if (underWay) return underWay;
    const flight = this.#keepTrying({ ownerId, interviewId }).finally(() => {
      if (flights.get(interviewId) === flight) flights.delete(interviewId);
    });
    flights.set(interviewId, flight);
    this.#track(flight);
    return flight;
  }

  async #keepTrying(session: OwnedSession): Promise<EndResult> {
    const { clock, kind, ready } = this.#options;
    await ready?.();
    const startedMs = clock.now();
    let result = await this.#try(session);
    while (result.outcome === 'transient' && clock.now() - startedMs < kind.keepTryingMs) {
      await sleep(clock, PAUSE_MS);
      const { outcome, saved } = await this.#try(session, true);
      result = { outcome, saved: saved || result.saved };
    }
    return result;
  }

  async #try(session: OwnedSession, isRepeated = false): Promise<EndResult> {
    const { ownerId, interviewId } = session;
    const { kind, clock, server } = this.#options;
    const { token } = this.#memory(ownerId);
    const findIntent = () => this.#open(ownerId).get(interviewId);
    if (!token || !findIntent()) return { outcome: 'rejected', saved: false };

    // Whoever has gone back may still be answering.
    const isDue = () => this.#takesLateAnswers || findIntent() !== undefined;
    const sending = this.#answers.send(session, server(token), { isRepeated, isDue });
    const sent = this.#takesLateAnswers ? ifInTime(clock, ANSWERS_FIRST_MS, sending) : sending;
    const { saved = false, trouble } = (await sent) ?? {};
    // The candidate may have gone back to it meanwhile.
    const intent = findIntent();
    if (!intent) return { outcome: 'rejected', saved };
    const outcome = trouble ?? (await this.#end(session, kind.end(intent), token));
    if (outcome === 'ended') {
      this.#forget(ownerId, interviewId);
      if (!this.#takesLateAnswers) this.#answers.keep(session, []);
    }
    return { outcome, saved };
  }

  async #end(
    { ownerId, interviewId }: OwnedSession,
    end: Call,
    token: string,
  ): Promise<EndResult['outcome']> {
    const { kind } = this.#options;
    const ask = (call: Call) => this.#request(token, call);
    const reply = await ask(end);
    if (!reply) return 'transient';
    const { status, data, refusal } = reply;
    const isOurs = data?.id === interviewId && data.userId === ownerId;
    if (isOurs && typeof data.status === 'string' && data.status !== 'IN_PROGRESS') return 'ended';
    const isOver =
      takenOverFromBody(status, refusal) || (await kind.isOver(reply, interviewId, ask));
    if (isOver) return 'ended';
    return kind.rejections.includes(status) ? 'rejected' : 'transient';
  }

  #forget(ownerId: string, interviewId: string): void {
    this.#memory(ownerId).ends.delete(interviewId);
    try {
      this.#journal(ownerId).remove(interviewId);
    } catch {
      // The next resolution finds it again, and the server doesn't mind a second end.
    }
  }

  /** What the server says of a token's rights; without data when it refuses. */
  async #proof(token: string, path: string): Promise<ShortReply> {
    const reply = await this.#request(token, get(path));
    if (!reply) throw new Error(`${this.#options.kind.code}_SCOPE_UNAVAILABLE`);
    return reply;
  }

  #request(token: string, call: Call): Promise<ShortReply | undefined> {
    return askBriefly(this.#options.server(token), call);
  }

  #track(work: Promise<unknown>): void {
    this.#running.add(work);
    void work.then(() => this.#running.delete(work));
  }
}
