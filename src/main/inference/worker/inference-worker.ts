import type { SttChannel } from '#shared/audio/channel';
import { LogMel8s } from '#shared/audio/log-mel';
import { SAMPLE_RATE, VAD_WINDOW_SAMPLES } from '#shared/audio/units';
import { clamp } from '#shared/base/clamp';
import { INIT_FAILED, parseHostToWorker, type WorkerToHostMessage } from '../protocol';
import type { Models } from './models';
import { SpeechMemory } from './speech-memory';
import { WorkerChannel } from './worker-channel';

/** The engine compiles its fast code only for what has run a few times. */
const TURN_WARM_UP_RUNS = 5;
/**
 * How much louder the speech model may hear a channel. Windows hands the computer's sound over behind
 * its volume, and in headphones that are turned far down the interviewer would be missed.
 */
const MAX_GAIN: Record<SttChannel, number> = { interviewer: 16, me: 1 };

interface InferenceWorkerOptions {
  send(message: WorkerToHostMessage): void;
  load(modelsDir: string): Promise<Models>;
  /** Completes once the messages that have arrived meanwhile are handled. */
  letMessagesIn(): Promise<void>;
  now(): number;
}

/** Runs one model at a time. An end of turn goes first, since somebody waits for it. */
export class InferenceWorker {
  readonly #options: InferenceWorkerOptions;
  readonly #mel = new LogMel8s();
  readonly #turns: { ch: SttChannel; reqId: number }[] = [];
  /** In the order in which they get their turns. */
  readonly #channels = new Map<SttChannel, WorkerChannel>();
  #state: { kind: 'waiting' | 'loading' } | { kind: 'idle' | 'busy'; models: Models } = {
    kind: 'waiting',
  };

  constructor(options: InferenceWorkerOptions) {
    this.#options = options;
  }

  handle(raw: unknown): void {
    const message = parseHostToWorker(raw);
    switch (message?.t) {
      case 'init':
        if (this.#state.kind === 'waiting') void this.#init(message.modelsDir, message.channels);
        break;
      case 'frame':
        this.#channels.get(message.ch)?.enqueue(message);
        break;
      case 'turn':
        this.#turns.push(message);
        break;
      case 'reset':
        this.#channels.get(message.ch)?.reset();
    }
    void this.#pump();
  }

  async #init(modelsDir: string, channels: SttChannel[]): Promise<void> {
    const { send, load, now } = this.#options;
    const began = now();
    this.#state = { kind: 'loading' };
    try {
      const models = await load(modelsDir);
      await this.#warmUp(models).catch(() => send({ t: 'error', message: 'warm-up failed' }));
      this.#state = { kind: 'idle', models };
    } catch (error) {
      send({ t: 'error', message: `${INIT_FAILED}: ${error}` });
      return;
    }
    for (const ch of channels) this.#channels.set(ch, new WorkerChannel());
    send({ t: 'ready', loadMs: Math.round(now() - began), backend: 'wasm' });
    await this.#pump();
  }

  async #warmUp(models: Models): Promise<void> {
    await new SpeechMemory().hear(models, new Float32Array(VAD_WINDOW_SAMPLES));
    for (let run = 0; run < TURN_WARM_UP_RUNS; run++) {
      await models.endOfTurn(this.#mel.compute(new Float32Array(SAMPLE_RATE)));
    }
  }

  async #pump(): Promise<void> {
    const state = this.#state;
    if (state.kind !== 'idle') return;
    const { models } = state;
    this.#state = { kind: 'busy', models };
    for (let job = this.#nextJob(models); job; job = this.#nextJob(models)) {
      await job;
      // A model's run holds the thread, promise or not: without a break nothing could overtake.
      await this.#options.letMessagesIn();
    }
    this.#state = state;
  }

  #nextJob(models: Models): Promise<void> | undefined {
    const turn = this.#turns.shift();
    if (turn) return this.#serveTurn(models, turn.ch, turn.reqId);
    const next = [...this.#channels].find(([, channel]) => channel.hasWork);
    if (!next) return undefined;
    this.#channels.delete(next[0]);
    this.#channels.set(...next);
    return this.#serveFrame(models, ...next);
  }

  async #serveTurn(models: Models, ch: SttChannel, reqId: number): Promise<void> {
    const channel = this.#channels.get(ch);
    if (!channel) return;
    const { send, now } = this.#options;
    const began = now();
    try {
      const output = await models.endOfTurn(this.#mel.compute(channel.recent.read()));
      const p = Number.isFinite(output) ? clamp(output, 0, 1) : 0;
      send({ t: 'turn', ch, reqId, p, ms: now() - began });
    } catch (error) {
      send({ t: 'error', message: `turn failed: ${error}`, reqId });
    }
  }

  async #serveFrame(models: Models, ch: SttChannel, channel: WorkerChannel): Promise<void> {
    const { send, now } = this.#options;
    const began = now();
    try {
      const judged = await channel.analyseOldest(models, MAX_GAIN[ch]);
      send({ t: 'vad', ch, ...judged, ms: now() - began });
    } catch (error) {
      send({ t: 'error', message: `vad failed: ${error}` });
    }
  }
}
