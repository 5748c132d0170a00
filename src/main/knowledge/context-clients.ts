/*
 * Holds the clients that one live context uses for its knowledge operations, at most one of each
 * kind, made when first asked for. Each is built on the same base options, which fix the login,
 * the interview and a journal for its kind at that moment, and bring a check that turns false once
 * the live context moves on. Their updates pass through here to the floating window, with small
 * side effects on the way. Disposing ends the clients but leaves their journals alone.
 */
import { randomUUID } from 'node:crypto';
import type { Connection } from '#shared/api/connection';
import type { EventArgs, EventName } from '#shared/bridge/app-bridge';
import { KnowledgeAnswerSession } from '#shared/knowledge/answers/answer-session';
import { KnowledgeScreenshotRetryClient } from '#shared/knowledge/answers/clients';
import { KnowledgeExpansionSession } from '#shared/knowledge/answers/expansion-session';
import { KnowledgeScreenshotAnswerCache } from '#shared/knowledge/answers/identity';
import type { KnowledgeRecoveryKind } from '#shared/knowledge/answers/recovery';
import type { KnowledgeAnswerUpdate } from '#shared/knowledge/answers/updates';
import { demand } from '#shared/knowledge/checks';
import { KnowledgeScreenshotClient } from '#shared/screenshot/knowledge-client';
import type { Clock } from '#shared/time/clock';
import type { LiveContext } from '../activity/live-context';
import { fileKnowledgeJournal } from './file-journal';

export interface KnowledgeDeps {
  readonly live: LiveContext;
  readonly clock: Clock;
  server(token: string): Connection;
  journalRoot(): string;
  /** Tells the floating window, if there is one. */
  notify<Name extends EventName>(name: Name, ...args: EventArgs<Name>): void;
}

/** Holds for as long as the live context is the one of this moment, with its login. */
export function whileUnchanged(live: LiveContext): () => boolean {
  // These are copies of the present values, while the function below reads the live ones at each
  // call. A new revision alone is enough to make it false, even with the same token and interview.
  const { audioContextRevision, authToken, interviewIdRef } = live;
  return () =>
    live.audioContextRevision === audioContextRevision &&
    live.authToken === authToken &&
    live.interviewIdRef === interviewIdRef &&
    !live.authExpiredTerminated;
}

/** All that is kept for the knowledge operations of one live context. Clients are made on first use. */
export class ContextClients {
  readonly screenshotAnswers = new KnowledgeScreenshotAnswerCache();
  /** The newest request for each screenshot. */
  readonly screenshotRequests = new Map<string, symbol>();
  /** For each card, the check that its phrase stands in its answer. */
  readonly parentChecks = new Map<string, AbortController>();
  readonly #deps: KnowledgeDeps;
  readonly #nextRetryRevision: () => number;
  /**
   * A field is there only once its client was made. That lets dispose() go over the values, and
   * hasExpansions look, without making a client that nobody asked for.
   */
  readonly #made: {
    answers?: KnowledgeAnswerSession;
    expansions?: KnowledgeExpansionSession;
    screenshots?: KnowledgeScreenshotClient;
    retries?: KnowledgeScreenshotRetryClient;
  } = {};

  constructor(deps: KnowledgeDeps, nextRetryRevision: () => number) {
    this.#deps = deps;
    this.#nextRetryRevision = nextRetryRevision;
  }

  get hasExpansions(): boolean {
    return this.#made.expansions !== undefined;
  }

  answers(): KnowledgeAnswerSession {
    // The right side runs only when there is no session yet. So the demand for a scope, a token
    // and an interview is made at the first call, and later calls give the same session without
    // asking again.
    this.#made.answers ??= new KnowledgeAnswerSession({
      ...this.#optionsFor('answer'),
      onUpdate: (update) => this.#answerChanged(update),
    });
    return this.#made.answers;
  }

  expansions(): KnowledgeExpansionSession {
    this.#made.expansions ??= new KnowledgeExpansionSession({
      ...this.#optionsFor('expansion'),
      onUpdate: (update) => this.#deps.notify('knowledge-expansion:update', update),
    });
    return this.#made.expansions;
  }

  screenshots(): KnowledgeScreenshotClient {
    this.#made.screenshots ??= new KnowledgeScreenshotClient(this.#optionsFor('screenshot'));
    return this.#made.screenshots;
  }

  retries(): KnowledgeScreenshotRetryClient {
    // The options are needed by name inside onChange, so this returns early instead of using one
    // assignment as the others do. The update then carries the interview that the client was made
    // for, whatever the live context holds by then.
    if (this.#made.retries) return this.#made.retries;
    const options = this.#optionsFor('screenshotRetry');
    this.#made.retries = new KnowledgeScreenshotRetryClient({
      ...options,
      onChange: (snapshot) => {
        const { status } = snapshot;
        // The cache takes the new answer before the window hears of it. A snapshot without an
        // answer leaves the cache as it is, but is still passed on.
        if (status?.qa) this.screenshotAnswers.remember(status.qa, status.previousRevisionId);
        this.#deps.notify('knowledge-screenshot-retry:update', {
          interviewId: options.interviewId,
          revision: this.#nextRetryRevision(),
          snapshot,
        });
      },
    });
    return this.#made.retries;
  }

  /** What is unfinished stays in the journals, where a later context or the history finds it. */
  dispose(): void {
    // This object is finished afterwards: the made clients stay in their fields, so answers()
    // would give the disposed session and not a new one. The next context needs its own instance.
    for (const check of this.parentChecks.values()) check.abort();
    for (const client of Object.values(this.#made)) client.dispose();
    this.screenshotRequests.clear();
  }

  #optionsFor(kind: KnowledgeRecoveryKind) {
    const { live, clock } = this.#deps;
    const { knowledgeScope, authToken, interviewIdRef: interviewId } = live;
    // All three must be there, or making the client throws and nothing is stored, so a later call
    // can try again.
    demand(knowledgeScope && authToken && interviewId, 'KNOWLEDGE_SCOPE_INVALID');
    const server = this.#deps.server(authToken);
    // The kind is part of the scope, so each client gets a journal folder of its own, and one
    // kind's pending operations never show up in another's list.
    const scope = { apiBase: server.base, ownerId: knowledgeScope.ownerId, interviewId, kind };
    return {
      server,
      clock,
      interviewId,
      journal: fileKnowledgeJournal(this.#deps.journalRoot(), scope),
      isCurrent: whileUnchanged(live),
      newOperationId: () => randomUUID(),
      onUnauthorized: (errorCode?: string) => live.notifyAuthExpired(errorCode),
    };
  }

  #answerChanged(update: KnowledgeAnswerUpdate): void {
    const { knowledgeFirstChunk } = this.#deps.live;
    const { provisionalText, phase } = update.snapshot;
    const onFirstChunk = knowledgeFirstChunk.get(update.roundNum);
    // An update with no text yet, such as an empty first one, leaves the callback waiting. A
    // completed answer counts even without provisional text, or its round would wait for ever.
    if (onFirstChunk && (provisionalText !== '' || phase === 'COMPLETED')) {
      // Taken out before it is called, so it runs once for its round, even if it throws or leads
      // to another update.
      knowledgeFirstChunk.delete(update.roundNum);
      onFirstChunk();
    }
    this.#deps.notify('knowledge-answer:update', update);
  }
}
