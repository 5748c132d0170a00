import { SAMPLE_RATE, SAMPLES_PER_MS } from '#shared/audio/units';
import type { LaneSentence } from '#shared/recognition/lane-event';
import { Timer } from '#shared/time/timer';
import { type AudioPiece, AudioQueue, samplesIn } from '../audio-queue';
import type { LaneContext } from './context';
import type { Leftovers, Slot } from './slot';

/** The fifth try of a lane whose network is away comes after 15.5 s, and takes a while to connect. */
const HOLD_TIMEOUT_MS = 20_000;

interface HeldSentence {
  readonly sentence: LaneSentence;
  /** From the start of the replay, which is also where the next slot's stream starts. */
  offsetMs: number;
  /** It began before the replay, so a part of it will not be heard again. */
  isTruncated: boolean;
}

/** The last partials of lost slots, kept back while their audio is recognised again. */
interface Hold {
  sentences: HeldSentence[];
  /** How much audio at the head of the queue is their replay. */
  queuedSamples: number;
  /** The slot that has been given the replay. */
  target?: Slot | undefined;
}

interface BacklogOwner {
  maxQueueSeconds(): number;
  reportGap(samples: number): void;
}

function moveReplayStart(hold: Hold, byMs: number): void {
  for (const held of hold.sentences) {
    held.isTruncated ||= held.offsetMs < byMs;
    held.offsetMs = Math.max(0, held.offsetMs - byMs);
  }
}

/**
 * What a lane owes its next slot: the audio that came while none was ready, behind the audio that
 * a lost one left unrecognised. Speech appears once; in doubt, twice rather than never.
 */
export class Backlog {
  readonly #context: LaneContext;
  readonly #owner: BacklogOwner;
  readonly #queue = new AudioQueue();
  readonly #holdLimit: Timer;
  #hold: Hold | undefined;
  /** Lost, and not yet reported. */
  #droppedSamples = 0;

  constructor(context: LaneContext, owner: BacklogOwner) {
    this.#context = context;
    this.#owner = owner;
    this.#holdLimit = new Timer(context.clock);
  }

  get isEmpty(): boolean {
    return this.#queue.samples === 0;
  }

  /** Some speech has no final words yet. */
  get isOwed(): boolean {
    return !this.isEmpty || this.#hold !== undefined;
  }

  /** The slot that is recognising the audio of held sentences again. */
  get replayTarget(): Slot | undefined {
    return this.#hold?.target;
  }

  add(frame: AudioPiece): void {
    this.#queue.push(frame);
    this.#trim();
  }

  /** Sends all that waits. False when the slot refuses some; that stays. */
  flushInto(slot: Slot): boolean {
    this.#reportDropped();
    const hold = this.#hold;
    const replaySamples = hold?.queuedSamples ?? 0;
    if (hold && replaySamples > 0) {
      hold.target = slot;
      hold.queuedSamples = 0;
    }
    const pieces = this.#queue.take();
    const refusedAt = pieces.findIndex((piece) => !slot.send(piece));
    if (refusedAt < 0) return true;

    this.#queue.putBack(pieces.slice(refusedAt));
    if (hold?.target === slot) {
      hold.target = undefined;
      hold.queuedSamples = Math.max(0, replaySamples - samplesIn(pieces.slice(0, refusedAt)));
    }
    return false;
  }

  inherit(lost: Slot, left: Leftovers): void {
    this.#droppedSamples += left.droppedSamples;
    this.#queue.putBack(left.audio);
    if (left.sentences.length > 0 || this.#hold) this.#holdBack(lost, left);
    this.#trim();
  }

  /** The slot's own sentence carries the words; the held ones before its end only close their keys. */
  resolveCovered(slot: Slot, { text, endMs }: LaneSentence): void {
    const hold = this.#hold;
    if (hold?.target !== slot || !text.trim()) return;
    const covered = hold.sentences.filter((held) => held.offsetMs < endMs);
    hold.sentences = hold.sentences.filter((held) => !covered.includes(held));
    if (hold.sentences.length === 0) this.releaseHeld();
    for (const { sentence, isTruncated } of covered) {
      this.#context.raise(isTruncated ? sentence : { ...sentence, text: '' });
    }
  }

  /** Ends the hold: its sentences are all that there will be of their speech. */
  releaseHeld(): void {
    const sentences = this.#hold?.sentences ?? [];
    this.#hold = undefined;
    this.#holdLimit.clear();
    for (const { sentence } of sentences) this.#context.raise(sentence);
  }

  /** Gives up all audio, and tells how many samples that makes lost. */
  discard(): number {
    const lost = this.#droppedSamples + samplesIn(this.#queue.take());
    this.#droppedSamples = 0;
    return lost;
  }

  #holdBack(lost: Slot, { audio, startMs, sentences }: Leftovers): void {
    const hold = this.#hold ?? this.#beginHold();
    if (hold.target === lost) {
      moveReplayStart(hold, startMs);
      this.#limit(hold);
    }
    for (const sentence of sentences) {
      const offsetMs = Math.max(0, sentence.beginMs - startMs);
      hold.sentences.push({ sentence, offsetMs, isTruncated: sentence.beginMs < startMs });
    }
    hold.target = undefined;
    // What another has never sent is more than their replay, and not to be given up with them.
    if (lost.supportsReplay) hold.queuedSamples += samplesIn(audio);
    if (hold.queuedSamples === 0) this.releaseHeld();
  }

  #beginHold(): Hold {
    const hold: Hold = { sentences: [], queuedSamples: 0 };
    this.#hold = hold;
    this.#limit(hold);
    return hold;
  }

  #limit(hold: Hold): void {
    this.#holdLimit.set(HOLD_TIMEOUT_MS, () => {
      // Somebody speaks without a pause, and the words are in a sentence that has yet to end.
      if (hold.target?.hasOpenSentence) {
        this.#limit(hold);
        return;
      }
      // No slot took the replay in time. Sent later, it would repeat the sentences raised now.
      this.#droppedSamples += samplesIn(this.#queue.take(hold.queuedSamples));
      this.releaseHeld();
    });
  }

  #trim(): void {
    const dropped = this.#queue.keepNewest(this.#owner.maxQueueSeconds() * SAMPLE_RATE);
    this.#droppedSamples += dropped;
    if (!this.#hold) return;
    const ofReplay = Math.min(dropped, this.#hold.queuedSamples);
    this.#hold.queuedSamples -= ofReplay;
    moveReplayStart(this.#hold, ofReplay / SAMPLES_PER_MS);
  }

  #reportDropped(): void {
    const samples = this.#droppedSamples;
    this.#droppedSamples = 0;
    this.#owner.reportGap(samples);
  }
}
