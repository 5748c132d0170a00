/*
 * After a question is committed, this decides whether the interviewer's next utterance was spoken
 * in one breath with it. Arming picks the kind of evidence from the speech edges heard so far.
 * Later speech edges and first texts fill in onset and key, and the final bearing that key takes
 * the watch out, to be judged by `adjoins`. One watch exists at a time, so arming again replaces
 * it, and a watch still without a key expires after a long enough silence.
 */
import type { TurnConfig } from '#shared/questions/turn-config';
import type { AsrSpan } from '#shared/recognition/transcript-event';
import type { TurnContext } from './candidate';
import { followOnAllowanceMs } from './heard';
import { questionLength, type TurnSentence } from './records';
import type { TurnRound } from './rounds';

/** How it is told whether the next utterance follows straight on. */
type Evidence =
  /** By the pause between the speech end at `edge` and the speech start at `onset`. */
  | { by: 'edge'; edge: number; onset?: number; segEnd?: number | undefined }
  /** There are no usable speech edges: by the recogniser's times. */
  | { by: 'asr' }
  /** The utterance began before the user started to answer: by the captured audio. */
  | { by: 'capture' };

export type FollowOn = Evidence & {
  readonly round: TurnRound;
  readonly committedAt: number;
  /** The interviewer's next utterance, once some text of it has come. */
  key?: string | undefined;
};

/** Whether the watched utterance, now final, is spoken in one breath with the round's question. */
export function adjoins(
  watch: FollowOn,
  final: TurnSentence,
  cfg: TurnConfig,
  now: number,
): boolean {
  const { parts } = watch.round;
  if (questionLength([...parts, final]) > cfg.maxMergedChars) return false;
  // An onset is recorded only when the pause before it was within the follow-on allowance, so its
  // presence is proof enough.
  if (watch.by === 'edge') return watch.onset !== undefined;

  const last = parts.at(-1);
  // Recogniser times are compared only within one session; a missing span counts as not adjoining.
  if (!last?.asr || !final.asr || last.asr.session !== final.asr.session) return false;
  if (watch.by === 'capture') {
    const gapMs = capturedGapMs(last.asr, final.asr);
    // With the default 1200 ms, audio ending at 5000 and resuming at 6000 adjoins; resuming at
    // 6300 is too late, and at 4900 it overlaps and is refused.
    const isClose = gapMs !== undefined && gapMs >= 0 && gapMs <= cfg.confirmMaxMs;
    return isClose && now - watch.committedAt <= cfg.supplementWindowMs;
  }
  // Both clocks must agree: by default at most 600 ms between the recogniser's spans and 1200 ms
  // between the sentence times. An overlap passes here.
  return (
    final.asr.beginMs - last.asr.endMs <= cfg.confirmMs &&
    last.endMs !== undefined &&
    final.beginMs - last.endMs <= cfg.confirmMaxMs
  );
}

function capturedGapMs(earlier: AsrSpan, later: AsrSpan): number | undefined {
  const [one, other] = [earlier, later].map(validCapture);
  // Captures from different epochs give no gap, which the caller takes as not adjoining.
  if (!one || !other || one.sourceEpoch !== other.sourceEpoch) return undefined;
  return other.beginMs - one.endMs;
}

function validCapture({ capture }: AsrSpan): AsrSpan['capture'] {
  if (!capture) return undefined;
  const { sourceEpoch, beginMs, endMs } = capture;
  const isInterval = Number.isFinite(beginMs) && Number.isFinite(endMs) && endMs > beginMs;
  return isInterval && Number.isInteger(sourceEpoch) && sourceEpoch >= 0 ? capture : undefined;
}

/** Watches, after a commit, whether the interviewer carries straight on. */
export class FollowOnWatch {
  readonly #context: TurnContext;
  #watch: FollowOn | undefined;

  constructor(context: TurnContext) {
    this.#context = context;
  }

  get key(): string | undefined {
    return this.#watch?.key;
  }

  arm(round: TurnRound, isCommitted: (key: string) => boolean, now: number): void {
    const { heard, cfg } = this.#context;
    // Cleared first, so that an early return below leaves no watch on an earlier round.
    this.#watch = undefined;
    const firstTextAt = heard.firstTextAt.get(round.parts.at(-1)?.key ?? '') ?? now;
    if (heard.resumedSince(firstTextAt) && heard.lastPauseMs > followOnAllowanceMs(cfg)) {
      this.#trace(round, `not armed: resumed gap=${heard.lastPauseMs}`);
      return;
    }
    const key = heard.earliest(
      heard.firstTextAt.keys(),
      (next, at) => at > firstTextAt && !isCommitted(next),
    );
    // Its final has already come, so `take` would wait for it in vain.
    if (key !== undefined && !heard.partials.has(key)) {
      this.#trace(round, `not armed: ${key} already finalized`);
      return;
    }
    const evidence = this.#evidenceSince(firstTextAt);
    this.#watch = { ...evidence, round, committedAt: now, key };
    const { edge = '-', onset = '-' } = evidence.by === 'edge' ? evidence : {};
    this.#trace(round, `armed mode=${evidence.by} edge=${edge} onset=${onset} key=${key ?? '-'}`);
  }

  armAcrossSpeakerChange(round: TurnRound, key: string, now: number): void {
    this.#watch = { by: 'capture', round, committedAt: now, key };
  }

  end(): void {
    this.#watch = undefined;
  }

  /** The final of `key` has come: gives the watch, and ends it, if that is what it waited for. */
  take(key: string): FollowOn | undefined {
    const watch = this.#watch;
    // A watch without a key matches no final and stays armed.
    if (watch?.key !== key) return undefined;
    this.end();
    return watch;
  }

  speechStart(now: number): void {
    const watch = this.#watch;
    if (watch?.by !== 'edge' || watch.key !== undefined) return;
    // Measured from the question's end even after an earlier onset without text: with the edge at
    // 10000, starts at 10400 and 11500 give gaps of 400 and 1500.
    const gapMs = now - watch.edge;
    if (gapMs > followOnAllowanceMs(this.#context.cfg)) {
      this.#trace(watch.round, `dropped: onset gap=${gapMs}`);
      this.end();
      return;
    }
    watch.onset = now;
    watch.segEnd = undefined;
    this.#trace(watch.round, `onset adjacent gap=${gapMs}`);
  }

  speechEnd(now: number): void {
    if (this.#watch?.by === 'edge' && this.#watch.onset !== undefined) this.#watch.segEnd = now;
  }

  firstText(key: string): void {
    const watch = this.#watch;
    if (!watch || watch.key !== undefined) return;
    // Until speech has started again, new text cannot name the utterance.
    if (watch.by === 'edge' && watch.onset === undefined) return;
    watch.key = key;
    this.#trace(watch.round, `key=${key}`);
  }

  expire(now: number): void {
    const { cfg } = this.#context;
    const watch = this.#watch;
    if (watch?.by === 'capture' && now - watch.committedAt > cfg.supplementWindowMs) this.end();
    // Once a key is known, silence no longer ends the watch; it waits for that final.
    if (!watch || watch.key !== undefined) return;
    const spokeAt = watch.by === 'edge' ? (watch.segEnd ?? watch.onset) : undefined;
    const quietSince = Math.max(watch.committedAt, spokeAt ?? watch.committedAt);
    // By default 3700 ms: committed at 10000 with speech ending at 11000, the watch lasts until
    // 14700.
    if (now - quietSince <= cfg.confirmMaxMs + cfg.fallbackSilenceMs) return;
    this.#trace(watch.round, 'expired without text');
    this.end();
  }

  #evidenceSince(firstTextAt: number): Evidence {
    const { heard } = this.#context;
    const { speaking, lastSpeechStartAt, lastSpeechEndAt } = heard;
    if (heard.resumedSince(firstTextAt)) {
      const segEnd = speaking ? undefined : lastSpeechEndAt;
      return { by: 'edge', edge: heard.prevEndAtStart, onset: lastSpeechStartAt, segEnd };
    }
    // Before any speech both times are negative infinity, so this is false and the recogniser's
    // times decide.
    const hasEnded =
      lastSpeechStartAt <= firstTextAt && !speaking && lastSpeechEndAt > lastSpeechStartAt;
    return hasEnded ? { by: 'edge', edge: lastSpeechEndAt } : { by: 'asr' };
  }

  #trace(round: TurnRound, what: string): void {
    this.#context.trace(`followOn round=${round.number} ${what}`);
  }
}
