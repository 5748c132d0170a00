import { ACOUSTIC_FRAME_SAMPLES, FRAME_SAMPLES, SAMPLES_PER_MS } from '#shared/audio/units';
import type { BlockDecision } from '../evidence/acoustic-mask';
import type { EchoCoordinator } from './echo-coordinator';
import { ECHO_RING_FRAMES } from './echo-replay';
import { blockOf, type FrameMasker, voicedOffsets } from './frame-masker';
import type { DecidedWindow, FramePath, PathContext, PendingFrame } from './frame-path';

/** So much unbroken voice is an utterance; less may be what a filter has left of an echo. */
const UTTERANCE_START_SAMPLES = 300 * SAMPLES_PER_MS;
/** After a longer gap, the voice has to prove itself again. */
const UTTERANCE_GAP_SAMPLES = 200 * SAMPLES_PER_MS;
/** For this long after its last voice, the candidate still counts as speaking. */
const SPEECH_TAIL_MS = 300;

const SILENCE = new Int16Array(FRAME_SAMPLES);

/** What the evidence has confirmed of one frame, over all the times that it was asked. */
class Confirmations {
  readonly frame: PendingFrame;
  /** Offsets in the frame. */
  readonly confirmed = new Set<number>();
  /** These may also be the block before the frame and the one after it. */
  readonly #qualified = new Set<number>();

  constructor(frame: PendingFrame) {
    this.frame = frame;
  }

  note(at: number, decision: BlockDecision, supportSample?: number): void {
    const begin = this.frame.endSample - FRAME_SAMPLES;
    const offset = at - begin;
    const qualified = this.#qualified;
    if (decision === 'rejected') {
      qualified.delete(offset);
      for (const block of this.confirmed) {
        const isSupported =
          qualified.has(block - ACOUSTIC_FRAME_SAMPLES) ||
          qualified.has(block + ACOUSTIC_FRAME_SAMPLES);
        if (!qualified.has(block) || !isSupported) this.confirmed.delete(block);
      }
    } else if (offset >= 0 && offset < FRAME_SAMPLES && supportSample !== undefined) {
      qualified.add(offset).add(supportSample - begin);
      this.confirmed.add(offset);
    }
  }
}

interface Voice {
  /** While an utterance goes out there is none; before one, the voice that may begin it. */
  run: { samples: number; endSample: number } | undefined;
  /** Voiced frames that wait for their utterance to be proven. */
  frames: PendingFrame[];
  lastSample: number;
  lastDeliveredAt: number;
}

const noRun = () => ({ samples: 0, endSample: Number.NEGATIVE_INFINITY });
const noVoice = (): Voice => ({
  run: noRun(),
  frames: [],
  lastSample: Number.NEGATIVE_INFINITY,
  lastDeliveredAt: Number.NEGATIVE_INFINITY,
});

/**
 * The microphone of a live interview where the native echo processor is at work: of each frame only
 * the blocks go on that are proven to be the candidate's voice, and speech is a run of such blocks.
 */
export class AcousticPath implements FramePath {
  readonly #context: PathContext;
  readonly #masker: FrameMasker;
  readonly #echo: EchoCoordinator | undefined;
  #interviewerHolds = false;
  /** What is confirmed of the oldest frame. The others wait behind it. */
  #confirmations: Confirmations | undefined;
  #voice = noVoice();

  constructor(context: PathContext, masker: FrameMasker, echo: EchoCoordinator | undefined) {
    this.#context = context;
    this.#masker = masker;
    this.#echo = echo;
  }

  decide(window: DecidedWindow): void {
    this.#masker.note(window);
    const routing = this.#echo?.routeMe(window.streamMs, window.prob, window.rms);
    this.#interviewerHolds = !!routing && (routing.referenceSpeech || routing.route === 'hold');
  }

  prepare(frame: PendingFrame, forced: boolean): Int16Array | undefined {
    const confirmations =
      this.#confirmations?.frame === frame ? this.#confirmations : new Confirmations(frame);
    this.#confirmations = confirmations;
    const result = this.#masker.mask(frame, {
      onFrameDecision: (...decision) => confirmations.note(...decision),
    });
    const waitedMs = this.#context.now() - frame.queuedAt;
    if (result.kind === 'pending' && !forced && waitedMs < result.waitMs) return undefined;

    const masked = result.kind === 'ready' ? result.pcm : new Int16Array(FRAME_SAMPLES);
    if (this.#masker.standsFor(frame)) {
      for (const offset of confirmations.confirmed) masked.set(blockOf(frame.pcm, offset), offset);
    }
    return masked;
  }

  gate(frame: PendingFrame): void {
    const { gate, speech, now, watch } = this.#context;
    const overtaken = watch();
    const voice = this.#voice;
    const begin = frame.endSample - FRAME_SAMPLES;
    const voiced = voicedOffsets(frame.pcm).map((offset) => begin + offset);
    const lastVoiced = voiced.at(-1);
    if (!voice.run && (voiced[0] ?? frame.endSample) - voice.lastSample > UTTERANCE_GAP_SAMPLES) {
      voice.run = noRun();
    }
    const oldest = frame.endSample - ECHO_RING_FRAMES * FRAME_SAMPLES;
    voice.frames = voice.frames.filter(({ endSample }) => endSample > oldest);
    if (lastVoiced !== undefined) voice.frames.push(frame);
    const starts = voice.run !== undefined && extendRun(voice.run, voiced);

    if (lastVoiced === undefined || (voice.run && !starts)) {
      speech.set(frame.endSample - voice.lastSample <= SPEECH_TAIL_MS * SAMPLES_PER_MS);
      if (!overtaken()) gate.push(SILENCE, false);
      return;
    }
    voice.run = undefined;
    voice.lastSample = lastVoiced + ACOUSTIC_FRAME_SAMPLES;
    voice.lastDeliveredAt = now();
    speech.set(true);
    if (starts && !overtaken()) gate.renew();
    for (const { pcm } of voice.frames.splice(0)) {
      if (!overtaken()) gate.push(pcm, true);
    }
  }

  refresh(framesWait: boolean): void {
    const { speech, now } = this.#context;
    const hasFallenSilent = now() - this.#voice.lastDeliveredAt >= SPEECH_TAIL_MS;
    if (!this.#interviewerHolds || framesWait || !speech.active || !hasFallenSilent) return;
    this.#voice.run = noRun();
    speech.set(false);
  }

  forgetEvidence(): void {
    this.#masker.forget();
    this.#voice = noVoice();
  }

  reset(): void {
    this.#interviewerHolds = false;
    this.#echo?.resetMe();
  }
}

/** Says whether the run has been long enough for an utterance at any of these blocks. */
function extendRun(run: NonNullable<Voice['run']>, voicedBlocks: number[]): boolean {
  let longest = 0;
  for (const at of voicedBlocks) {
    run.samples = (at === run.endSample ? run.samples : 0) + ACOUSTIC_FRAME_SAMPLES;
    run.endSample = at + ACOUSTIC_FRAME_SAMPLES;
    longest = Math.max(longest, run.samples);
  }
  return longest >= UTTERANCE_START_SAMPLES;
}
