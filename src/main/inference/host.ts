import type { SttChannel } from '#shared/audio/channel';
import { VAD_WINDOW_SAMPLES } from '#shared/audio/units';
import type { WorkerToHostMessage } from './protocol';
import { guarded, type SupervisorOptions, WorkerSupervisor } from './supervisor';

/** How long a question waits for the model. Waiting for silence instead would take no longer. */
const TURN_TIMEOUT_MS = 800;

/** Gets a probability of speech for each window, and how many samples were skipped before them. */
export type VadListener = (channel: SttChannel, probs: Float32Array, dropped: number) => void;

export interface InferenceHostOptions extends SupervisorOptions {
  readonly onVad: VadListener;
  readonly onVadTiming?: (channel: SttChannel, ms: number, windows: number) => void;
  readonly turnTimeoutMs?: number;
}

/** What the current worker has been sent of one channel. */
interface Feed {
  /** The newest samples, too few to fill a window. */
  residue: Float32Array;
  seq: number;
  /** The last frame before a reset. Answers about it, or about earlier ones, are dropped. */
  staleUpTo: number;
}

const freshFeed = (): Feed => ({ residue: new Float32Array(), seq: 0, staleUpTo: 0 });
const freshFeeds = () => ({ interviewer: freshFeed(), me: freshFeed() });

/**
 * Asks the two speech models, which run in a worker. While no worker is ready it gives no answers,
 * and its callers go by loudness and silence alone.
 */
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

  get hasEnded(): boolean {
    return this.#supervisor.hasEnded;
  }

  get lastLoadMs(): number | undefined {
    return this.#supervisor.lastLoadMs;
  }

  /** Starts the worker if need be. Completes when it is ready, and fails if it is lost before. */
  warmUp(): Promise<void> {
    return this.#supervisor.warmUp();
  }

  /** Takes any number of samples. Those that come while no worker is ready are lost. */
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

  /** How likely the speaker has finished; null if no answer comes in time. Never fails. */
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

  /** Forgets what a channel has said so far, and drops the answers that still come about it. */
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
