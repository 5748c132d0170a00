import { SampleRing } from '#shared/audio/sample-ring';
import { SAMPLE_RATE, VAD_WINDOW_SAMPLES } from '#shared/audio/units';
import type { Models } from './models';
import { SpeechMemory } from './speech-memory';

const TURN_RING_SAMPLES = 8 * SAMPLE_RATE;
/** The core waits no longer for a probability, so it is better to catch up than to be complete. */
const MAX_QUEUED_SAMPLES = 2 * SAMPLE_RATE;

interface Frame {
  readonly seq: number;
  readonly pcm: Float32Array;
}

interface Backlog {
  readonly frames: Frame[];
  samples: number;
  /** Samples that will get no probability, and of which the core hasn't been told yet. */
  dropped: number;
}

const emptyBacklog = (): Backlog => ({ frames: [], samples: 0, dropped: 0 });

/** What the worker keeps of one channel. A batch under way goes on with what it began with. */
export class WorkerChannel {
  /** Also what was dropped from the backlog: the end of a turn is judged on all of it. */
  readonly recent = new SampleRing<Float32Array>(Float32Array, TURN_RING_SAMPLES);
  #backlog = emptyBacklog();
  #memory = new SpeechMemory();

  get hasWork(): boolean {
    return this.#backlog.frames.length > 0;
  }

  enqueue(frame: Frame): void {
    const backlog = this.#backlog;
    this.recent.write(frame.pcm);
    backlog.frames.push(frame);
    backlog.samples += frame.pcm.length;
    while (backlog.samples > MAX_QUEUED_SAMPLES && backlog.frames.length > 1) {
      this.#drop(backlog, takeOldest(backlog));
    }
  }

  reset(): void {
    this.#backlog = emptyBacklog();
    this.#memory = new SpeechMemory();
    this.recent.clear();
  }

  async analyseOldest(models: Models, maxGain: number) {
    const backlog = this.#backlog;
    const memory = this.#memory;
    const frame = takeOldest(backlog);
    const probs = new Float32Array(frame.pcm.length / VAD_WINDOW_SAMPLES);
    try {
      for (let window = 0; window < probs.length; window++) {
        const at = window * VAD_WINDOW_SAMPLES;
        const samples = frame.pcm.subarray(at, at + VAD_WINDOW_SAMPLES);
        probs[window] = await memory.hear(models, samples, maxGain);
      }
    } catch (error) {
      // The core pairs windows and probabilities by counting, so it has to learn of the hole.
      this.#drop(backlog, frame);
      throw error;
    }
    const { dropped } = backlog;
    backlog.dropped = 0;
    return { seq: frame.seq, probs, ...(dropped > 0 && { dropped }) };
  }

  #drop(backlog: Backlog, frame: Frame): void {
    backlog.dropped += frame.pcm.length;
    this.#memory = new SpeechMemory();
  }
}

function takeOldest(backlog: Backlog): Frame {
  const frame = backlog.frames.shift();
  if (!frame) throw new Error('No frame waits');
  backlog.samples -= frame.pcm.length;
  return frame;
}
