import { demand } from '#shared/knowledge/checks';
import type { AskedSource } from '#shared/questions/events';
import { KnowledgeGenerationClient } from './clients';
import type { KnowledgeLineOptions } from './line';
import { isRunning, type KnowledgeOperationSnapshot, type KnowledgeSessionState } from './snapshot';
import type { KnowledgeAnswerUpdate } from './updates';

export interface KnowledgeSessionOptions<Update> extends KnowledgeLineOptions {
  /** In lower case. */
  newOperationId(): string;
  onUpdate(update: Update): void;
}

/** The operation that answers a round at present. */
interface RoundAnswer {
  readonly roundNum: number;
  readonly operationId: string;
  readonly question: string;
  readonly sourceType: AskedSource;
  revision: number;
  /** While it is looked into, its row hears of nothing: a new operation may take its place. */
  isQuiet?: boolean;
}

export const isRoundNumber = (value: number): boolean => Number.isSafeInteger(value) && value >= 1;

/** Knows which operation answers which round of an interview, and never lets two run for one. */
export class KnowledgeAnswerSession {
  readonly #options: KnowledgeSessionOptions<KnowledgeAnswerUpdate>;
  readonly #client: KnowledgeGenerationClient;
  readonly #rounds = new Map<number, RoundAnswer>();
  /** Made before the client starts, whose first change must find its round already. */
  #nextOperationId = '';
  #revision = 0;

  constructor(options: KnowledgeSessionOptions<KnowledgeAnswerUpdate>) {
    this.#options = options;
    this.#client = new KnowledgeGenerationClient({
      ...options,
      newOperationId: () => this.#nextOperationId,
      onChange: (snapshot) => this.#changed(snapshot),
    });
  }

  /**
   * Begins anew where the round has no answer to this question, or has a finished one that is to be
   * replaced.
   */
  async answer(
    roundNum: number,
    question: string,
    sourceType: AskedSource,
    regenerate = false,
  ): Promise<KnowledgeOperationSnapshot> {
    demand(isRoundNumber(roundNum), 'KNOWLEDGE_ROUND_INVALID');
    const previous = this.#rounds.get(roundNum);
    const isSame = previous?.question.trim() === question.trim();
    const known = this.snapshotOf(roundNum);
    if (previous && known?.phase === 'RECOVERABLE') {
      const found = await this.#lookInto(previous, isSame);
      if (found) return found;
    } else if (known && (isRunning(known.phase) || (isSame && !regenerate))) {
      return known;
    }

    const operationId = this.#options.newOperationId();
    const source = previous?.sourceType ?? sourceType;
    this.#nextOperationId = operationId;
    this.#rounds.set(roundNum, {
      roundNum,
      operationId,
      question,
      sourceType: source,
      revision: 0,
    });
    try {
      return this.#client.begin(question, source, roundNum).completion;
    } catch (error) {
      if (this.#client.snapshot(operationId)) throw error;
      if (previous) this.#rounds.set(roundNum, previous);
      else this.#rounds.delete(roundNum);
      throw error;
    }
  }

  snapshotOf(roundNum: number): KnowledgeOperationSnapshot | undefined {
    const round = this.#rounds.get(roundNum);
    return round && this.#client.snapshot(round.operationId);
  }

  state(): KnowledgeSessionState<KnowledgeAnswerUpdate> {
    return {
      pendingOperationIds: this.#client.pendingOperationIds(),
      updates: [...this.#rounds.values()].flatMap((round) => {
        const snapshot = this.#client.snapshot(round.operationId);
        return snapshot ? this.#updateOf(round, snapshot) : [];
      }),
    };
  }

  recover(operationId: string): Promise<KnowledgeOperationSnapshot> {
    return this.#client.recover(operationId);
  }

  cancel(operationId: string): Promise<KnowledgeOperationSnapshot> {
    return this.#client.cancel(operationId);
  }

  dispose(): void {
    this.#client.dispose();
    this.#rounds.clear();
  }

  /**
   * What became of an unconfirmed answer; nothing when the question has to be asked anew. The answer
   * to a question that has changed is cancelled first, or it could come last and be stored over the
   * new one.
   */
  async #lookInto(round: RoundAnswer, isSame: boolean) {
    round.isQuiet = true;
    try {
      if (!isSame) {
        const { phase } = await this.cancel(round.operationId);
        demand(phase !== 'RECOVERABLE', 'KNOWLEDGE_CANCELLATION_UNCONFIRMED');
        return undefined;
      }
      const found = await this.recover(round.operationId);
      if (found.phase === 'FAILED' || found.phase === 'CANCELED') return undefined;
      this.#options.onUpdate(this.#updateOf(round, found));
      return found;
    } finally {
      round.isQuiet = false;
    }
  }

  /** An operation that was replaced, or that an earlier run began, has no row to show it. */
  #changed(snapshot: KnowledgeOperationSnapshot): void {
    this.#revision++;
    const round = [...this.#rounds.values()].find(
      (one) => one.operationId === snapshot.operationId,
    );
    if (!round) return;
    round.revision = this.#revision;
    if (round.isQuiet) return;
    this.#options.onUpdate(this.#updateOf(round, snapshot));
  }

  #updateOf(round: RoundAnswer, snapshot: KnowledgeOperationSnapshot): KnowledgeAnswerUpdate {
    const { roundNum, revision, question, sourceType } = round;
    const { interviewId } = this.#options;
    return { interviewId, roundNum, revision, snapshot, question, sourceType };
  }
}
