import {
  type AudioFrameOrigin,
  copyAudioFrameOrigin,
  sliceAudioFrameOrigin,
} from '#shared/audio/audio-origin';

/** Samples, and where their leading ones were captured. */
export interface AudioPiece {
  readonly pcm: Int16Array;
  readonly origin?: AudioFrameOrigin | undefined;
  /** By the core's clock. It may be sent much later, and more than once. */
  readonly cameAtMs: number;
  /** It has become words already, though it may be sent once more. */
  readonly isHeard?: boolean;
}

/** A frame that stays as it is when its sender uses the buffer again. */
export function keptFrame({ pcm, origin, cameAtMs }: AudioPiece): AudioPiece {
  return { pcm: pcm.slice(), origin: copyAudioFrameOrigin(origin, pcm.length), cameAtMs };
}

export function samplesIn(pieces: readonly AudioPiece[]): number {
  return pieces.reduce((sum, { pcm }) => sum + pcm.length, 0);
}

/** The samples as they go on the wire; every machine that we run on is little-endian. */
export function bytesOf(pcm: Int16Array): Buffer {
  return Buffer.from(pcm.buffer, pcm.byteOffset, pcm.byteLength);
}

export function joinSamples(pieces: readonly AudioPiece[]): Int16Array {
  const joined = new Int16Array(samplesIn(pieces));
  let at = 0;
  for (const { pcm } of pieces) {
    joined.set(pcm, at);
    at += pcm.length;
  }
  return joined;
}

function slicePiece(piece: AudioPiece, begin: number, end: number): AudioPiece {
  return {
    ...piece,
    pcm: piece.pcm.subarray(begin, end),
    origin: sliceAudioFrameOrigin(piece.origin, begin, end - begin),
  };
}

/** Audio in order. It can be cut at any sample without a copy, and origins follow their samples. */
export class AudioQueue {
  readonly #pieces: AudioPiece[] = [];
  #samples = 0;

  constructor(pieces: readonly AudioPiece[] = []) {
    this.putBack(pieces);
  }

  get samples(): number {
    return this.#samples;
  }

  push(piece: AudioPiece): void {
    this.#pieces.push(piece);
    this.#samples += piece.pcm.length;
  }

  /** Puts the pieces in front of all that waits. */
  putBack(pieces: readonly AudioPiece[]): void {
    this.#pieces.unshift(...pieces);
    this.#samples += samplesIn(pieces);
  }

  /** Takes the oldest piece out, whole. */
  shift(): AudioPiece | undefined {
    const piece = this.#pieces.shift();
    this.#samples -= piece?.pcm.length ?? 0;
    return piece;
  }

  /** Takes the oldest samples out; fewer only when there are no more. */
  take(samples = this.#samples): AudioPiece[] {
    const taken: AudioPiece[] = [];
    for (let missing = samples; missing > 0; ) {
      const piece = this.shift();
      if (!piece) break;
      const { length } = piece.pcm;
      if (length > missing) this.putBack([slicePiece(piece, missing, length)]);
      taken.push(length > missing ? slicePiece(piece, 0, missing) : piece);
      missing -= length;
    }
    return taken;
  }

  /** Drops the oldest samples beyond a limit, and tells how many they were. */
  keepNewest(samples: number): number {
    return samplesIn(this.take(this.#samples - samples));
  }
}

/** The last samples of some audio; fewer only when there are no more. */
export function newestOf(pieces: readonly AudioPiece[], samples: number): AudioPiece[] {
  const queue = new AudioQueue(pieces);
  queue.keepNewest(samples);
  return queue.take();
}
