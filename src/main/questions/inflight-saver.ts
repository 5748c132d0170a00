import { isApiFailure } from '#shared/api/failure';
import { interviewEndpoints } from '#shared/endpoints/interviews';
import {
  type InflightQa,
  inRoundOrder,
  isRefusedForGood,
  QA_SAVE_AT_END_MS,
  QA_SAVE_RETRY_MS,
  savePayload,
} from '#shared/questions/qa-save';
import { sleep } from '#shared/time/clock';
import type { KeptAuth } from '../activity/live-context';
import { logged } from './answers';
import type { AnswerRoad } from './road';

/** The interview that is ending, with the rounds that need no further request. */
interface Closing extends KeptAuth {
  readonly revision: number;
  readonly settled: Set<number>;
}

/** Saves the rounds that the floating window hands over at the end, in round order. */
export class InflightSaver {
  readonly #road: AnswerRoad;
  #latest: Omit<Closing, 'token'> | undefined;

  constructor(road: AnswerRoad) {
    this.#road = road;
  }

  /** Fails with QA_SAVE_PENDING at the first round that is not saved; a later call goes on there. */
  async save(inflight: readonly InflightQa[]): Promise<void> {
    const { knowledgeScope, stoppedQASaveAuth } = this.#road.live;
    if (knowledgeScope || stoppedQASaveAuth?.knowledgeManaged || inflight.length === 0) return;
    const closing = this.#closing();
    for (const round of inRoundOrder(inflight)) {
      if (closing.settled.has(round.roundNum)) continue;
      await this.#saveOne(closing, round);
      closing.settled.add(round.roundNum);
    }
  }

  #closing(): Closing {
    const { live } = this.#road;
    const token = live.authToken ?? live.stoppedQASaveAuth?.token;
    const interviewId = live.interviewIdRef ?? live.stoppedQASaveAuth?.interviewId;
    if (!token || !interviewId || live.authExpiredTerminated) throw stillPending();
    const revision = live.qaSaveRevision;
    if (this.#latest?.interviewId !== interviewId || this.#latest.revision !== revision) {
      this.#latest = { interviewId, revision, settled: new Set() };
    }
    return { ...this.#latest, token };
  }

  async #saveOne(closing: Closing, round: InflightQa): Promise<void> {
    const first = await this.#post(closing, round);
    if (!first) return;
    if (isApiFailure(first.error, 'timeout')) throw stillPending();
    logged(`saveInflightQA failed, retry in ${QA_SAVE_RETRY_MS}ms`)(first.error);
    await sleep(this.#road.clock, QA_SAVE_RETRY_MS);
    const second = await this.#post(closing, round);
    if (!second) return;
    if (isRefusedForGood(first.error) && isRefusedForGood(second.error)) {
      logged(`saveInflightQA refused, round ${round.roundNum} passed over`)(second.error);
      return;
    }
    logged('saveInflightQA retry also failed (ordered queue stopped)')(second.error);
    throw stillPending();
  }

  /** Gives nothing when the round is saved. */
  async #post(closing: Closing, round: InflightQa): Promise<{ error: unknown } | undefined> {
    this.#checkCurrent(closing);
    const call = interviewEndpoints.saveQA(closing.interviewId, savePayload(round));
    try {
      await this.#road.server(closing.token).send({
        ...call,
        timeoutMs: QA_SAVE_AT_END_MS,
        read: async (reply) => reply.discard(),
      });
    } catch (error) {
      return { error };
    }
    this.#checkCurrent(closing);
    return undefined;
  }

  #checkCurrent({ token, interviewId, revision }: Closing): void {
    const { live } = this.#road;
    const kept = live.stoppedQASaveAuth;
    const isHeld =
      (live.authToken === token && live.interviewIdRef === interviewId) ||
      (kept?.token === token && kept.interviewId === interviewId);
    if (!isHeld || live.qaSaveRevision !== revision || live.authExpiredTerminated) {
      throw stillPending();
    }
  }
}

const stillPending = (): Error => new Error('QA_SAVE_PENDING');
