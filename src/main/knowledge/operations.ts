/*
 * Passes knowledge requests on to clients that belong to the current live context. The clients are
 * made on first use and dropped when the context is left, so a later request gets a fresh set.
 * Screenshot requests share one wrapper, which lets a newer request silence an older one,
 * publishes the steps to the window and gives failures of the work a single code. Stored answers
 * found in those steps are remembered and move the live round number forward.
 */
import { isCanonicalUuid } from '#shared/base/uuid';
import type { KnowledgeScreenshotRetryInput } from '#shared/knowledge/answers/clients';
import type { KnowledgeQA } from '#shared/knowledge/answers/status';
import { hasCode } from '#shared/knowledge/answers/strict';
import { demand } from '#shared/knowledge/checks';
import { isUploadSize, type KnowledgeScreenshotClient } from '#shared/screenshot/knowledge-client';
import {
  isScreenshotCancellation,
  type KnowledgeScreenshotResult,
  type KnowledgeScreenshotStep,
} from '#shared/screenshot/knowledge-protocol';
import { ContextClients, type KnowledgeDeps, whileUnchanged } from './context-clients';

type Publish = (step: KnowledgeScreenshotStep) => void;

interface ParentCheck {
  readonly signal: AbortSignal;
  isLive(): boolean;
  abort(): void;
  end(): void;
}

/**
 * Results come in two shapes: some hold the stored answer under answer.qa, others directly under
 * qa. A null in either place becomes undefined.
 */
function storedAnswerIn(result: KnowledgeScreenshotResult): KnowledgeQA | undefined {
  if (isScreenshotCancellation(result)) return undefined;
  return ('answer' in result ? result.answer?.qa : result.qa) ?? undefined;
}

/** The knowledge operations of the live interview, as the floating window and the answers need them. */
export class KnowledgeOperations {
  readonly #deps: KnowledgeDeps;
  /** For each picture on its way to the server, the end of that way. */
  readonly #sending = new Map<string, Promise<void>>();
  #ofContext: ContextClients | undefined;
  /** Both only ever grow, so no window takes an older event for a newer one. */
  #screenshotRevision = 0;
  #retryRevision = 0;

  constructor(deps: KnowledgeDeps) {
    this.#deps = deps;
  }

  answers() {
    return this.#clients.answers();
  }

  answerState() {
    // The scope is tested first because the getter behind answers() would build a set of clients
    // just to say that nothing is pending.
    return this.#hasScope ? this.answers().state() : { pendingOperationIds: [], updates: [] };
  }

  /**
   * Being async, this turns a throw from #about into a rejection, so a caller has only the promise
   * to handle.
   */
  async recoverAnswer(operationId: string) {
    return this.#about(operationId).answers().recover(operationId);
  }

  async cancelAnswer(operationId: string) {
    return this.#about(operationId).answers().cancel(operationId);
  }

  expansions() {
    return this.#clients.expansions();
  }

  expansionState() {
    return this.#hasScope ? this.expansions().state() : { pendingOperationIds: [], updates: [] };
  }

  async recoverExpansion(operationId: string) {
    return this.#about(operationId).expansions().recover(operationId);
  }

  async cancelExpansion(operationId: string) {
    return this.#about(operationId).expansions().cancel(operationId);
  }

  async dismissExpansion(cardId: string): Promise<void> {
    if (!this.#hasScope) return;
    // Aborted before the dismissal is awaited, so the check's isLive is already false in the
    // meantime.
    this.#clients.parentChecks.get(cardId)?.abort();
    await this.expansions().dismiss(cardId);
  }

  async dismissExpansionsOf(roundNum: number): Promise<void> {
    if (this.#clients.hasExpansions) await this.expansions().dismissRound(roundNum);
  }

  /** A card's check is aborted by a newer one, by its dismissal and by the end of the context. */
  beginParentCheck(cardId: string): ParentCheck {
    const { parentChecks } = this.#clients;
    const isUnchanged = whileUnchanged(this.#deps.live);
    const check = new AbortController();
    parentChecks.get(cardId)?.abort();
    parentChecks.set(cardId, check);
    return {
      signal: check.signal,
      isLive: () => isUnchanged() && !check.signal.aborted,
      abort: () => check.abort(),
      // Only the check that is still registered is removed. If a newer one has taken over the
      // card, the older one's end must leave it in place, or the next abort would miss it.
      end: () => parentChecks.get(cardId) === check && parentChecks.delete(cardId),
    };
  }

  screenshotAnswer(qaId: string, revisionId: string | undefined): KnowledgeQA | undefined {
    return this.#clients.screenshotAnswers.read(qaId, revisionId);
  }

  screenshotRetryState() {
    const retries = this.#hasScope ? this.#clients.retries() : undefined;
    return { pendingOperationIds: retries?.pendingOperationIds() ?? [] };
  }

  async generateScreenshotRetry(input: KnowledgeScreenshotRetryInput) {
    demand(this.#hasScope, 'KNOWLEDGE_REQUEST_INVALID');
    return this.#clients.retries().begin(input).completion;
  }

  async recoverScreenshotRetry(operationId: string) {
    return this.#about(operationId).retries().recover(operationId);
  }

  async cancelScreenshotRetry(operationId: string) {
    return this.#about(operationId).retries().cancel(operationId);
  }

  screenshotState() {
    const screenshots = this.#hasScope ? this.#clients.screenshots() : undefined;
    return { pendingOperationIds: screenshots?.pendingOperationIds() ?? [] };
  }

  /** A picture was taken. `sent` completes once it has been uploaded, or can't be. */
  expectScreenshot(operationId: string, sent: Promise<void>): void {
    this.#sending.set(operationId, sent);
    // The promise that finally returns is not handled here, so a failure of the upload has to be
    // caught before sent is passed in.
    void sent.finally(() => this.#sending.delete(operationId));
  }

  async uploadScreenshot(operationId: string, image: Uint8Array) {
    // Tested outside the shared wrapper, so a wrong size, such as an empty picture, is refused
    // without a published step and without displacing another request.
    demand(isUploadSize(image.byteLength), 'KNOWLEDGE_UPLOAD_INVALID');
    return this.#screenshotRequest(operationId, (client) =>
      client.upload(operationId, new Blob([new Uint8Array(image)])),
    );
  }

  /** Until the picture has arrived, a look only waits: asking the server would call the upload off. */
  async recoverScreenshot(operationId: string) {
    const sent = this.#sending.get(operationId);
    // A look that has waited gets undefined instead of a result.
    if (sent) return sent.then(() => undefined);
    return this.#screenshotRequest(operationId, (client) => client.recover(operationId));
  }

  selectScreenshot(operationId: string, questionId: string) {
    return this.#screenshotRequest(operationId, (client) => client.select(operationId, questionId));
  }

  cancelScreenshot(operationId: string) {
    return this.#screenshotRequest(operationId, (client) => client.cancel(operationId));
  }

  generateScreenshot(operationId: string) {
    return this.#screenshotRequest(operationId, async (client, publish) => {
      // Generation starts from what the server holds. Publishing that state also takes in the
      // round number of an answer that is already stored, which is why none is reserved below in
      // that case.
      const result = await client.recover(operationId);
      publish({ phase: 'STATE', result });
      // Thrown inside the work, so the caller sees KNOWLEDGE_SCREENSHOT_RECOVERY_REQUIRED and
      // finds this code only as its cause.
      demand(!isScreenshotCancellation(result), 'KNOWLEDGE_OPERATION_CLOSED');
      // The server takes the number after the highest that it knows, and tells it only at the end.
      const { live } = this.#deps;
      // Say round 1 is reserved here and a question takes 2 before the server accepts. Then
      // onAccepted sees that 2 is not 1 and takes 3 as well, so the next question gets 4 and can't
      // collide with the screenshot.
      const reserved = result.answer ? undefined : live.nextRound();
      return client.generate(operationId, {
        onAccepted() {
          // A question that was asked meanwhile may have reached the server first.
          if (live.currentRound !== reserved) live.nextRound();
        },
        onDelta: (text) => publish({ phase: 'DELTA', text }),
      });
    });
  }

  get #hasScope(): boolean {
    return this.#deps.live.knowledgeScope !== undefined;
  }

  get #clients(): ContextClients {
    if (this.#ofContext) return this.#ofContext;
    // The counter stays in this object and only the function is handed over, so retry revisions go
    // on rising across contexts.
    const clients = new ContextClients(this.#deps, () => ++this.#retryRevision);
    const stopListening = this.#deps.live.onLeft(() => {
      stopListening();
      // Forgotten before the disposal, so code that runs during it can't be handed clients that
      // are closing.
      this.#ofContext = undefined;
      clients.dispose();
    });
    this.#ofContext = clients;
    return clients;
  }

  #about(operationId: string): ContextClients {
    demand(this.#hasScope && isCanonicalUuid(operationId), 'KNOWLEDGE_OPERATION_INVALID');
    return this.#clients;
  }

  /** Only the newest request for a screenshot is heard. Whatever fails, the way on is to recover. */
  async #screenshotRequest<Result extends KnowledgeScreenshotResult>(
    operationId: string,
    work: (client: KnowledgeScreenshotClient, publish: Publish) => Promise<Result>,
  ): Promise<Result> {
    // Held for the whole request: if the context changes midway, the request still looks for its
    // mark in its own set of clients, not in the new one.
    const clients = this.#about(operationId);
    // A fresh Symbol equals no other, so a second request with the same operation id replaces the
    // mark and the first stops being live.
    const request = Symbol();
    clients.screenshotRequests.set(operationId, request);
    const isLive = () => clients.screenshotRequests.get(operationId) === request;
    const publish: Publish = (step) => {
      // This is how an overtaken request ends: its next step throws out of the work, and the catch
      // below publishes nothing because the mark is no longer its own. A cancel during a
      // generation therefore has the last word, even if the generated result still arrives.
      demand(isLive(), 'KNOWLEDGE_SCOPE_CHANGED');
      this.#publishScreenshot(operationId, step);
    };
    try {
      const result = await work(clients.screenshots(), publish);
      publish({ phase: 'STATE', result });
      return result;
    } catch (cause) {
      const isBlocked = hasCode(cause, 'KNOWLEDGE_CONTENT_BLOCKED');
      if (isLive()) publish({ phase: 'RECOVERABLE', ...(isBlocked && { blocked: true }) });
      throw new Error('KNOWLEDGE_SCREENSHOT_RECOVERY_REQUIRED', { cause });
    } finally {
      // An overtaken request must not delete the mark, since it now belongs to the newer one.
      if (isLive()) clients.screenshotRequests.delete(operationId);
    }
  }

  #publishScreenshot(operationId: string, step: KnowledgeScreenshotStep): void {
    const { live, notify } = this.#deps;
    const qa = step.phase === 'STATE' && storedAnswerIn(step.result);
    // The larger number wins, so reading an old answer never moves the count back: at round 3, a
    // stored answer of round 2 leaves it at 3.
    if (qa) {
      this.#clients.screenshotAnswers.remember(qa);
      // The server numbers these rounds; the next question must not take the same number.
      live.currentRound = Math.max(live.currentRound, qa.roundNumber);
    }
    // One counter serves all screenshot operations, so the revisions of a single operation may
    // skip numbers but still rise.
    const revision = ++this.#screenshotRevision;
    const interviewId = live.interviewIdRef;
    notify('knowledge-screenshot:update', { interviewId, operationId, revision, ...step });
  }
}
