/*
 * Runs one recognition task over a socket, from the command that starts it to a single close.
 * Opening connects, sends the command, and waits for the provider's start message; only then is
 * the held audio written and the session ready. Written audio is counted and kept until a final
 * result acknowledges it, and the remainder can be collected after the close. The phase and the
 * pending open are shared by all paths: while the open is pending a failure rejects it and closes,
 * afterwards it only closes. Listeners may call back into the session, so state is changed before
 * an event is raised and checked again after it.
 */
import { randomBytes } from 'node:crypto';
import type { AudioWrite } from '#shared/audio/audio-source-ledger';
import { comfortNoiseIfDigitalSilence, mulberry32 } from '#shared/audio/comfort-noise';
import { FRAME_SAMPLES } from '#shared/audio/units';
import { fieldsOf } from '#shared/base/is-record';
import { isSttTimeoutError } from '#shared/recognition/close-kind';
import type { StreamACredentials } from '#shared/recognition/credentials';
import type { LaneSentence } from '#shared/recognition/lane-event';
import { Timer } from '#shared/time/timer';
import { type AudioPiece, AudioQueue, bytesOf, keptFrame } from '../audio-queue';
import {
  AsrOpenError,
  CONNECT_TIMEOUT_MS,
  FINISH_TIMEOUT_MS,
  MAX_WAITING_SAMPLES,
  type Outcome,
  type ProviderSession,
  type SessionOptions,
  type UnacknowledgedAudio,
} from './session';
import {
  closedBeforeReady,
  notConstructed,
  numberIn,
  type ProviderSocket,
  type SocketFactory,
  webSockets,
} from './socket';
import { WrittenStream } from './stream-a-stream';
import { inferPartialEndMs, parseStreamAWordStarts } from './stream-a-words';

/** About the hiss of a quiet room: the provider takes zeros for a dead line. */
const KEEPALIVE_NOISE_LSB = 30;

interface StreamAOptions
  extends SessionOptions,
    Pick<StreamACredentials, 'wsUrl' | 'token' | 'model' | 'parameters' | 'headers'> {
  /**
   * Makes the keep-alive noise repeatable. Without it a random seed is drawn, with 1 in place of
   * 0.
   */
  seed?: number;
  wsFactory?: SocketFactory | undefined;
}

/** One recognition task on one socket: commands and results as JSON, audio as it is. */
export class StreamASession implements ProviderSession {
  readonly provider = 'stream-a';
  lastServerMessageAt: number | undefined;

  readonly #options: StreamAOptions;
  /**
   * Sent with both commands and built into the sentence keys, so that equal sentence numbers of
   * two tasks don't collide.
   */
  readonly #taskId = randomBytes(16).toString('hex');
  readonly #noise: () => number;
  /** Bounds the wait for the task's start, and later for its end. */
  readonly #deadline: Timer;
  /**
   * Audio that came before the task started.
   */
  readonly #waiting = new AudioQueue();
  readonly #stream = new WrittenStream();
  /**
   * Sentences already raised, as final or as recovered. Later results for them are ignored.
   */
  readonly #finishedKeys = new Set<string>();
  /**
   * One entry for each finish call that still waits; the close resolves them all.
   */
  readonly #finishWaiters: (() => void)[] = [];
  #phase: 'idle' | 'connecting' | 'ready' | 'finishing' | 'closed' = 'idle';
  /**
   * Present only while the open is unsettled. Its absence tells callbacks that the open has
   * succeeded, failed or been aborted.
   */
  #opening: Outcome | undefined;
  #socket: ProviderSocket | undefined;
  /** The open partial, as the sentence that it becomes when its final text never comes. */
  #unfinished: LaneSentence | undefined;
  /**
   * Lower than any number, so that a first report of 0 seconds is passed on too.
   */
  #billedSeconds = Number.NEGATIVE_INFINITY;

  constructor(options: StreamAOptions) {
    this.#options = options;
    this.#noise = mulberry32(options.seed ?? (randomBytes(4).readUInt32LE() || 1));
    this.#deadline = new Timer(options.clock);
  }

  open(): Promise<void> {
    return new Promise((resolve, reject) => {
      // Inside the promise's executor a throw becomes a rejection, and the running session is left
      // as it was.
      if (this.#phase !== 'idle') throw new AsrOpenError('ABORTED', 'session already used');
      this.#phase = 'connecting';
      this.#opening = { resolve, reject };
      this.#options.events.onState({ state: 'connecting' });
      // The listener may have aborted during "connecting"; then no socket must be created.
      if (this.#opening) this.#connect();
    });
  }

  send(piece: AudioPiece): void {
    const { length } = piece.pcm;
    if (length === 0 || this.#phase === 'finishing' || this.#phase === 'closed') return;
    const frame = keptFrame(piece);
    if (this.#phase === 'ready') {
      // A refused frame is neither counted nor kept, so the caller still owns it.
      if (!this.#write(frame, 'audio')) throw new Error('frame refused');
      return;
    }
    this.#waiting.push(frame);
    // Whole frames go, oldest first: with frames of 8 s the fourth makes 32 s, and 24 remain. A
    // single frame above the limit raises it to its own length, or it would be shifted out itself.
    while (this.#waiting.samples > Math.max(MAX_WAITING_SAMPLES, length)) this.#waiting.shift();
  }

  keepAlive(): void {
    if (this.#phase !== 'ready') return;
    const silence = new Int16Array(FRAME_SAMPLES);
    const pcm = comfortNoiseIfDigitalSilence(silence, KEEPALIVE_NOISE_LSB, this.#noise);
    // The noise takes the same path as speech, because it moves the provider's times as well.
    if (!this.#write({ pcm, cameAtMs: this.#options.clock.now() }, 'keepalive'))
      throw new Error('frame refused');
  }

  finish(): Promise<void> {
    if (this.#phase === 'closed') return Promise.resolve();
    // The waiter must be registered first: the abort below closes at once, and would leave a later
    // one pending forever.
    const closed = new Promise<void>((resolve) => this.#finishWaiters.push(resolve));
    if (this.#phase === 'ready') {
      // From here on no more audio is taken, so nothing can follow the finish command.
      this.#phase = 'finishing';
      this.#deadline.set(FINISH_TIMEOUT_MS, () => this.abort('finish-timeout'));
      // A socket that refuses the command is closing, which ends the session as well.
      this.#command('finish-task', {});
    } else if (this.#phase !== 'finishing') this.abort('finish-before-ready');
    return closed;
  }

  abort(reason: string): void {
    // The reason becomes the message of the error, and from there part of the close reason.
    if (this.#opening) this.#failOpen(new AsrOpenError('ABORTED', reason));
    else this.#close(reason);
  }

  takeUnacknowledgedAudio(): UnacknowledgedAudio {
    // Before the close this hands out nothing and leaves the kept audio untouched.
    if (this.#phase === 'closed') return this.#stream.takeUnacknowledged();
    return { audio: [], startMs: 0, droppedSamples: 0 };
  }

  #connect(): void {
    const { wsUrl, token, headers, clock, wsFactory = webSockets(clock) } = this.#options;
    // One limit covers both the connection and the task's start: if the socket opens after 4 s, 6
    // s are left for the start message.
    this.#deadline.set(CONNECT_TIMEOUT_MS, () =>
      this.#failOpen(new AsrOpenError('TIMEOUT', 'connect or task-started timed out')),
    );
    try {
      // The token's header comes last, so it replaces one of the same name among the given
      // headers.
      this.#socket = wsFactory(
        wsUrl,
        { ...headers, Authorization: `bearer ${token}` },
        {
          opened: () => this.#runTask(),
          message: (message) => this.#onMessage(message),
          // Once the task runs, it is the close after an error that ends the session.
          failed: (error) => this.#failOpen(error),
          // This also follows a close that the session began itself; by then both branches do
          // nothing.
          closed: (code) =>
            this.#opening ? this.#failOpen(closedBeforeReady(code)) : this.#close(`close:${code}`),
        },
      );
    } catch {
      this.#failOpen(notConstructed());
    }
  }

  #runTask(): void {
    const { model, parameters } = this.#options;
    const task = { task_group: 'audio', task: 'asr', function: 'recognition', model, parameters };
    // After an abort or a timeout, a late opening must not start a task.
    if (this.#opening) this.#command('run-task', task);
  }

  /**
   * Doesn't tell whether the socket took the command. A start command that got lost is left to the
   * socket's close or the deadline.
   */
  #command(action: 'run-task' | 'finish-task', payload: object): void {
    const header = { action, task_id: this.#taskId, streaming: 'duplex' };
    this.#socket?.send(JSON.stringify({ header, payload: { ...payload, input: {} } }));
  }

  #write(frame: AudioPiece, kind: AudioWrite['kind']): boolean {
    if (!this.#socket?.send(bytesOf(frame.pcm))) return false;
    // Read before the append, which moves it: at position 1600, a frame of 1600 samples is
    // reported as 1600 to 3200.
    const beginSample = this.#stream.position;
    this.#stream.append(frame);
    try {
      const { origin, cameAtMs } = frame;
      const endSample = this.#stream.position;
      this.#options.events.onAudioWritten?.({ beginSample, endSample, kind, origin }, cameAtMs);
    } catch {
      // The audio is on its way; that it can't be traced later is no reason to stop it.
    }
    return true;
  }

  #onMessage(message: Record<string, unknown>): void {
    // Messages may still arrive during the closing handshake.
    if (this.#phase === 'closed') return;
    this.lastServerMessageAt = this.#options.clock.now();
    const header = fieldsOf(message.header);
    const payload = fieldsOf(message.payload);
    switch (header.event) {
      case 'task-started':
        // A repeated start message must not announce "ready" again.
        if (this.#phase === 'connecting') this.#onTaskStarted();
        break;
      case 'result-generated':
        this.#onResult(payload);
        break;
      case 'task-finished':
        // Has to come before the close, after which usage is no longer reported.
        this.#reportUsage(payload);
        if (this.#opening) this.#failOpen(closedBeforeReady(1000));
        else this.#close('task-finished');
        break;
      case 'task-failed':
        this.#onTaskFailed(header);
        break;
    }
  }

  #onTaskStarted(): void {
    this.#phase = 'ready';
    this.#deadline.clear();
    for (const frame of this.#waiting.take()) {
      if (!this.#write(frame, 'audio'))
        this.#failOpen(new AsrOpenError('NETWORK', 'frame refused'));
      // A refusal, or an abort by the listener during the write, has settled the open. The
      // remaining frames are then not written, and "ready" is not raised.
      if (!this.#opening) return;
    }
    // The listener hears "ready" before the caller of the open continues. If it aborts here, the
    // open is already rejected and there is nothing left to resolve.
    this.#options.events.onState({ state: 'ready' });
    this.#opening?.resolve();
    this.#opening = undefined;
  }

  /**
   * The code alone is logged and reported; the message serves only to recognise a timeout. E1 with
   * "Request timed out" closes as "task-failed-timeout:E1".
   */
  #onTaskFailed({ error_code: given, error_message: message }: Record<string, unknown>): void {
    const code = String(given ?? 'unknown');
    const tag = `[stt:stream-a:${this.#options.channel}]`;
    console.warn(`${tag} task-failed task=${this.#taskId} code=${code}`);
    if (this.#opening) this.#failOpen(new AsrOpenError('TASK_FAILED', code));
    else this.#close(`task-failed${isSttTimeoutError(code, message) ? '-timeout' : ''}:${code}`);
  }

  #onResult(payload: Record<string, unknown>): void {
    const sentence = fieldsOf(fieldsOf(payload.output).sentence);
    const id = numberIn(sentence.sentence_id);
    const sentenceKey = `stream-a:${this.#taskId}:${id}`;
    if (sentence.heartbeat === true || id === undefined) return;
    if (this.#finishedKeys.has(sentenceKey)) return;
    const text = typeof sentence.text === 'string' ? sentence.text : '';
    const isFinal = sentence.sentence_end === true;
    // The news of a sentence that has no words yet must not end the one before it.
    if (!isFinal && !text.trim()) return;
    // Words for another sentence mean that the open one may never get its final text, so it is
    // raised first, as it stands.
    if (this.#unfinished?.sentenceKey !== sentenceKey) this.#recoverPartial();
    // The listener may have aborted while it received the recovered sentence.
    if (this.#phase === 'closed') return;

    const { events } = this.#options;
    const beginMs = numberIn(sentence.begin_time) ?? 0;
    // Without an end time only the audio before the sentence is acknowledged, so its own audio
    // stays available for repetition.
    const endMs = numberIn(sentence.end_time) ?? beginMs;
    const wordStarts = parseStreamAWordStarts(text, beginMs, sentence.end_time, sentence.words);
    const result = { sentenceKey, text, beginMs, wordStarts };

    if (isFinal) {
      // Cleared before the event, or an abort from inside the listener would raise the same
      // sentence again as recovered.
      this.#unfinished = undefined;
      this.#finishedKeys.add(sentenceKey);
      this.#stream.acknowledge(endMs);
      events.onSentence({ type: 'sentence', ...result, endMs });
      this.#reportUsage(payload);
    } else {
      const heardMs = inferPartialEndMs(
        text,
        sentence.begin_time,
        sentence.end_time,
        sentence.words,
      );
      // Stored before the event, so that an abort during it still recovers these words.
      this.#unfinished = { type: 'sentence', ...result, endMs: heardMs ?? endMs, recovered: true };
      events.onPartial({ type: 'partial', ...result, endMs: heardMs });
    }
  }

  #recoverPartial(): void {
    const sentence = this.#unfinished;
    if (!sentence) return;
    this.#unfinished = undefined;
    this.#finishedKeys.add(sentence.sentenceKey);
    this.#options.events.onSentence(sentence);
  }

  #reportUsage(payload: Record<string, unknown>): void {
    const seconds = numberIn(fieldsOf(payload.usage).duration);
    // Reports are running totals: of 3, 3 and 5 seconds, the listener gets 3 and 5.
    if (seconds === undefined || seconds <= this.#billedSeconds || this.#phase === 'closed') return;
    this.#billedSeconds = seconds;
    this.#options.events.onUsage(seconds);
  }

  /**
   * Does nothing once the open is settled. The caller's handler runs only after this call has
   * returned, and so finds the session closed.
   */
  #failOpen(error: AsrOpenError): void {
    const opening = this.#opening;
    if (!opening) return;
    this.#opening = undefined;
    opening.reject(error);
    this.#close(`open-failed:${error.code}${error.code === 'ABORTED' ? `:${error.message}` : ''}`);
  }

  #close(reason: string): void {
    if (this.#phase === 'closed') return;
    // Only a task that the provider has finished gets a closing handshake; otherwise the
    // connection is dropped.
    const graceful = reason === 'task-finished';
    // At a limit of its own the provider ends a task while what was just said is still on its way.
    if (graceful && this.#phase === 'finishing') this.#stream.takeUnacknowledged();
    this.#phase = 'closed';
    this.#deadline.clear();
    this.#waiting.take();
    this.#socket?.end(graceful);
    for (const resolve of this.#finishWaiters) resolve();
    try {
      this.#recoverPartial();
    } finally {
      // Raised even when the listener throws on the recovered sentence, since its owner waits for
      // this last event.
      this.#options.events.onState({ state: 'closed', reason });
    }
  }
}
