import { Signal } from '#shared/base/signal';
import { isCanonicalUuid } from '#shared/base/uuid';
import type { EventArgs, EventName } from '#shared/bridge/app-bridge';
import { getFloatingWindow } from '../bridge/open-windows';
import { tell } from '../bridge/tell';

/** Whose knowledge bases ground the answers of an interview. */
interface KnowledgeScope {
  readonly protocolVersion: 1;
  readonly ownerId: string;
}

/** What a request for an interview needs after that interview's capture has stopped. */
export interface KeptAuth {
  readonly interviewId: string;
  readonly token: string;
}

export interface AudioStopOptions {
  /** Keeps the login for saving the rounds that aren't saved yet. */
  keepQASaveAuth?: boolean;
  /** Keeps the login for reporting how much recognition was used. */
  keepReportAuth?: boolean;
}

/**
 * The interview or practice that the core is listening to. Answers, expansions, saving and
 * knowledge read here for whom they ask the server, and whether their work is still wanted.
 */
export class LiveContext {
  authToken: string | undefined;
  /** During a practice, the id of its session. */
  interviewIdRef: string | undefined;
  knowledgeScope: KnowledgeScope | undefined;
  /** Grows with each change of context. A result that was begun under another number is dropped. */
  audioContextRevision = 0;
  /** The newest round, spoken, typed or captured. */
  currentRound = 0;
  /** The login has expired, or a page has given it up: nothing may be asked or kept with it. */
  authExpiredTerminated = false;

  stoppedQASaveAuth: (KeptAuth & { readonly knowledgeManaged: boolean }) | undefined;
  /** Grows when the login for saving is dropped. A save that was begun before gives up. */
  qaSaveRevision = 0;
  stoppedReportAuth: KeptAuth | undefined;

  /** The running plain answer of each round. */
  readonly answerAborts = new Map<number, AbortController>();
  /** The running plain expansion of each card. */
  readonly expansionAborts = new Map<string, AbortController>();
  /** What to call, by round, when the first text of a round's knowledge answer arrives. */
  readonly knowledgeFirstChunk = new Map<number, () => void>();

  readonly #left = new Signal<void>('[AudioPipeline] context listener threw:');
  readonly #authExpired = new Signal<string | undefined>('[AudioPipeline] expiry listener threw:');

  /** Tells the floating window, if there is one. */
  notify<N extends EventName>(name: N, ...args: EventArgs<N>): void {
    tell(getFloatingWindow(), name, ...args);
  }

  nextRound(): number {
    return ++this.currentRound;
  }

  /** Tells the listener when the context is replaced or stopped, so that it lets go of its work. */
  onLeft(listener: () => void): () => void {
    return this.#left.on(listener);
  }

  /** Tells the interview's owner, who acts at once, that the server has refused the login. */
  notifyAuthExpired(errorCode?: string): void {
    this.#authExpired.raise(errorCode);
  }

  onAuthExpired(listener: (errorCode: string | undefined) => void): () => void {
    return this.#authExpired.on(listener);
  }

  set(
    token: string,
    interviewId: string,
    knowledge?: { protocolVersion: number; ownerId: string },
  ): void {
    const isValid =
      !knowledge ||
      (knowledge.protocolVersion === 1 &&
        isCanonicalUuid(knowledge.ownerId) &&
        isCanonicalUuid(interviewId));
    if (!isValid) throw new Error('KNOWLEDGE_SCOPE_INVALID');

    this.clearStoppedQASaveContext();
    this.#leave();
    this.knowledgeScope = knowledge && { protocolVersion: 1, ownerId: knowledge.ownerId };
    this.authToken = token;
    this.interviewIdRef = interviewId;
    if (this.stoppedReportAuth?.interviewId !== interviewId) this.stoppedReportAuth = undefined;
    this.authExpiredTerminated = false;
  }

  /** Capture begins: rounds count from 1, and nothing of an earlier capture goes on. */
  beginRounds(): void {
    this.currentRound = 0;
    this.#abortRequests();
  }

  /** Capture stops. The login is forgotten, but for the work that the options name. */
  stop({ keepQASaveAuth, keepReportAuth }: AudioStopOptions): void {
    const auth = this.#auth();
    if (!keepQASaveAuth || this.authExpiredTerminated) this.clearStoppedQASaveContext();
    else if (auth) this.stoppedQASaveAuth = { ...auth, knowledgeManaged: !!this.knowledgeScope };
    this.#leave();
    this.knowledgeScope = undefined;
    this.#abortRequests();
    this.stoppedReportAuth = keepReportAuth && !this.authExpiredTerminated ? auth : undefined;
    this.currentRound = 0;
    this.authToken = undefined;
    this.interviewIdRef = undefined;
    this.knowledgeFirstChunk.clear();
  }

  /** Removes every copy of a login that is no longer valid. */
  dropLogin(): void {
    this.clearStoppedQASaveContext();
    this.authExpiredTerminated = true;
    this.authToken = undefined;
    this.interviewIdRef = undefined;
    this.stoppedReportAuth = undefined;
  }

  clearStoppedQASaveContext(): void {
    this.stoppedQASaveAuth = undefined;
    this.qaSaveRevision++;
  }

  #auth(): KeptAuth | undefined {
    const { authToken: token, interviewIdRef: interviewId } = this;
    return token && interviewId ? { interviewId, token } : undefined;
  }

  #leave(): void {
    this.audioContextRevision++;
    this.#left.raise();
  }

  #abortRequests(): void {
    for (const running of [this.answerAborts, this.expansionAborts]) {
      for (const request of running.values()) request.abort();
      running.clear();
    }
  }
}

export const liveContext = new LiveContext();
