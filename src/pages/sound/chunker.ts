import { floatToInt16 } from '#shared/audio/samples';

/* Runs on the audio thread, where nothing that the page does can make it miss a sample. */

declare const currentFrame: number;
declare const sampleRate: number;
declare class AudioWorkletProcessor {
  readonly port: MessagePort;
}
declare function registerProcessor(name: string, processor: new () => AudioWorkletProcessor): void;

export interface Chunk {
  pcm: Int16Array;
  /** Of its last sample, on the audio context's clock. */
  endSeconds: number;
}

/** One block of the echo processor, and few enough messages to cost nothing. */
const CHUNK_SECONDS = 0.02;

class Chunker extends AudioWorkletProcessor {
  readonly #samples = new Float32Array(sampleRate * CHUNK_SECONDS);
  #filled = 0;

  process([channels]: Float32Array[][]): boolean {
    channels?.[0]?.forEach((sample, at) => {
      this.#samples[this.#filled++] = sample;
      if (this.#filled < this.#samples.length) return;
      this.#filled = 0;
      const endSeconds = (currentFrame + at + 1) / sampleRate;
      this.port.postMessage({ pcm: floatToInt16(this.#samples), endSeconds } satisfies Chunk);
    });
    return true;
  }
}

registerProcessor('chunker', Chunker);
