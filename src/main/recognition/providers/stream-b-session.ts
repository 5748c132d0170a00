/*
 * Keeps one recognition session going over a row of short connections to the provider. Audio from
 * `send` enters a queue, and `#goOn` writes it to the connection that is ready, opens one when
 * speech waits, or closes the session when a finish has nothing left to wait for. An ending
 * connection hands back audio through `#onEnded`, which puts it at the head of the queue, gives it
 * up as lost, or counts a failure. `open` comes first and once, and each change of state ends in
 * `#goOn` or `#close`. Listeners are told through `#raise`, so one that throws can't stop the
 * work.
 */
import { randomUUID } from 'node:crypto';
import { type AudioFrameOrigin, sampleCount } from '#shared/audio/audio-origin';
import { SAMPLE_RATE } from '#shared/audio/units';
import type { StreamBCredentials } from '#shared/recognition/credentials';
import { ifInTime } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';
import { type AudioPiece, AudioQueue, keptFrame, samplesIn } from '../audio-queue';
import {
  AsrOpenError,
  FINISH_TIMEOUT_MS,
  MAX_WAITING_SAMPLES,
  type Outcome,
  type ProviderSession,
  type SessionEvents,
  type SessionOptions,
} from './session';
import { type SocketFactory, webSockets } from './socket';
import { type Ending, StreamBConnection } from './stream-b-connection';

/** The provider allows a stream one minute. We leave it at the next pause, or else in mid-word. */
const ROLL_SOFT_MS = 50_000;
/**
 * Tested before each frame, so a stream can pass it by less than one frame of 40 ms, well within
 * the minute.
 */
const ROLL_HARD_MS = 55_000;
/**
 * Measured between two calls of `send`. Silence inside the audio doesn't count.
 */
const SILENCE_GAP_MS = 300;

/** The provider takes a signature for five minutes. */
const URL_MAX_AGE_MS = 240_000;
const REFRESH_TIMEOUT_MS = 5000;

/** 40 ms, 1280 bytes. */
const WIRE_FRAME_SAMPLES = 640;
/**
 * In a row means that no connection in between ended in order or was productive.
 */
const MAX_CONSECUTIVE_FAILURES = 3;
const RETRY_DELAY_MS = 500;

/** Errors that the next connection would meet just the same. */
const FATAL_CODES: readonly unknown[] = [10105, 10106, 10107, 10163, 10313, 11200, 11201];

export interface StreamBOptions
  extends SessionOptions,
    Pick<StreamBCredentials, 'appId' | 'business'> {
  signedUrl: string;
  /**
   * On the session's clock. Without it the address counts as issued when the session is made.
   */
  signedUrlIssuedAt?: number;
  refreshUrl(): Promise<string>;
  wsFactory?: SocketFactory | undefined;
}

/**
 * Audio that no connection has taken, one entry for each `send` or replay. An entry leaves the
 * queue when its last sample is written.
 */
interface Waiting {
  readonly audio: AudioQueue;
  /** A cut connection has sent it, and it may have been heard. */
  readonly isReplay: boolean;
}

/**
 * Makes one session of stream-b's short streams. A connection lives while audio flows, and may
 * still be returning results while the next one takes the audio.
 */
export class StreamBSession implements ProviderSession {
  readonly provider = 'stream-b';

  readonly #options: StreamBOptions;
  readonly #id = randomUUID().slice(0, 8);
  readonly #tag: string;
  /** All that have not ended, oldest first. */
  readonly #connections = new Set<StreamBConnection>();
  readonly #waiting: Waiting[] = [];
  /** Only after a close for want of a line, when somebody still wants it heard. */
  #unsent: AudioPiece[] | undefined;
  /**
   * While this is set `#goOn` opens no connection, so new speech can't cut the delay short.
   */
  readonly #retry: Timer;
  readonly #finishLimit: Timer;
  readonly #finishWaiters: (() => void)[] = [];
  /**
   * Runs from left to right. An abort can lead to `closed` from anywhere, and a session isn't used
   * twice.
   */
  #phase: 'idle' | 'opening' | 'open' | 'finishing' | 'closed' = 'idle';
  /**
   * Set until the first connection is ready. It also tells a failed open from a failure later on.
   */
  #opening: Outcome | undefined;
  #address: { url: string; issuedAt: number };
  #connectionCount = 0;
  /** Something waits that is worth a connection. What an orderly end leaves over is not. */
  #needsConnection = false;
  #failures = 0;
  #lastSendAt: number;
  /** On all connections, replays included. */
  #writtenSamples = 0;
  #billedSeconds: number | undefined;

  constructor(options: StreamBOptions) {
    const { channel, clock, signedUrl, signedUrlIssuedAt = clock.now() } = options;
    this.#options = options;
    this.#tag = `[stt:stream-b:${channel}]`;
    this.#retry = new Timer(clock);
    this.#finishLimit = new Timer(clock);
    this.#address = { url: signedUrl, issuedAt: signedUrlIssuedAt };
    this.#lastSendAt = clock.now();
  }

  /**
   * The leftover of an orderly end doesn't count, since it waits for speech that may not come.
   */
  get isIdle(): boolean {
    return this.#connections.size === 0 && !this.#needsConnection;
  }

  open(): Promise<void> {
    return new Promise((resolve, reject) => {
      // Thrown inside the executor, so the caller gets a rejected promise.
      if (this.#phase !== 'idle') throw new AsrOpenError('ABORTED', 'session already used');
      this.#phase = 'opening';
      this.#opening = { resolve, reject };
      this.#raise((events) => events.onState({ state: 'connecting' }));
      // The handler just told may have aborted the session, which clears `#opening`.
      if (this.#opening) this.#connect();
    });
  }

  /**
   * Audio may come before the session is open. It waits in the queue and is written when the first
   * connection is ready.
   */
  send(frame: AudioPiece): void {
    if (frame.pcm.length === 0 || this.#phase === 'finishing' || this.#phase === 'closed') return;
    const now = this.#options.clock.now();
    const afterPause = now - this.#lastSendAt >= SILENCE_GAP_MS;
    this.#lastSendAt = now;
    // Retiring leaves no current connection, so `#goOn` opens a new one for this frame while the
    // old one still returns its results.
    if (afterPause && (this.#current?.writtenMs ?? 0) >= ROLL_SOFT_MS) this.#current?.retire();

    this.#waiting.push({ audio: new AudioQueue([keptFrame(frame)]), isReplay: false });
    this.#needsConnection = true;
    this.#goOn();
  }

  /** A connection lives only while audio flows: there is nothing to keep. */
  keepAlive(): void {}

  finish(): Promise<void> {
    if (this.#phase === 'closed') return Promise.resolve();
    // Registered first, because the abort or `#goOn` below may close the session at once, and the
    // close calls the waiters one time.
    const closed = new Promise<void>((resolve) => this.#finishWaiters.push(resolve));
    if (this.#phase === 'open') {
      this.#phase = 'finishing';
      this.#finishLimit.set(FINISH_TIMEOUT_MS, () => this.abort('finish-timeout'));
      this.#goOn();
    } else if (this.#phase !== 'finishing') this.abort('finish-before-ready');
    return closed;
  }

  /**
   * An abort hands nothing back: what still waits is told as lost.
   */
  abort(reason: string): void {
    this.#close(reason, new AsrOpenError('ABORTED', reason));
  }

  /**
   * Empties the store, so the same audio isn't handed out twice.
   */
  takeUnsentAudio(): AudioPiece[] {
    return this.#unsent?.splice(0) ?? [];
  }

  /** The connection that takes new audio, or soon will. */
  get #current(): StreamBConnection | undefined {
    return [...this.#connections].find(({ phase }) => phase === 'connecting' || phase === 'ready');
  }

  get #isRunning(): boolean {
    return this.#phase === 'open' || this.#phase === 'finishing';
  }

  /** Does whatever is due after a change: write, connect, or close. */
  #goOn(): void {
    const current = this.#current;
    if (this.#isRunning && current?.phase === 'ready') {
      this.#flush(current);
      if (this.#phase === 'finishing') current.retire();
    }
    // `#current` is read again, because the flush may have retired or ended the connection. The
    // rest of the audio then needs a new one.
    if (!this.#isRunning || this.#current) return;
    if (this.#needsConnection) {
      if (!this.#retry.isSet) this.#connect();
    } else if (this.#phase === 'finishing' && this.#connections.size === 0) this.#close('finished');
  }

  #connect(): void {
    const { appId, business, clock, wsFactory = webSockets(clock) } = this.#options;
    // The number is part of the key prefix, which keeps the sentences of two connections apart
    // even when both return results at once.
    const number = ++this.#connectionCount;
    const connection: StreamBConnection = new StreamBConnection({
      keyPrefix: `stream-b:${this.#id}:${number}:`,
      appId,
      business,
      clock,
      wsFactory,
      results: {
        onPartial: (partial) => this.#raise((events) => events.onPartial(partial)),
        onSentence: (sentence) => this.#raise((events) => events.onSentence(sentence)),
      },
      onReady: () => this.#onReady(),
      // The first failure to connect fails the open. Later ones count towards the limit, and since
      // nothing was written there is no audio to return.
      onConnectFailed: (error) => {
        if (this.#opening) this.#close(`open-failed:${error.code}`, error);
        else {
          const nothing = { replay: [], isReplayNew: false, lost: [], productive: false };
          this.#onEnded(connection, { abnormal: true, ...nothing });
        }
      },
      onErrorCode: (code) => {
        console.warn(`${this.#tag} error seq=${number} code=${code}`);
        if (FATAL_CODES.includes(code)) this.abort(`stream-b:${code}`);
        else connection.end(true);
      },
      onEnded: (ending) => this.#onEnded(connection, ending),
    });
    // Registered before it connects, so that a close during the renewal of the address ends it
    // too.
    this.#connections.add(connection);
    // Leaves at least one of the provider's five minutes for the connection to be made.
    if (clock.now() - this.#address.issuedAt < URL_MAX_AGE_MS)
      connection.connect(this.#address.url);
    else void this.#connectWithNewAddress(connection);
  }

  async #connectWithNewAddress(connection: StreamBConnection): Promise<void> {
    const { clock, refreshUrl } = this.#options;
    // Gives undefined when the renewal takes longer than 5 s or fails.
    const url = await ifInTime(clock, REFRESH_TIMEOUT_MS, refreshUrl());
    if (url === undefined) {
      const reason = this.#opening ? 'open-failed:NETWORK' : 'refresh-failed';
      this.#close(reason, new AsrOpenError('NETWORK', 'url refresh failed'));
      return;
    }
    this.#address = { url, issuedAt: clock.now() };
    connection.connect(url);
  }

  #onReady(): void {
    if (this.#opening) {
      this.#phase = 'open';
      this.#raise((events) => events.onState({ state: 'ready' }));
      // The handler of `ready` may have closed the session, and then the open has been rejected
      // already.
      this.#opening?.resolve();
      this.#opening = undefined;
    }
    this.#keepNewest();
    this.#goOn();
  }

  /** What has waited for too long is given up in one piece, when it is known how much that is. */
  #keepNewest(): void {
    const tooOld: AudioPiece[] = [];
    let samples = this.#waiting.reduce((sum, { audio }) => sum + audio.samples, 0);
    // Drops whole entries, so slightly less than the limit may remain. The last entry stays
    // however long it is.
    while (samples > MAX_WAITING_SAMPLES && this.#waiting.length > 1) {
      const oldest = this.#waiting.shift()?.audio.take() ?? [];
      samples -= samplesIn(oldest);
      tooOld.push(...oldest);
    }
    this.#lose(tooOld);
  }

  #flush(connection: StreamBConnection): void {
    // Settled before the loop, which takes the written entries out of the queue.
    const onlyReplay = this.#waiting.length > 0 && this.#waiting.every((one) => one.isReplay);
    for (
      let next = this.#waiting[0];
      next && connection.phase === 'ready';
      next = this.#waiting[0]
    ) {
      if (connection.writtenMs >= ROLL_HARD_MS) {
        // `#writeFrame` tells usage when an entry is used up, and here one is left in the middle.
        this.#reportUsage();
        connection.retire();
      } else this.#writeFrame(connection, next);
    }
    // No live speech follows a lone replay, so the stream is ended at once and its results needn't
    // wait for the pause.
    if (onlyReplay) connection.retire();
  }

  #writeFrame(connection: StreamBConnection, { audio, isReplay }: Waiting): void {
    const pieces = audio.take(WIRE_FRAME_SAMPLES);
    const position = this.#writtenSamples;
    if (!connection.write(pieces, position, isReplay)) {
      // Put back before the end, since the end may close the session, which empties the queue.
      // `#writtenSamples` hasn't counted the frame, so its position is free for the next one.
      audio.putBack(pieces);
      connection.end(true);
      return;
    }
    // The count and the queue are brought up to date before any handler is told, since a handler
    // may call the session again.
    this.#writtenSamples += samplesIn(pieces);
    if (audio.samples === 0) this.#waiting.shift();
    this.#needsConnection = this.#waiting.length > 0;
    this.#reportWritten(pieces, position);
    if (audio.samples === 0) this.#reportUsage();
  }

  /**
   * A piece can be longer than its origin. With 640 samples and an origin of 400, 0-400 is told
   * with it and 400-640 without, and an empty part isn't told.
   */
  #reportWritten(pieces: readonly AudioPiece[], position: number): void {
    let beginSample = position;
    const report = (samples: number, cameAtMs: number, origin?: AudioFrameOrigin) => {
      const write = {
        beginSample,
        endSample: beginSample + samples,
        kind: 'audio',
        origin,
      } as const;
      beginSample += samples;
      if (samples > 0) this.#raise((events) => events.onAudioWritten?.(write, cameAtMs));
    };
    for (const { pcm, origin, cameAtMs } of pieces) {
      const traced = origin ? sampleCount(origin) : 0;
      report(traced, cameAtMs, origin);
      report(pcm.length - traced, cameAtMs);
    }
  }

  #onEnded(connection: StreamBConnection, ending: Ending): void {
    const { abnormal, replay, isReplayNew, lost, productive } = ending;
    // Taken out first, so that neither `#current` nor a close below still finds it.
    this.#connections.delete(connection);
    if (this.#phase === 'closed') {
      this.#lose(lost);
      return;
    }
    // The replay is the end of `lost`, so only what lies before it is gone. With words heard until
    // 500 of 4000 ms, `lost` is 3500 ms and the replay 3000, which gives up 500-1000.
    this.#lose(new AudioQueue(lost).take(samplesIn(lost) - samplesIn(replay)));
    if (replay.length > 0 && (abnormal || this.#phase !== 'finishing')) {
      // Goes to the front, ahead of what hasn't been sent. Under a finish the leftover of an
      // orderly end is dropped instead, as no speech will follow it.
      this.#waiting.unshift({ audio: new AudioQueue(replay), isReplay: !isReplayNew });
      this.#needsConnection ||= abnormal;
    }
    // A connection that brought results before it broke starts the count again, and the next one
    // is opened without delay.
    this.#failures = abnormal && !productive ? this.#failures + 1 : 0;
    if (this.#failures >= MAX_CONSECUTIVE_FAILURES) {
      this.#close('stream-b-unstable', new AsrOpenError('NETWORK'));
    } else if (this.#failures > 0) this.#retry.set(RETRY_DELAY_MS, () => this.#goOn());
    this.#goOn();
  }

  /** The provider tells no usage. Ours is told with each whole second, and exactly at the close. */
  #reportUsage(isFinal = false): void {
    const seconds = this.#writtenSamples / SAMPLE_RATE;
    // With -1 the first fraction of a second is told too: 0.1 s is, then 1.3 s, but 1.9 s has to
    // wait for 2 or for the close.
    const billed = this.#billedSeconds ?? -1;
    const hasGrown = isFinal ? seconds > billed : Math.floor(seconds) > Math.floor(billed);
    if (seconds === 0 || !hasGrown) return;
    this.#billedSeconds = seconds;
    this.#raise((events) => events.onUsage(seconds));
  }

  /** Without a failure the close is an orderly one. An `open` that still waits fails with it. */
  #close(reason: string, failure?: AsrOpenError): void {
    if (this.#phase === 'closed') return;
    // Audio is kept for the caller only when the line failed in an open session. After `finish`
    // nobody would take it, so it is lost.
    if (failure?.code === 'NETWORK' && this.#phase === 'open') this.#unsent = [];
    // Set before the connections end, so that their `#onEnded` just gives up its audio and opens
    // nothing new.
    this.#phase = 'closed';
    this.#retry.clear();
    this.#finishLimit.clear();
    // These go before the queue, because they carry the older audio and losses are told in the
    // order of speech.
    for (const connection of this.#connections) connection.end(failure !== undefined);
    const waiting = this.#waiting.splice(0).flatMap(({ audio }) => audio.take());
    if (this.#unsent) this.#unsent.push(...waiting);
    else this.#lose(waiting);
    this.#reportUsage(true);
    this.#raise((events) => events.onState({ state: 'closed', reason }));
    if (failure) this.#opening?.reject(failure);
    this.#opening = undefined;
    // A finish resolves whatever the reason was. The `closed` event tells it.
    for (const resolve of this.#finishWaiters) resolve();
  }

  #lose(audio: readonly AudioPiece[]): void {
    // Pieces marked as heard are neither reported nor handed back.
    const unheard = audio.filter(({ isHeard }) => !isHeard);
    if (this.#unsent) this.#unsent.push(...unheard);
    else if (unheard.length > 0) this.#raise((events) => events.onLost?.(unheard));
  }

  #raise(tell: (events: SessionEvents) => void): void {
    try {
      tell(this.#options.events);
    } catch {
      console.warn(`${this.#tag} event handler threw`);
    }
  }
}
