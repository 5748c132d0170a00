import type { InterviewEndedNotice, InterviewEndRequest } from '#shared/interview/live-state';
import type { TranscriptDrain } from '#shared/interview/transcript-drain';
import type { InflightQa } from '#shared/questions/qa-save';
import { within } from '#shared/time/clock';
import { keepRounds } from './interview-ends';
import type { InterviewSlot } from './interview-slot';
import type { LiveInterview } from './live-interview';
import { runEach, type Surroundings } from './surroundings';

/** A page that works has applied what came before the barrier within a few frames. */
const BARRIER_TIMEOUT_MS = 3000;

const NOTHING_ENDED = { duration: 0 };

export const drainPending = (): Error => new Error('STT_DRAIN_PENDING');
export const savePending = (): Error => new Error('QA_SAVE_PENDING');

interface Drain {
  readonly generation: number;
  readonly sendReport: () => void;
  readonly stopped: Promise<void>;
  /** The handshake with the page; none again after one that failed. */
  commit: Promise<boolean> | undefined;
  waiting?: { readonly barrier: TranscriptDrain; acknowledge(): void } | undefined;
}

function noticeOf({ takenOver, review, again }: InterviewEndRequest): InterviewEndedNotice {
  if (takenOver) return { home: true };
  if (review) return { review: true };
  return again ? { again: true } : {};
}

/**
 * Ends an interview so that nothing is lost: the last words reach the page, the last rounds the
 * server, and the end the disk. Every step that fails can be asked for again.
 */
export class Ending {
  readonly #slot: InterviewSlot;
  readonly #around: Surroundings;
  readonly #drains = new WeakMap<LiveInterview, Drain>();
  readonly #flights = new WeakMap<LiveInterview, Promise<{ duration: number }>>();
  #generation = 0;
  #watermark = 0;

  constructor(slot: InterviewSlot) {
    this.#slot = slot;
    this.#around = slot.around;
  }

  /** True once the page holds the whole transcript; false when the interview went meanwhile. */
  async drain(interviewId: string): Promise<boolean> {
    const interview = this.#slot.current;
    if (interview?.id !== interviewId) throw drainPending();
    return this.#commit(interview, this.#drainOf(interview));
  }

  acknowledge({ interviewId, generation, token }: TranscriptDrain): boolean {
    const interview = this.#slot.current;
    const waiting = interview && this.#drains.get(interview)?.waiting;
    const isAwaited =
      waiting?.barrier.token === token &&
      waiting.barrier.generation === generation &&
      waiting.barrier.interviewId === interviewId;
    if (isAwaited) waiting.acknowledge();
    return isAwaited;
  }

  async saveRounds(interviewId: string, rounds: readonly InflightQa[]): Promise<number[]> {
    if (this.#slot.current?.id !== interviewId) throw savePending();
    return this.#around.saveRounds(rounds);
  }

  /** Requests that meet share one end. */
  async end(request: InterviewEndRequest): Promise<{ duration: number }> {
    const interview = this.#slot.current;
    if (!interview) return NOTHING_ENDED;
    const flight =
      this.#flights.get(interview) ??
      this.#finish(interview, request).finally(() => this.#flights.delete(interview));
    this.#flights.set(interview, flight);
    return flight;
  }

  async #finish(interview: LiveInterview, request: InterviewEndRequest) {
    const { windows, ends, noteFinished } = this.#around;
    const drain = this.#drainOf(interview);
    await this.#commit(interview, drain);
    if (this.#isGone(interview)) return NOTHING_ENDED;

    runEach(drain.sendReport);
    // On disk before the slot is free: whoever waits for that may quit the application.
    if (interview.whose) keepRounds(ends, interview.whose, request.inflight ?? []);
    interview.recordEnd({ notify: true });
    this.#slot.release();
    runEach(windows.closeFloating, () => windows.announceEnd(noticeOf(request)), noteFinished);
    return { duration: interview.elapsedSeconds };
  }

  /** Stops listening, once, however often the end is tried. */
  #drainOf(interview: LiveInterview): Drain {
    const begun = this.#drains.get(interview);
    if (begun) return begun;
    const { hearing } = this.#around;
    const sendReport = hearing.prepareReport(interview.id);
    interview.beginEnding();
    // A stop that fails has no more words to give either, and must not hold every later try.
    const stopped = hearing.stop({ keepQASaveAuth: true }).catch(() => {});
    const drain = { generation: ++this.#generation, sendReport, stopped, commit: undefined };
    this.#drains.set(interview, drain);
    return drain;
  }

  #commit(interview: LiveInterview, drain: Drain): Promise<boolean> {
    drain.commit ??= drain.stopped.then(async () => {
      if (this.#isGone(interview)) return false;
      const isAcknowledged = await this.#passBarrier(interview, drain);
      if (this.#isGone(interview)) return false;
      if (isAcknowledged) return true;
      drain.commit = undefined;
      throw drainPending();
    });
    return drain.commit;
  }

  /** The barrier travels behind the last words: a page that has seen it has seen them all. */
  async #passBarrier(interview: LiveInterview, drain: Drain): Promise<boolean> {
    const { windows, clock } = this.#around;
    const barrier: TranscriptDrain = {
      type: 'drain',
      interviewId: interview.id,
      generation: drain.generation,
      token: ++this.#watermark,
    };
    const acknowledged = new Promise<true>((resolve) => {
      drain.waiting = { barrier, acknowledge: () => resolve(true) };
    });
    const answer = Promise.race([acknowledged, interview.over]);
    const isSent = windows.tellFloating('stt:transcript', barrier);
    const outcome = isSent && (await within(clock, BARRIER_TIMEOUT_MS, answer));
    drain.waiting = undefined;
    return outcome === true;
  }

  #isGone(interview: LiveInterview): boolean {
    return this.#slot.current !== interview;
  }
}
