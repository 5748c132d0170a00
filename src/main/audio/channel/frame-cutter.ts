import {
  type AudioFrameOrigin,
  audioFrameOrigin,
  sliceAudioFrameOrigin,
} from '#shared/audio/audio-origin';
import { FRAME_SAMPLES } from '#shared/audio/units';

interface CutFrame {
  readonly pcm: Int16Array;
  /** Covers only captured samples: the last frame of a stream may be filled up with zeros. */
  readonly origin: AudioFrameOrigin;
}

/** Cuts one capture stream into frames of 100 ms, each an array of its own. */
export class FrameCutter {
  readonly #sourceEpoch: number;
  #frame = new Int16Array(FRAME_SAMPLES);
  #fill = 0;
  #samplesIn = 0;
  #lastCaptureEndMs: number | undefined;

  constructor(sourceEpoch: number) {
    this.#sourceEpoch = sourceEpoch;
  }

  /** The origin that a chunk has which comes next. */
  originOfNext(samples: number, capturedEndMs: number | undefined): AudioFrameOrigin {
    const timeMs = Number.isFinite(capturedEndMs) ? capturedEndMs : undefined;
    return audioFrameOrigin(this.#sourceEpoch, this.#samplesIn, this.#samplesIn + samples, timeMs);
  }

  /** Gives the frames that the chunk completes. */
  cut(pcm: Int16Array, chunk: AudioFrameOrigin): CutFrame[] {
    const frames: CutFrame[] = [];
    for (let at = 0; at < pcm.length; ) {
      const piece = pcm.subarray(at, at + FRAME_SAMPLES - this.#fill);
      this.#frame.set(piece, this.#fill);
      this.#fill += piece.length;
      this.#samplesIn += piece.length;
      at += piece.length;
      this.#lastCaptureEndMs = sliceAudioFrameOrigin(chunk, 0, at)?.capturedEndMs;
      if (this.#fill === FRAME_SAMPLES) frames.push(this.#take());
    }
    return frames;
  }

  takeRest(): CutFrame | undefined {
    return this.#fill > 0 ? this.#take() : undefined;
  }

  #take(): CutFrame {
    const end = this.#samplesIn;
    const origin = audioFrameOrigin(
      this.#sourceEpoch,
      end - this.#fill,
      end,
      this.#lastCaptureEndMs,
    );
    const pcm = this.#frame;
    this.#frame = new Int16Array(FRAME_SAMPLES);
    this.#fill = 0;
    return { pcm, origin };
  }
}
