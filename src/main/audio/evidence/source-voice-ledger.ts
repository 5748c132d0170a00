/*
 * Remembers which blocks of the microphone's frames held proven voice, and finds 300 ms of it
 * without a break under the spans of a text. `append` checks a frame and puts it on the shelf.
 * `confirmedVoiceOrigin` walks the spans, gets the voiced pieces under each from `#voiceUnder`,
 * and joins them with `extend` until 4800 samples are reached. Order matters throughout, since a
 * piece that does not begin where the run ended starts a new run.
 */
import {
  type AudioFrameOrigin,
  audioFrameOrigin,
  capturedAtMs,
  copyAudioFrameOrigin,
  isCount,
  sampleCount,
} from '#shared/audio/audio-origin';
import {
  AUDIO_CAPTURE_CLOCK_TOLERANCE_MS,
  type AudioSourceSpan,
  type LedgerBounds,
  readLedgerBounds,
} from '#shared/audio/audio-source-ledger';
import { ACOUSTIC_FRAME_SAMPLES, FRAME_SAMPLES } from '#shared/audio/units';
import { type Evidenced, EvidenceShelf } from './evidence-shelf';

/** 300 ms without a break: a word, and not what a filter has left of an echo. */
const MIN_VOICE_SAMPLES = 4800;

/** Which blocks of one microphone frame are proven to be the candidate's voice. */
export interface SourceQualification extends Evidenced {
  readonly state: 'ready' | 'unknown';
  readonly candidates: readonly { readonly beginSample: number; readonly endSample: number }[];
}

/** Unbroken voice so far. It has no time once its stamps have disagreed. */
interface Run {
  readonly samples: number;
  readonly endSample: number;
  readonly endMs: number | undefined;
}

function blocksFit(blocks: SourceQualification['candidates'], frame: AudioFrameOrigin): boolean {
  // Blocks must rise without overlapping and stay inside the frame. An empty list passes: a frame
  // without voice is evidence too.
  return blocks.every(
    (block, at) =>
      isCount(block.beginSample) &&
      sampleCount(block) === ACOUSTIC_FRAME_SAMPLES &&
      block.beginSample >= (blocks[at - 1]?.endSample ?? frame.beginSample) &&
      block.endSample <= frame.endSample,
  );
}

function extend(run: Run | undefined, piece: AudioFrameOrigin): Run {
  const { beginSample, endSample, capturedEndMs } = piece;
  if (run?.endSample !== beginSample) {
    return { samples: sampleCount(piece), endSample, endMs: capturedEndMs };
  }
  // A missing time becomes NaN, and no comparison with NaN holds. So a run that has lost its time
  // stays without one until a gap starts a new run.
  const jumpMs = (capturedAtMs(piece, beginSample) ?? Number.NaN) - (run.endMs ?? Number.NaN);
  const endMs = Math.abs(jumpMs) <= AUDIO_CAPTURE_CLOCK_TOLERANCE_MS ? capturedEndMs : undefined;
  return { samples: run.samples + sampleCount(piece), endSample, endMs };
}

/** Keeps where the candidate's voice was, to prove later that a text is their own. */
export class SourceVoiceLedger {
  readonly #frames: EvidenceShelf<SourceQualification>;

  constructor(bounds: LedgerBounds = {}) {
    this.#frames = new EvidenceShelf(readLedgerBounds(bounds, 'invalid source-voice bounds'));
  }

  get size(): number {
    return this.#frames.size;
  }

  get sourceEpoch(): number | undefined {
    return this.#frames.sourceEpoch;
  }

  get evidenceEpoch(): number | undefined {
    return this.#frames.evidenceEpoch;
  }

  clear(): void {
    this.#frames.clear();
  }

  append({ evidenceEpoch, state, candidates, ...told }: SourceQualification): boolean {
    const origin = copyAudioFrameOrigin(told.origin, FRAME_SAMPLES);
    if (!origin || !isCount(evidenceEpoch) || !blocksFit(candidates, origin)) return false;
    // A frame that is not ready is stored without voice, so it breaks a run. Its blocks must fit
    // all the same.
    const voiced = state === 'ready' ? candidates.map((block) => ({ ...block })) : [];
    return this.#frames.put({ origin, evidenceEpoch, state, candidates: voiced });
  }

  /** The first 300 ms of unbroken voice under the spans. */
  confirmedVoiceOrigin(spans: readonly AudioSourceSpan[]): AudioFrameOrigin | undefined {
    let run: Run | undefined;
    for (const span of spans) {
      const heard =
        span.kind === 'captured' && copyAudioFrameOrigin(span.origin, sampleCount(span));
      if (!heard || heard.sourceEpoch !== this.sourceEpoch) {
        run = undefined;
        continue;
      }
      if (run?.endSample !== heard.beginSample) run = undefined;
      for (const piece of this.#voiceUnder(heard)) {
        run = extend(run, piece);
        if (run.samples < MIN_VOICE_SAMPLES) continue;
        const { endSample, endMs } = run;
        // A run can overshoot when a span begins inside a block. From sample 100 the pieces add up
        // to 4700, then to 5020 at sample 5120; the result is 320 to 5120, exactly 4800 samples.
        return audioFrameOrigin(heard.sourceEpoch, endSample - MIN_VOICE_SAMPLES, endSample, endMs);
      }
      // Voice that stops before the span's end is broken off, even if the next span's origin
      // begins right where it stopped.
      if (run?.endSample !== heard.endSample) run = undefined;
    }
    return undefined;
  }

  /** For tests. */
  hasConfirmedVoice(spans: readonly AudioSourceSpan[]): boolean {
    return this.confirmedVoiceOrigin(spans) !== undefined;
  }

  *#voiceUnder(heard: AudioFrameOrigin): Generator<AudioFrameOrigin> {
    const from = Math.max(heard.beginSample, this.#frames.oldestSample);
    for (const { origin, candidates } of this.#frames.all()) {
      if (origin.endSample <= from || origin.beginSample >= heard.endSample) continue;
      for (const block of candidates) {
        const begin = Math.max(block.beginSample, from);
        const end = Math.min(block.endSample, heard.endSample);
        if (begin >= end) continue;
        // The time is taken from the stored frame's stamp and not from the span's, so
        // `containsProof` can compare the two clocks.
        yield audioFrameOrigin(origin.sourceEpoch, begin, end, capturedAtMs(origin, end));
      }
    }
  }
}
