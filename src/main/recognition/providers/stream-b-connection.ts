import { SAMPLES_PER_MS } from '#shared/audio/units';
import { fieldsOf } from '#shared/base/is-record';
import type { Clock } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';
import {
  type AudioPiece,
  AudioQueue,
  bytesOf,
  joinSamples,
  newestOf,
  samplesIn,
} from '../audio-queue';
import { AsrOpenError, CONNECT_TIMEOUT_MS, type SessionEvents } from './session';
import {
  closedBeforeReady,
  notConstructed,
  numberIn,
  type ProviderSocket,
  type SocketFactory,
} from './socket';
import { StreamBText } from './stream-b-text';

const DRAIN_TIMEOUT_MS = 10_000;
const IDLE_END_MS = 1000;

const REPLAY_WINDOW_MS = 3000;
const REPLAY_ERROR_FALLBACK_MS = 2000;
/** About one syllable: the last word that was seen is not heard again. */
const REPLAY_WORD_MARGIN_MS = 200;
const DEFAULT_VAD_EOS_MS = 1500;
/** The news of a stream's end takes a while, and where its last word ended is a guess. */
const END_TOLERANCE_MS = 1500;

const BUSINESS_DEFAULTS = { language: 'zh_cn', domain: 'iat', accent: 'mandarin' };
const AUDIO_FORMAT = { format: 'audio/L16;rate=16000', encoding: 'raw' };
const FRAME_STATUS = { first: 0, next: 1, last: 2 };

/** How a connection that had been ready came to its end. */
export interface Ending {
  abnormal: boolean;
  /** The newest audio, which the provider may not have recognised. */
  replay: AudioPiece[];
  /** It has to be repeated as often as it takes, like audio that was never sent. */
  isReplayNew: boolean;
  /** All the audio, when nothing more will come of it. */
  lost: AudioPiece[];
  /** Whether it did any good. Text from replayed audio alone is no sign of a working line. */
  productive: boolean;
}

interface ConnectionOptions {
  keyPrefix: string;
  appId: string;
  business: Record<string, unknown>;
  clock: Clock;
  wsFactory: SocketFactory;
  results: Pick<SessionEvents, 'onPartial' | 'onSentence'>;
  onReady(): void;
  onConnectFailed(error: AsrOpenError): void;
  /** The provider's error; the connection goes on until somebody ends it. */
  onErrorCode(code: unknown): void;
  onEnded(ending: Ending): void;
}

/** One short stream of stream-b: a first frame, audio, an end frame, and the last results. */
export class StreamBConnection {
  readonly #options: ConnectionOptions;
  readonly #audio = { startSample: 0, writtenSamples: 0 };
  readonly #text: StreamBText;
  readonly #sent = new AudioQueue();
  /**
   * How much of the sent audio was new. A connection may begin with what a cut one has sent, and the
   * next connection doesn't repeat that part again.
   */
  #newMs = 0;
  /** Each phase has its limit: to connect, to get more audio, to return the last results. */
  readonly #limit: Timer;
  #phase: 'connecting' | 'ready' | 'ending' | 'done' = 'connecting';
  #socket: ProviderSocket | undefined;

  constructor(options: ConnectionOptions) {
    this.#options = options;
    this.#text = new StreamBText(options.keyPrefix, this.#audio, options.results);
    this.#limit = new Timer(options.clock);
  }

  get phase() {
    return this.#phase;
  }

  get writtenMs(): number {
    return this.#audio.writtenSamples / SAMPLES_PER_MS;
  }

  connect(signedUrl: string): void {
    if (this.#phase !== 'connecting') return;
    const lost = (error: AsrOpenError) =>
      this.#phase === 'connecting' ? this.#failConnect(error) : this.end(true);
    this.#limit.set(CONNECT_TIMEOUT_MS, () =>
      lost(new AsrOpenError('TIMEOUT', 'connect timed out')),
    );
    try {
      this.#socket = this.#options.wsFactory(
        signedUrl,
        {},
        {
          opened: () => this.#onOpened(),
          message: (message) => this.#onMessage(message),
          failed: lost,
          closed: (code, isDead) =>
            isDead ? this.end(true, isDead) : lost(closedBeforeReady(code)),
        },
      );
    } catch {
      lost(notConstructed());
    }
  }

  /** Sends one frame, which begins at `position` in the session's stream, unless it is refused. */
  write(pieces: readonly AudioPiece[], position: number, isReplay: boolean): boolean {
    const { appId, business } = this.#options;
    const isFirst = this.#audio.writtenSamples === 0;
    const audio = bytesOf(joinSamples(pieces)).toString('base64');
    const frame = {
      data: { status: isFirst ? FRAME_STATUS.first : FRAME_STATUS.next, ...AUDIO_FORMAT, audio },
      ...(isFirst && {
        common: { app_id: appId },
        business: { ...BUSINESS_DEFAULTS, ...business },
      }),
    };
    if (!this.#socket?.send(JSON.stringify(frame))) return false;

    if (isFirst) this.#audio.startSample = position;
    this.#audio.writtenSamples += samplesIn(pieces);
    for (const piece of pieces) this.#sent.push(piece);
    if (!isReplay) {
      this.#newMs += samplesIn(pieces) / SAMPLES_PER_MS;
      this.#limit.set(IDLE_END_MS, () => this.retire());
    }
    return true;
  }

  /** Takes no more audio, and lets the provider return the last results. */
  retire(): void {
    if (this.#phase !== 'ready') return;
    const lastFrame = { data: { status: FRAME_STATUS.last, ...AUDIO_FORMAT, audio: '' } };
    if (this.#audio.writtenSamples === 0) this.end(false);
    else if (!this.#socket?.send(JSON.stringify(lastFrame))) this.end(true);
    else {
      this.#phase = 'ending';
      this.#limit.set(DRAIN_TIMEOUT_MS, () => this.end(true));
    }
  }

  /** With `isRestUnheard`, what came after the last word has reached nobody. */
  end(abnormal: boolean, isRestUnheard = false): void {
    if (this.#phase === 'done') return;
    const tookAudio = this.#phase === 'ready';
    const onlyReplayed = tookAudio && this.#newMs === 0;
    this.#drop(abnormal);
    this.#text.flushTail(abnormal);

    // The provider may leave out where its words lie. Then what came before them counts as heard.
    const heardMs = this.#text.lastWord?.endMs ?? this.#text.writtenAtLastTextMs;
    const heard = this.#sent.take(heardMs * SAMPLES_PER_MS);
    const unheard = this.#sent.take();
    const sent = [...heard.map((piece) => ({ ...piece, isHeard: true })), ...unheard];
    const replayMs = Math.min(this.#replayMs(abnormal), REPLAY_WINDOW_MS, this.#newMs);
    const newest = tookAudio ? newestOf(sent, Math.floor(replayMs * SAMPLES_PER_MS)) : [];
    this.#options.onEnded({
      abnormal,
      replay: isRestUnheard ? unheard : newest,
      isReplayNew: isRestUnheard || !abnormal,
      lost: abnormal ? sent : [],
      productive: this.#text.gotText && !onlyReplayed,
    });
  }

  /** After this much silence the provider ends a stream by itself. */
  get #endSilenceMs(): number {
    const { vad_eos: silenceMs } = this.#options.business;
    return typeof silenceMs === 'number' && silenceMs > 0 ? silenceMs : DEFAULT_VAD_EOS_MS;
  }

  #replayMs(abnormal: boolean): number {
    // New speech may have begun in the silence at which the provider ended the stream.
    if (!abnormal) return this.#endSilenceMs;
    const { lastWord } = this.#text;
    const laterMs = lastWord ? this.writtenMs - lastWord.beginMs - REPLAY_WORD_MARGIN_MS : -1;
    return laterMs >= 0 ? laterMs : REPLAY_ERROR_FALLBACK_MS;
  }

  #drop(abnormal: boolean): void {
    this.#phase = 'done';
    this.#limit.clear();
    this.#socket?.end(!abnormal);
  }

  #failConnect(error: AsrOpenError): void {
    this.#drop(true);
    this.#options.onConnectFailed(error);
  }

  #onOpened(): void {
    if (this.#phase !== 'connecting') return;
    this.#phase = 'ready';
    this.#limit.clear();
    this.#options.onReady();
  }

  #onMessage({ code, data }: Record<string, unknown>): void {
    if (this.#phase === 'done') return;
    if ((code ?? 0) !== 0) {
      this.#options.onErrorCode(code);
      return;
    }
    const { result, status } = fieldsOf(data);
    this.#text.applyResult(fieldsOf(result));
    if (numberIn(status) !== FRAME_STATUS.last) return;
    // A stream ends at a silence. What was sent at once, as after an outage, may go on behind that.
    const { lastWord } = this.#text;
    const isCutShort =
      this.#phase === 'ready' &&
      lastWord !== undefined &&
      this.writtenMs - lastWord.endMs > this.#endSilenceMs + END_TOLERANCE_MS;
    this.end(isCutShort, isCutShort);
  }
}
