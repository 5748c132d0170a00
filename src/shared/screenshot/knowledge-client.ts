import { at, type Call, form, get, post } from '#shared/api/call';
import { uploadTimeMs } from '#shared/api/time-limits';
import { isCanonicalUuid } from '#shared/base/uuid';
import { EventOrder } from '#shared/knowledge/answers/body';
import {
  KnowledgeLine,
  type KnowledgeLineOptions,
  type OperationRequest,
} from '#shared/knowledge/answers/line';
import {
  isTerminal,
  type KnowledgeStatus,
  parseKnowledgeStatus,
} from '#shared/knowledge/answers/status';
import { hasCode } from '#shared/knowledge/answers/strict';
import { demand } from '#shared/knowledge/checks';
import {
  answersSelection,
  isScreenshotCancellation,
  type KnowledgeScreenshotResolution,
  type KnowledgeScreenshotStatus,
  parseKnowledgeScreenshotResolution,
  parseKnowledgeScreenshotStatus,
  QUESTION_ID,
  screenshotPhase,
} from './knowledge-protocol';

const MAX_KNOWLEDGE_IMAGE_BYTES = 5 * 1024 * 1024;

/** For every request, a streamed answer included. A picture gets time for its way on top. */
const REQUEST_LIMIT_MS = 65_000;
const MAX_RUNNING_REQUESTS = 50;

const RECOVERY_REQUIRED = 'KNOWLEDGE_RECOVERY_REQUIRED';

interface AnswerListener {
  /** The server has begun the answer. */
  onAccepted(): void;
  onDelta(text: string): void;
}

export const isUploadSize = (bytes: number): boolean =>
  bytes > 0 && bytes <= MAX_KNOWLEDGE_IMAGE_BYTES;

/** The screenshot operations of one interview. A failure leaves an operation in the journal. */
export class KnowledgeScreenshotClient {
  readonly #interviewId: string;
  readonly #line: KnowledgeLine;
  /** Seen on the server, which therefore can't claim any more that it never accepted them. */
  readonly #observed = new Set<string>();

  constructor(options: KnowledgeLineOptions) {
    this.#interviewId = options.interviewId;
    this.#line = new KnowledgeLine(options);
  }

  pendingOperationIds(): string[] {
    this.#line.checkScope();
    return [...this.#line.pending];
  }

  async upload(id: string, image: Blob): Promise<KnowledgeScreenshotStatus> {
    this.#line.checkScope();
    const isNew = isCanonicalUuid(id) && !this.#line.pending.has(id);
    demand(isNew && !this.#line.isFull && isUploadSize(image.size), 'KNOWLEDGE_UPLOAD_INVALID');
    this.#line.enter(id);
    const body = form({ operationId: id, file: { file: image, fileName: 'screenshot' } });
    return this.#settling(
      id,
      (request) => this.#status(id, post('/screenshots', body), request),
      REQUEST_LIMIT_MS + uploadTimeMs(image.size),
    );
  }

  /** Reads what became of a picture, and closes an operation whose picture never arrived. */
  recover(id: string): Promise<KnowledgeScreenshotResolution> {
    const path = at`/screenshots/${id}`;
    return this.#settling(id, (request) =>
      this.#status(id, get(path), request).catch(async (error: unknown) => {
        if (!hasCode(error, 'KNOWLEDGE_NOT_FOUND')) throw error;
        const wasAccepted = this.#observed.has(id);
        return this.#resolutionIn(id, await this.#line.closing(path, request, wasAccepted));
      }),
    );
  }

  async select(id: string, questionId: string): Promise<KnowledgeScreenshotStatus> {
    demand(QUESTION_ID.test(questionId), 'KNOWLEDGE_SELECTION_INVALID');
    const call = post(at`/screenshots/${id}/selection`, { questionId });
    return this.#settling(id, (request) => this.#status(id, call, request));
  }

  cancel(id: string): Promise<KnowledgeScreenshotResolution> {
    const call = post(at`/screenshots/${id}/cancel`, {});
    return this.#settling(id, async (request) =>
      this.#resolutionIn(id, await this.#line.data(call, request)),
    );
  }

  /** Streams the answer to the chosen question, unless the server has begun one already. */
  async generate(id: string, listener: AnswerListener): Promise<KnowledgeStatus> {
    const answer = await this.#request(id, async (request) => {
      const screenshot = await this.#status(id, get(at`/screenshots/${id}`), request);
      if (screenshot.answer) return screenshot.answer;
      if (!this.#line.pending.has(id)) {
        demand(!this.#line.isFull, RECOVERY_REQUIRED);
        this.#line.enter(id);
      }
      return this.#stream(screenshot, request, listener);
    });
    if (isTerminal(answer.state)) this.#line.settle(id);
    return answer;
  }

  dispose(): void {
    this.#line.dispose();
  }

  async #stream(
    { operationId, answerOperationId, selectedQuestion }: KnowledgeScreenshotStatus,
    request: OperationRequest,
    { onAccepted, onDelta }: AnswerListener,
  ): Promise<KnowledgeStatus> {
    const order = new EventOrder(answerOperationId);
    let final: KnowledgeStatus | undefined;
    const call = post(at`/screenshots/${operationId}/generation`, {});
    await this.#line.events(call, request, (event) => {
      this.#line.checkScope();
      demand(!request.signal.aborted);
      const step = order.take(event);
      if (step.kind === 'accepted') onAccepted();
      else if (step.kind === 'text') onDelta(step.text);
      else if (step.kind === 'state') {
        final = parseKnowledgeStatus(event.status, answerOperationId, order.generationId);
        demand(answersSelection(final, selectedQuestion));
      } else {
        const isBlocked = step.kind === 'error' && event.errorCode === 'CONTENT_BLOCKED';
        throw new Error(isBlocked ? 'KNOWLEDGE_CONTENT_BLOCKED' : RECOVERY_REQUIRED);
      }
    });
    demand(final, RECOVERY_REQUIRED);
    return final;
  }

  async #request<Result>(
    id: string,
    work: (request: OperationRequest) => Promise<Result>,
    limitMs = REQUEST_LIMIT_MS,
  ) {
    const { running } = this.#line;
    this.#line.checkScope();
    demand(isCanonicalUuid(id), 'KNOWLEDGE_OPERATION_INVALID');
    demand(running.size < MAX_RUNNING_REQUESTS || running.has(id), RECOVERY_REQUIRED);
    return this.#line.request(id, limitMs, async (request) => {
      const result = await work(request);
      this.#line.checkScope();
      demand(!request.signal.aborted, 'KNOWLEDGE_SUPERSEDED');
      return result;
    });
  }

  async #settling<Result extends KnowledgeScreenshotResolution>(
    id: string,
    work: (request: OperationRequest) => Promise<Result>,
    limitMs?: number,
  ): Promise<Result> {
    const result = await this.#request(id, work, limitMs);
    if (isTerminal(screenshotPhase(result))) this.#line.settle(id);
    return result;
  }

  async #status(id: string, call: Call, request: OperationRequest) {
    const data = await this.#line.data(call, request);
    const status = parseKnowledgeScreenshotStatus(data, this.#interviewId, id);
    this.#observed.add(id);
    return status;
  }

  #resolutionIn(id: string, data: unknown): KnowledgeScreenshotResolution {
    const result = parseKnowledgeScreenshotResolution(data, this.#interviewId, id);
    if (!isScreenshotCancellation(result)) this.#observed.add(id);
    else demand(!this.#observed.has(id), 'KNOWLEDGE_CANCELLATION_INVALID');
    return result;
  }
}
