/*
 * Queues microphone frames and tells an observer what is known of each, oldest first. A frame
 * enters with its fallback answer ready, is judged at each settling until there is a verdict, and
 * is then published once it heads the queue. Overflow and a new start of the evidence publish the
 * fallback instead.
 */
import type { AudioFrameOrigin } from '#shared/audio/audio-origin';
import { ACOUSTIC_FRAME_SAMPLES } from '#shared/audio/units';
import { COLD_MODEL_WAIT_MS } from '../evidence/acoustic-mask';
import type { SourceQualification } from '../evidence/source-voice-ledger';
import { type FrameMasker, voicedOffsets } from './frame-masker';
import type { PendingFrame } from './frame-path';

/** A few more frames than the longest wait for the evidence has. */
const MAX_WAITING = 24;

interface Entry {
  readonly frame: PendingFrame;
  readonly unknown: SourceQualification;
  settled?: SourceQualification;
}

/** Tells for each microphone frame, in their order, which of its blocks are the candidate's voice. */
export class SourceQualifications {
  readonly #masker: FrameMasker | undefined;
  readonly #now: () => number;
  readonly #observer: (qualification: SourceQualification) => void;
  #waiting: Entry[] = [];

  constructor(
    masker: FrameMasker | undefined,
    now: () => number,
    observer: (qualification: SourceQualification) => void,
  ) {
    this.#masker = masker;
    this.#now = now;
    this.#observer = observer;
  }

  add(frame: PendingFrame, origin: AudioFrameOrigin): void {
    // With 24 waiting, the oldest goes out as unknown, but only after the new one is queued, so an
    // observer that calls back finds the queue complete.
    const evicted = this.#waiting.length >= MAX_WAITING ? this.#waiting.shift() : undefined;
    const evidenceEpoch = frame.acousticEpoch;
    this.#waiting.push({
      frame,
      unknown: { origin, evidenceEpoch, state: 'unknown', candidates: [] },
    });
    if (evicted) this.#publish(evicted.unknown);
  }

  settle(forced: boolean): void {
    for (const entry of this.#waiting) {
      const settled = entry.settled ?? this.#judge(entry, forced);
      if (settled) entry.settled = settled;
    }
    // A verdict behind an undecided frame waits for it, which keeps the order. The head is read
    // anew each round, as the observer may change the queue.
    for (let next = this.#waiting[0]?.settled; next; next = this.#waiting[0]?.settled) {
      this.#waiting.shift();
      this.#publish(next);
    }
  }

  /** The evidence has begun anew: nothing more can be learned of those that wait. */
  invalidate(): void {
    // Even verdicts that were reached but held back go out as unknown.
    for (const { unknown } of this.#waiting.splice(0)) this.#publish(unknown);
  }

  /**
   * Undefined means ask again later: the mask is pending, the wait isn't used up and nobody forces
   * an answer.
   */
  #judge({ frame, unknown }: Entry, forced: boolean): SourceQualification | undefined {
    if (this.#now() - frame.queuedAt >= COLD_MODEL_WAIT_MS) return unknown;
    const result = this.#masker?.mask(frame);
    if (result?.kind === 'pending' && !forced) return undefined;
    if (result?.kind !== 'ready' || result.epoch !== frame.acousticEpoch) return unknown;
    // From frame offsets to stream samples: a frame that begins at 16000 with a voiced block at
    // 320 gives a candidate from 16320.
    const candidates = voicedOffsets(result.pcm).map((offset) => {
      const beginSample = unknown.origin.beginSample + offset;
      return { beginSample, endSample: beginSample + ACOUSTIC_FRAME_SAMPLES };
    });
    return { ...unknown, state: 'ready', candidates };
  }

  #publish(qualification: SourceQualification): void {
    try {
      this.#observer(qualification);
    } catch {
      // An experiment's failure must not cost the audio.
    }
  }
}
