import { isApiFailure, isRefusedForGood } from '#shared/api/failure';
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

  /**
   * Fails with QA_SAVE_PENDING when a round is not saved, which keeps no other from being saved. A
   * later call tries only what is left.
   */
  async save(inflight: readonly InflightQa[]): Promise<void> {
    const { knowledgeScope, stoppedQASaveAuth } = this.#road.live;
    if (knowledgeScope || stoppedQASaveAuth?.knowledgeManaged || inflight.length === 0) return;
    const closing = this.#closing();
    const rounds = inRoundOrder(inflight).filter(({ roundNum }) => !closing.settled.has(roundNum));
    for (const round of rounds) {
      if (await this.#saveOne(closing, round)) closing.settled.add(round.roundNum);
    }
    if (!rounds.every(({ roundNum }) => closing.settled.has(roundNum))) throw stillPending();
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

  /** Gives whether the round needs no further request. On a silent network none is tried after it. */
  async #saveOne(closing: Closing, round: InflightQa): Promise<boolean> {
    const first = await this.#post(closing, round);
    if (!first) return true;
    if (isApiFailure(first.error, 'timeout')) throw stillPending();
    logged(`saveInflightQA failed, retry in ${QA_SAVE_RETRY_MS}ms`)(first.error);
    await sleep(this.#road.clock, QA_SAVE_RETRY_MS);
    const second = await this.#post(closing, round);
    if (!second) return true;
    if (isRefusedForGood(first.error) && isRefusedForGood(second.error)) {
      logged(`saveInflightQA refused, round ${round.roundNum} passed over`)(second.error);
      return true;
    }
    logged(`saveInflightQA retry also failed, round ${round.roundNum} left`)(second.error);
    return false;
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
