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
  /** Rounds that aren't saved yet shall still be saved. */
  keepQASaveAuth?: boolean;
  /** The usage of recognition shall still be reported. */
  keepReportAuth?: boolean;
}

/**
 * The interview or practice that the core is listening to, as every road of it needs to know it:
 * answers, expansions, saving, knowledge. Capture's owner begins and ends it.
 */
export class LiveContext {
  authToken: string | undefined;
  /** During a practice, the id of its session. */
  interviewIdRef: string | undefined;
  knowledgeScope: KnowledgeScope | undefined;
  /** Whoever finds another number after a wait has worked for a context that is gone. */
  audioContextRevision = 0;
  /** The newest round, spoken, typed or captured. */
  currentRound = 0;
  /** The login has expired, or a page has given it up: nothing may be asked or kept with it. */
  authExpiredTerminated = false;

  stoppedQASaveAuth: (KeptAuth & { readonly knowledgeManaged: boolean }) | undefined;
  /** Rounds are saved only for as long as this number stays. */
  qaSaveRevision = 0;
  stoppedReportAuth: KeptAuth | undefined;

  /** The running plain answer of each round. */
  readonly answerAborts = new Map<number, AbortController>();
  /** The running plain expansion of each card. */
  readonly expansionAborts = new Map<string, AbortController>();
  /** For each round, what waits for the first text of its knowledge answer. */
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

  /** For whoever keeps something for one context: it is replaced or stopped, so give that up. */
  onLeft(listener: () => void): () => void {
    return this.#left.on(listener);
  }

  /** The server has refused the login. The interview's owner has dealt with it on return. */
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

  /** Capture stops. Only what is kept by name can still be asked of the server. */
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

  /** The login is no good any more: no copy of its token stays. */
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
