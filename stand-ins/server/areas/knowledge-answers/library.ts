/*
 * Keeps the history of stored answers together with the sources each telling drew on, and serves
 * both. `revise` turns the present state of a round into its newest revision, and the endpoints
 * read from those lists. The round's `answerRevisionId` and the first entry of its list are set
 * together and name the same revision. Expansions have no history, only their sources.
 */
import { randomUUID } from 'node:crypto';
import { type AnswerRevisionPage, REVISIONS_PER_PAGE } from '#shared/knowledge/answers/revisions';
import type { KnowledgeSources } from '#shared/knowledge/answers/sources';
import type { KnowledgeQA } from '#shared/knowledge/answers/status';
import { wireTime } from '../../clock';
import { type Call, type Endpoints, Refusal } from '../../routes';
import type { World } from '../../world';
import { roundsOf, type StoredRound } from '../answers-rounds';
import { interviewIn } from './ledger';

/**
 * Given for a round that exists but was never put through `revise`, so that its sources can still
 * be asked for.
 */
const NO_RECORD: KnowledgeSources = {
  protocolVersion: 1,
  status: 'LEGACY',
  semanticSupport: 'NOT_EVALUATED',
  retrievalStatus: null,
  sources: [],
};

interface Revision {
  readonly id: string;
  readonly revisionNumber: number;
  readonly createdAt: string;
  /**
   * A copy taken when the revision was made, so a later change of the round's text doesn't reach
   * it.
   */
  readonly qa: KnowledgeQA;
  readonly sources: KnowledgeSources;
}

/** Every revision of the knowledge answers, and the sources of answers and expansions. */
export class Library {
  readonly #world: World;
  /** Newest first, by the id of the stored round. */
  readonly #revisions = new Map<string, Revision[]>();
  /**
   * Keyed by interview and expansion id, so an expansion can't be found through another interview.
   */
  readonly #expansionSources = new Map<string, KnowledgeSources>();

  constructor(world: World) {
    this.#world = world;
  }

  /**
   * A missing id matches no round and ends in the same 404 as an unknown one.
   */
  round(interviewId: string, qaId: string | undefined): StoredRound {
    const round = roundsOf(this.#world, interviewId).find(({ id }) => id === qaId);
    if (!round) throw new Refusal(404, '回答不存在');
    return round;
  }

  /** Makes what the round says now its current revision. */
  revise(round: StoredRound, sources: KnowledgeSources): KnowledgeQA {
    const id = randomUUID();
    // Set before the copy is made, so that the copy carries the id of its own revision.
    round.answerRevisionId = id;
    const { interviewId: _, ...qa } = round;
    const older = this.#revisions.get(round.id) ?? [];
    const createdAt = wireTime(this.#world.clock.now());
    // Revisions are never removed, so the length of the list gives the next number: after two
    // revisions comes 3.
    const revision = { id, revisionNumber: older.length + 1, createdAt, qa, sources };
    // The newest goes in front. Paging and the lookup of current sources both rely on this order.
    this.#revisions.set(round.id, [revision, ...older]);
    return qa;
  }

  keepExpansion(interviewId: string, aiAnswer: string, sources: KnowledgeSources) {
    const id = randomUUID();
    this.#expansionSources.set(`${interviewId}/${id}`, sources);
    return { id, aiAnswer, createdAt: wireTime(this.#world.clock.now()) };
  }

  endpoints(): Endpoints {
    return {
      'GET /knowledge/interviews/{id}/answers/{qa}/revisions': (call) => this.#page(call),

      'GET /knowledge/interviews/{id}/answers/{qa}/revisions/{rev}': (call) => {
        // The round tells what is current, while the revision asked for may be an old one;
        // `isCurrent` compares the two.
        const { interviewId, answerRevisionId } = this.#roundIn(call);
        const { id, qa } = this.#revisionIn(call);
        const current = { currentAnswerRevisionId: answerRevisionId };
        return {
          protocolVersion: 1,
          interviewId,
          qa,
          ...current,
          isCurrent: id === answerRevisionId,
        };
      },

      'GET /knowledge/interviews/{id}/answers/{qa}/revisions/{rev}/sources': (call) => {
        const { id, qa, sources } = this.#revisionIn(call);
        return { ...sources, qaId: qa.id, revisionId: id };
      },

      'GET /knowledge/interviews/{id}/answers/{qa}/sources': (call) => {
        const { id } = this.#roundIn(call);
        // The first entry is the newest, so these are the sources of the answer as it stands now.
        const sources = this.#revisions.get(id)?.[0]?.sources ?? NO_RECORD;
        return { ...sources, qaId: id, revisionId: null };
      },

      'GET /knowledge/interviews/{id}/expansion-results/{result}/sources': (call) => {
        const expansionId = call.params.result;
        const sources = this.#expansionSources.get(
          `${interviewIn(this.#world, call)}/${expansionId}`,
        );
        if (!sources) throw new Refusal(404, '展开结果不存在');
        return { ...sources, expansionId };
      },
    };
  }

  #roundIn(call: Call): StoredRound {
    return this.round(interviewIn(this.#world, call), call.params.qa);
  }

  #revisionIn(call: Call): Revision {
    const revisions = this.#revisions.get(this.#roundIn(call).id);
    // Searched only within the round that the path names, so a revision of another answer gives
    // 404.
    const revision = revisions?.find(({ id }) => id === call.params.rev);
    if (!revision) throw new Refusal(404, '回答版本不存在');
    return revision;
  }

  #page(call: Call): AnswerRevisionPage {
    const { id: qaId, interviewId, answerRevisionId = null } = this.#roundIn(call);
    // Without `before` every number is smaller than infinity, and the page starts at the newest
    // revision.
    const before = Number(call.query.get('before') ?? Number.POSITIVE_INFINITY);
    const older = (this.#revisions.get(qaId) ?? [])
      .filter(({ revisionNumber }) => revisionNumber < before)
      .map(({ id, revisionNumber, createdAt }) => ({ id, revisionNumber, createdAt }));
    const revisions = older.slice(0, REVISIONS_PER_PAGE);
    // Only a page with something left behind it names where to go on. With two to a page and
    // revisions 5 to 1, the first page holds 5 and 4 and names 4; asking before 4 gives 3 and 2.
    // The last page gives null.
    const last = older.length > revisions.length ? revisions.at(-1) : undefined;
    return {
      protocolVersion: 1,
      interviewId,
      qaId,
      currentAnswerRevisionId: answerRevisionId,
      revisions,
      nextBeforeRevision: last?.revisionNumber ?? null,
    };
  }
}
