import { randomUUID } from 'node:crypto';
import { REFERENCES_HEADER } from '#shared/knowledge/answer-references';
import type { KnowledgeSources } from '#shared/knowledge/answers/sources';
import { isTerminal, type OperationStatus } from '#shared/knowledge/answers/status';
import type { Clock } from '#shared/time/clock';
import { wireTime } from '../../clock';
import { eventStream, frame, type Piece, type Reply } from '../../replies';
import { paced, tokensOf, writingTimeMs } from '../answers-model';
import type { Excerpt } from './excerpts';

const LEASE_MS = 120_000;

/** So long after the last token, a generation that nobody listens to any more is stored. */
const STORING_MS = 500;

/** So many tokens get out before a check of the content stops them. */
const TOKENS_BEFORE_BLOCK = 3;

/** What an operation is to write, and what its family adds to its status. */
export interface Commission {
  readonly text: string;
  readonly excerpts: readonly Excerpt[];
  /** The members of the status while there is no result. */
  readonly members: object;
  /** Stores the finished text, and gives the members that tell of it. */
  store(text: string, sources: KnowledgeSources): object;
}

const labelOf = (at: number): string => `K${at + 1}`;

function sourcesOf(excerpts: readonly Excerpt[]): KnowledgeSources {
  const wereFound = excerpts.length > 0;
  return {
    protocolVersion: 1,
    status: wereFound ? 'AVAILABLE' : 'NO_SOURCES',
    semanticSupport: 'NOT_EVALUATED',
    retrievalStatus: wereFound ? 'MATCH' : 'NO_MATCH',
    sources: excerpts.map((detail, at) => ({
      label: labelOf(at),
      supplied: true,
      declared: true,
      availability: 'AVAILABLE',
      detail,
    })),
  };
}

function referencesOf(excerpts: readonly Excerpt[]) {
  if (excerpts.length === 0) return undefined;
  // Each quotation is a line, also of a passage that has several.
  const quotes = excerpts.map(({ excerpt }, at) => ({
    label: labelOf(at),
    quote: excerpt.replace(/\s+/g, ' '),
  }));
  const lines = quotes.map(({ label, quote }) => `\n- 「${quote}」[${label}]`);
  return { text: `\n\n${REFERENCES_HEADER}${lines.join('')}`, quotes };
}

/** One accepted operation. It runs to its end whether or not its client stays. */
export class Generation {
  readonly #clock: Clock;
  readonly #commission: Commission;
  readonly #isBlocked: boolean;
  readonly #tokens: string[];
  readonly #head: OperationStatus;
  #result: object = {};

  constructor(clock: Clock, operationId: string, commission: Commission, isBlocked: boolean) {
    this.#clock = clock;
    this.#commission = commission;
    this.#isBlocked = isBlocked;
    const { text, excerpts } = commission;
    const citations = excerpts.map((_, at) => `[${labelOf(at)}]`).join('');
    // Behind it they would keep a block of code from ending.
    const gap = citations && text.endsWith('```') ? '\n\n' : '';
    const tokens = tokensOf(text + gap + citations);
    this.#tokens = isBlocked ? tokens.slice(0, TOKENS_BEFORE_BLOCK) : tokens;
    this.#head = {
      protocolVersion: 1,
      operationId,
      generationId: randomUUID(),
      state: 'DISPATCHED',
      failureCode: null,
      leaseExpired: false,
      expiresAt: wireTime(clock.now() + LEASE_MS),
      finishedAt: null,
    };
    clock.setTimeout(() => this.#finish(), writingTimeMs(this.#tokens) + STORING_MS);
  }

  get status(): OperationStatus {
    return { ...this.#head, ...this.#commission.members, ...this.#result };
  }

  cancel(): void {
    if (!this.#hasEnded) this.#end('CANCELED');
  }

  stream(): Reply {
    return eventStream(this.#pieces());
  }

  /** For a request that repeats the one that began it. */
  retell(): Reply {
    return eventStream([this.#event('state', { status: this.status })]);
  }

  get #hasEnded(): boolean {
    return isTerminal(this.#head.state);
  }

  *#pieces(): Generator<Piece> {
    const { generationId } = this.#head;
    yield this.#event('accepted', { generationId });
    const deltas = paced(this.#tokens, (text, at) =>
      this.#event('delta', { generationId, sequence: at + 1, text }),
    );
    for (const piece of deltas) if (this.#head.state !== 'CANCELED') yield piece;
    this.#finish();

    const references = referencesOf(this.#commission.excerpts);
    if (references && this.#head.state === 'COMPLETED') {
      const sequence = this.#tokens.length + 1;
      yield this.#event('references', { generationId, sequence, ...references });
    }
    yield this.#head.state === 'FAILED'
      ? this.#event('error', {
          code: 'ANSWER_GENERATION_FAILED',
          readStatus: true,
          errorCode: this.#head.failureCode,
          message: '该内容不符合规范，已停止生成',
        })
      : this.#event('state', { status: this.status });
  }

  #finish(): void {
    if (this.#hasEnded) return;
    this.#end(this.#isBlocked ? 'FAILED' : 'COMPLETED');
    if (this.#isBlocked) {
      this.#head.failureCode = 'CONTENT_BLOCKED';
      return;
    }
    const { excerpts, store } = this.#commission;
    const text = this.#tokens.join('') + (referencesOf(excerpts)?.text ?? '');
    this.#result = store(text, sourcesOf(excerpts));
  }

  #end(state: OperationStatus['state']): void {
    this.#head.state = state;
    this.#head.finishedAt = wireTime(this.#clock.now());
  }

  #event(type: string, members: object): string {
    return frame({ type, protocolVersion: 1, operationId: this.#head.operationId, ...members });
  }
}
