import type { SttChannel } from '#shared/audio/channel';
import { VAD_WINDOW_SAMPLES } from '#shared/audio/units';
import type { WorkerToHostMessage } from './protocol';
import { guarded, type SupervisorOptions, WorkerSupervisor } from './supervisor';

/** A later answer would hold the question back longer than waiting for silence does. */
const TURN_TIMEOUT_MS = 800;

/** One probability a window, and how many samples before them will never get one. */
export type VadListener = (channel: SttChannel, probs: Float32Array, dropped: number) => void;

export interface InferenceHostOptions extends SupervisorOptions {
  readonly onVad: VadListener;
  readonly onVadTiming?: (channel: SttChannel, ms: number, windows: number) => void;
  readonly turnTimeoutMs?: number;
}

/** What one worker has been sent of a channel. */
interface Feed {
  /** What didn't fill a window. */
  residue: Float32Array;
  seq: number;
  /** Answers up to this frame belong to the time before a reset. */
  staleUpTo: number;
}

const freshFeed = (): Feed => ({ residue: new Float32Array(), seq: 0, staleUpTo: 0 });
const freshFeeds = () => ({ interviewer: freshFeed(), me: freshFeed() });

/** The core's end of the two models. Without a ready worker, its callers have to do without. */
export class InferenceHost {
  readonly #options: InferenceHostOptions;
  readonly #supervisor: WorkerSupervisor;
  readonly #pendingTurns = new Map<number, (probability: number | null) => void>();
  #feeds = freshFeeds();
  #nextReqId = 1;

  constructor(options: InferenceHostOptions) {
    this.#options = options;
    this.#supervisor = new WorkerSupervisor(options, {
      onAnswer: (message) => this.#take(message),
      onGone: () => {
        this.#feeds = freshFeeds();
        for (const settle of [...this.#pendingTurns.values()]) settle(null);
      },
    });
  }

  get degraded(): boolean {
    return !this.#supervisor.ready;
  }

  get lastLoadMs(): number | undefined {
    return this.#supervisor.lastLoadMs;
  }

  /** The first call starts the worker. Completes when one is ready; fails when that one is lost. */
  warmUp(): Promise<void> {
    return this.#supervisor.warmUp();
  }

  /** Takes any number of samples; those that come while it is degraded are lost. */
  pushFrame(ch: SttChannel, samples: Float32Array): void {
    if (this.degraded) return;
    const feed = this.#feeds[ch];
    const all = new Float32Array(feed.residue.length + samples.length);
    all.set(feed.residue);
    all.set(samples, feed.residue.length);
    const whole = all.length - (all.length % VAD_WINDOW_SAMPLES);
    feed.residue = all.subarray(whole);
    if (whole === 0) return;
    this.#supervisor.post({ t: 'frame', ch, seq: ++feed.seq, pcm: all.slice(0, whole) });
  }

  /** How likely the speaker has finished, if the worker says so in time. Never fails. */
  turnProb(ch: SttChannel): Promise<number | null> {
    if (this.degraded) return Promise.resolve(null);
    const { clock, turnTimeoutMs = TURN_TIMEOUT_MS } = this.#options;
    const reqId = this.#nextReqId++;
    return new Promise((resolve) => {
      const settle = (probability: number | null) => {
        clock.clearTimeout(timer);
        this.#pendingTurns.delete(reqId);
        resolve(probability);
      };
      const timer = clock.setTimeout(() => settle(null), turnTimeoutMs);
      this.#pendingTurns.set(reqId, settle);
      this.#supervisor.post({ t: 'turn', ch, reqId });
    });
  }

  /** The channel's next sample begins a window, and nothing from before is answered. */
  reset(ch: SttChannel): void {
    const feed = this.#feeds[ch];
    feed.residue = new Float32Array();
    feed.staleUpTo = feed.seq;
    if (!this.degraded) this.#supervisor.post({ t: 'reset', ch });
  }

  dispose(): void {
    this.#supervisor.dispose();
  }

  #take(message: Exclude<WorkerToHostMessage, { t: 'ready' }>): void {
    if (message.t === 'vad') this.#deliver(message);
    else if (message.reqId !== undefined) {
      this.#pendingTurns.get(message.reqId)?.(message.t === 'turn' ? message.p : null);
    }
  }

  #deliver({ ch, seq, probs, ms, dropped = 0 }: Extract<WorkerToHostMessage, { t: 'vad' }>): void {
    if (seq <= this.#feeds[ch].staleUpTo) return;
    const { log, onVad, onVadTiming } = this.#options;
    if (dropped > 0) log('warn', `${ch} backlog: dropped ${dropped} samples`);
    if (ms !== undefined) guarded(log, 'onVadTiming', () => onVadTiming?.(ch, ms, probs.length));
    guarded(log, 'onVad', () => onVad(ch, probs, dropped));
  }
}
