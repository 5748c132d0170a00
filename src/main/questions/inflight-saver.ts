import { isApiFailure, isKeptBack, isRefusedForGood } from '#shared/api/failure';
import { interviewEndpoints } from '#shared/endpoints/interviews';
import {
  type InflightQa,
  inRoundOrder,
  QA_SAVE_AT_END_MS,
  QA_SAVE_RETRY_MS,
  savePayload,
} from '#shared/questions/qa-save';
import { sleep } from '#shared/time/clock';
import type { KeptAuth } from '../activity/live-context';
import { logged } from './answers';
import type { AnswerRoad } from './road';

/** The interview that is ending. */
interface Closing extends KeptAuth {
  readonly revision: number;
}

/** Saves the rounds that the floating window hands over at the end, in round order. */
export class InflightSaver {
  readonly #road: AnswerRoad;

  constructor(road: AnswerRoad) {
    this.#road = road;
  }

  /**
   * Fails with QA_SAVE_PENDING at the first round that is not saved: the window goes on with the rest.
   * What a firewall keeps back fails nothing, as no further call would save it: its numbers are given.
   */
  async save(inflight: readonly InflightQa[]): Promise<number[]> {
    const { knowledgeScope, stoppedQASaveAuth } = this.#road.live;
    if (knowledgeScope || stoppedQASaveAuth?.knowledgeManaged || inflight.length === 0) return [];
    const closing = this.#closing();
    const keptBack: number[] = [];
    for (const round of inRoundOrder(inflight)) {
      const error = await this.#failureOf(closing, round);
      if (!error) continue;
      if (!isKeptBack(error)) throw stillPending();
      keptBack.push(round.roundNum);
    }
    return keptBack;
  }

  #closing(): Closing {
    const { live } = this.#road;
    const token = live.authToken ?? live.stoppedQASaveAuth?.token;
    const interviewId = live.interviewIdRef ?? live.stoppedQASaveAuth?.interviewId;
    if (!token || !interviewId || live.authExpiredTerminated) throw stillPending();
    return { token, interviewId, revision: live.qaSaveRevision };
  }

  /** Gives none where no further request is needed. A silent network gets no second try. */
  async #failureOf(closing: Closing, round: InflightQa): Promise<unknown> {
    const first = await this.#post(closing, round);
    if (!first) return undefined;
    if (isApiFailure(first.error, 'timeout')) throw stillPending();
    logged(`saveInflightQA failed, retry in ${QA_SAVE_RETRY_MS}ms`)(first.error);
    await sleep(this.#road.clock, QA_SAVE_RETRY_MS);
    const second = await this.#post(closing, round);
    if (!second) return undefined;
    if (isRefusedForGood(first.error) && isRefusedForGood(second.error)) {
      logged(`saveInflightQA refused, round ${round.roundNum} passed over`)(second.error);
      return undefined;
    }
    logged(`saveInflightQA retry also failed, round ${round.roundNum} left`)(second.error);
    return second.error;
  }

  /** Gives nothing when the round is saved. */
  async #post(closing: Closing, round: InflightQa): Promise<{ error: unknown } | undefined> {
    this.#checkCurrent(closing);
    const call = interviewEndpoints.saveQA(closing.interviewId, savePayload(round));
    try {
      await this.#road.server(closing.token).send({ ...call, timeoutMs: QA_SAVE_AT_END_MS });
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
