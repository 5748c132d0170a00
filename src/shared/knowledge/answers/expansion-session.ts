/*
 * Ties expansion cards to the operations that fill them and reports each change of a visible card.
 * `expand` registers the card under a fresh operation id before the client begins, and `#changed`
 * later finds the card by that id. `dismiss` hides a card at once but forgets it only when its
 * operation has ended, so a hidden card can outlive its place on screen. `state` gives the whole
 * picture, the callback only single changes.
 */
import { isRoundNumber, type KnowledgeSessionOptions } from './answer-session';
import { KnowledgeExpansionClient, type KnowledgeExpansionInput } from './clients';
import type { KnowledgeSessionState } from './snapshot';
import { isTerminal } from './status';
import type { KnowledgeExpansionUpdate } from './updates';

/**
 * Hidden cards count towards this too, until their operations are known to have ended.
 */
const MAX_CARDS = 50;
const CARD_ID = /^[\w-]{1,80}$/;
/**
 * All four fields must be equal for a repeated call to count as the same wish. They are compared
 * as given, so a concept with an extra space is a different wish.
 */
const INPUT_FIELDS = ['parentQaId', 'parentAnswerRevisionId', 'conceptText', 'action'] as const;

type Snapshot = KnowledgeExpansionUpdate['snapshot'];

interface Card {
  readonly cardId: string;
  readonly roundNum: number;
  readonly input: KnowledgeExpansionInput;
  readonly operationId: string;
  /** Dismissed, but its operation is not known to have ended. */
  hidden: boolean;
  revision: number;
}

function isSameWish(card: Card, roundNum: number, input: KnowledgeExpansionInput): boolean {
  return (
    !card.hidden &&
    card.roundNum === roundNum &&
    INPUT_FIELDS.every((field) => card.input[field] === input[field])
  );
}

/** Knows which operation fills which expansion card. A card keeps its operation for life. */
export class KnowledgeExpansionSession {
  readonly #options: KnowledgeSessionOptions<KnowledgeExpansionUpdate>;
  readonly #client: KnowledgeExpansionClient;
  readonly #cards = new Map<string, Card>();
  /** Made before the client starts, whose first change must find its card already. */
  #nextOperationId = '';
  /**
   * One counter for all cards: changes to A, B and A again get 1, 2 and 3, so revisions rise
   * within a card but may skip numbers.
   */
  #revision = 0;

  constructor(options: KnowledgeSessionOptions<KnowledgeExpansionUpdate>) {
    this.#options = options;
    this.#client = new KnowledgeExpansionClient({
      ...options,
      newOperationId: () => this.#nextOperationId,
      onChange: (snapshot) => this.#changed(snapshot),
    });
  }

  async expand(
    cardId: string,
    roundNum: number,
    input: KnowledgeExpansionInput,
  ): Promise<Snapshot> {
    if (!CARD_ID.test(cardId) || !isRoundNumber(roundNum)) {
      throw new Error('EXPANSION_CARD_INVALID');
    }
    const card = this.#cards.get(cardId);
    // A hidden card is never the same wish, so its id can't be used again while its operation may
    // still be running.
    if (card && !isSameWish(card, roundNum, input)) throw new Error('EXPANSION_IDENTITY_CONFLICT');
    const known = card && this.#client.snapshot(card.operationId);
    // A repeated call starts nothing while the client holds the operation: an unconfirmed one is
    // recovered, and one in another phase, failed ones included, is returned as it stands.
    if (known) return known.phase === 'RECOVERABLE' ? this.recover(known.operationId) : known;
    if (this.#cards.size >= MAX_CARDS) throw new Error('EXPANSION_CARD_LIMIT');

    const operationId = this.#options.newOperationId();
    this.#nextOperationId = operationId;
    const fresh = {
      cardId,
      roundNum,
      input: { ...input },
      operationId,
      hidden: false,
      revision: 0,
    };
    this.#cards.set(cardId, fresh);
    try {
      // Returned without `await`, so the `catch` sees only what `begin` throws at once. A
      // `completion` that rejects later leaves the card in place.
      return this.#client.begin(input).completion;
    } catch (error) {
      // Without a snapshot the operation never came to be, and the card id is freed. With one, the
      // card must stay, or later changes would find no owner.
      if (!this.#client.snapshot(operationId)) this.#cards.delete(cardId);
      throw error;
    }
  }

  state(): KnowledgeSessionState<KnowledgeExpansionUpdate> {
    return {
      pendingOperationIds: this.#client.pendingOperationIds(),
      updates: [...this.#cards.values()].flatMap((card) => {
        // Hidden cards are left out here, though their operations can still be among the pending
        // ids.
        const snapshot = !card.hidden && this.#client.snapshot(card.operationId);
        return snapshot ? this.#updateOf(card, snapshot) : [];
      }),
    };
  }

  recover(operationId: string): Promise<Snapshot> {
    return this.#client.recover(operationId);
  }

  cancel(operationId: string): Promise<Snapshot> {
    return this.#client.cancel(operationId);
  }

  async dismiss(cardId: string): Promise<void> {
    const card = this.#cards.get(cardId);
    if (!card) return;
    // Hidden before the cancellation starts, so that the changes it causes no longer reach
    // `onUpdate`.
    card.hidden = true;
    // The client forgets only operations that have ended: nothing is left to cancel then.
    const isHeld = this.#client.snapshot(card.operationId) !== undefined;
    // If the cancellation stays unconfirmed or rejects, the card remains hidden, and `dismiss` can
    // be called again.
    if (!isHeld || isTerminal((await this.cancel(card.operationId)).phase)) {
      this.#cards.delete(cardId);
    }
  }

  async dismissRound(roundNum: number): Promise<void> {
    const cards = [...this.#cards.values()].filter((card) => card.roundNum === roundNum);
    // The cancellations run side by side. One that rejects makes this call reject but doesn't stop
    // the others.
    await Promise.all(cards.map(({ cardId }) => this.dismiss(cardId)));
  }

  dispose(): void {
    this.#client.dispose();
    this.#cards.clear();
  }

  /**
   * Operations without a card are ignored, which also covers changes that arrive after `dispose`.
   */
  #changed(snapshot: Snapshot): void {
    const card = [...this.#cards.values()].find((one) => one.operationId === snapshot.operationId);
    if (!card) return;
    card.revision = ++this.#revision;
    if (!card.hidden) this.#options.onUpdate(this.#updateOf(card, snapshot));
  }

  /**
   * The input is copied, so a receiver that alters its update doesn't change what `isSameWish`
   * compares.
   */
  #updateOf({ cardId, roundNum, input, revision }: Card, snapshot: Snapshot) {
    const { interviewId } = this.#options;
    return { interviewId, cardId, roundNum, input: { ...input }, revision, snapshot };
  }
}
