import { AudioSourceLedger } from '#shared/audio/audio-source-ledger';
import { SAMPLES_PER_MS } from '#shared/audio/units';
import { modelOf } from '#shared/recognition/credentials';
import type {
  LanePartial,
  LaneResult,
  LaneSentence,
  SessionState,
} from '#shared/recognition/lane-event';
import { type AudioPiece, newestOf, samplesIn } from '../audio-queue';
import { createProviderSession } from '../providers/create-session';
import type { ProviderSession, SessionEvents } from '../providers/session';
import { withAudioSource } from './audio-sources';
import type { LaneContext } from './context';
import type { CachedCredentials } from './lane-credentials';
import type { Engine } from './lane-usage';
import { SpokenTimes } from './spoken-times';
import { Watchdog } from './watchdog';

/** No two sessions send the same keep-alive noise. */
const SEED_BASE = { interviewer: 0x9e3779b1, me: 0x85ebca6b };

/** Only a lane's active slot is "ready". One that is "retiring" or "dismissed" was told to close. */
type SlotState = 'opening' | 'ready' | 'retiring' | 'dismissed' | 'closed';

/** What a closed slot leaves unrecognised. */
export interface Leftovers {
  /** The audio that the provider did not acknowledge, and where it began in the slot's stream. */
  readonly audio: AudioPiece[];
  readonly startMs: number;
  readonly droppedSamples: number;
  /** The last partials, which the audio may give again. */
  readonly sentences: LaneSentence[];
}

export interface SlotOwner {
  refreshUrl(slot: Slot): Promise<string>;
  billed(slot: Slot, moreSeconds: number): void;
  /** The session has given up some audio, and goes on. */
  lost(slot: Slot, audio: readonly AudioPiece[]): void;
  /** The provider has finished a sentence, which has been raised. */
  heard(slot: Slot, sentence: LaneSentence): void;
  /** A slot that was "ready" is a lost one. */
  closed(slot: Slot, was: SlotState, reason: string, leftovers: Leftovers): void;
}

/** One provider session of a lane: its results under keys of their own, and its watchdog. */
export class Slot {
  readonly engine: Engine;
  readonly openedAt: number;
  /** Words have come since the last final sentence. */
  hasOpenSentence = false;
  hasGivenSentence = false;

  readonly #context: LaneContext;
  readonly #owner: SlotOwner;
  readonly #entry: CachedCredentials;
  readonly #name: { id: number; keyPrefix: string };
  readonly #ledger = new AudioSourceLedger();
  readonly #spokenTimes = new SpokenTimes();
  readonly #watchdog: Watchdog;
  #state: SlotState = 'opening';
  #session: ProviderSession | undefined;
  #billedSeconds = 0;
  /** Where the last sentence ended in the slot's stream. */
  #heardMs = 0;
  /** Recovered sentences that wait to see whether a close follows in the same breath. */
  readonly #tentative: LaneSentence[] = [];

  constructor(context: LaneContext, owner: SlotOwner, entry: CachedCredentials) {
    this.engine = { provider: entry.credentials.provider, model: modelOf(entry.credentials) };
    this.openedAt = context.clock.now();
    this.#context = context;
    this.#owner = owner;
    this.#entry = entry;
    this.#name = context.nameSlot();
    this.#watchdog = new Watchdog(
      context.clock,
      () => this.#session?.lastServerMessageAt,
      () => {
        context.log('no server message for 70s; reconnecting');
        this.#session?.abort('watchdog');
      },
    );
  }

  get state(): SlotState {
    return this.#state;
  }

  get supportsReplay(): boolean {
    return this.#session?.takeUnacknowledgedAudio !== undefined;
  }

  /** A cut line may leave a sentence open of which nothing more will come. */
  get owesWords(): boolean {
    return this.hasOpenSentence && !this.#session?.isIdle;
  }

  async open(): Promise<void> {
    const { channel, clock, options } = this.#context;
    const { createSession = createProviderSession } = options;
    this.#session = createSession(this.#entry.credentials, channel, {
      clock,
      events: this.#events(),
      issuedAt: this.#entry.issuedAt,
      refreshUrl: () => this.#owner.refreshUrl(this),
      seed: (SEED_BASE[channel] + this.#name.id) >>> 0 || 1,
    });
    await this.#session.open();
  }

  activate(): void {
    this.#state = 'ready';
  }

  /** Whether the session took the audio. If not, the slot is to be `abandon`ed. */
  send(frame: AudioPiece): boolean {
    try {
      this.#session?.send(frame);
    } catch {
      return false;
    }
    if (this.#state === 'ready') this.#watchdog.noteSend();
    return true;
  }

  keepAlive(): void {
    this.#session?.keepAlive();
  }

  /** Ends a session that takes no more audio, as if it had been lost. */
  abandon(): void {
    this.#session?.abort('send-failed');
  }

  /** Lets the last results come. Bounded by the session's own limit, and never fails. */
  async retire(): Promise<void> {
    if (this.#state === 'closed') return;
    this.#expectClose('retiring');
    try {
      await this.#session?.finish();
    } catch {
      // Whatever it could still give is given.
    }
  }

  dismiss(reason: string): void {
    if (this.#state === 'closed') return;
    this.#expectClose('dismissed');
    this.#session?.abort(reason);
  }

  #expectClose(state: 'retiring' | 'dismissed'): void {
    this.#state = state;
    this.#watchdog.stop();
    this.#releaseTentative();
  }

  #events(): SessionEvents {
    const { guard } = this.#context;
    const answer =
      <Event>(handle: (event: Event) => void) =>
      (event: Event) => {
        this.#watchdog.noteEvent();
        guard(() => handle(event));
      };
    return {
      onState: answer((state) => this.#onState(state)),
      onPartial: answer((partial) => this.#onPartial(this.#own(partial))),
      onSentence: answer((sentence) => this.#onSentence(this.#own(sentence))),
      onUsage: answer((seconds) => this.#onUsage(seconds)),
      onAudioWritten: (write, cameAtMs) => {
        this.#spokenTimes.noteWrite(write.endSample, cameAtMs);
        const isTraced = write.origin !== undefined || this.#ledger.hasCapturedSource;
        if (isTraced && this.#state !== 'closed') guard(() => this.#ledger.append(write));
      },
      onLost: (audio) => guard(() => this.#owner.lost(this, audio)),
    };
  }

  #own<Result extends LaneResult>(result: Result): Result {
    const sentenceKey = this.#name.keyPrefix + result.sentenceKey;
    const spokenTime = this.#spokenTimes.of(result);
    return withAudioSource({ ...result, sentenceKey, spokenTime }, this.#ledger);
  }

  #onPartial(partial: LanePartial): void {
    this.#releaseTentative();
    if (partial.text.trim()) this.hasOpenSentence = true;
    this.#context.raise(partial);
  }

  #onSentence(sentence: LaneSentence): void {
    if (sentence.recovered) this.#context.options.metrics?.count('recovered');
    else {
      this.hasOpenSentence = false;
      this.hasGivenSentence ||= sentence.text.trim() !== '';
    }
    this.#heardMs = Math.max(this.#heardMs, sentence.endMs);

    if (sentence.recovered && this.supportsReplay && this.#state === 'ready') {
      if (this.#tentative.push(sentence) === 1) queueMicrotask(() => this.#releaseTentative());
      return;
    }
    this.#releaseTentative();
    this.#context.raise(sentence);
    if (!sentence.recovered) this.#owner.heard(this, sentence);
  }

  #onUsage(billedSeconds: number): void {
    this.#releaseTentative();
    if (Number.isFinite(billedSeconds) && billedSeconds > this.#billedSeconds) {
      this.#owner.billed(this, billedSeconds - this.#billedSeconds);
      this.#billedSeconds = billedSeconds;
    }
    this.#context.raise({ type: 'usage', provider: this.engine.provider, billedSeconds });
  }

  #onState(report: SessionState): void {
    const was = this.#state;
    if (report.state === 'closed') this.#state = 'closed';
    if (report.state !== 'closed' || was !== 'ready') this.#releaseTentative();
    this.#context.raise({ type: 'state', provider: this.engine.provider, ...report });
    if (report.state !== 'closed') return;

    this.#watchdog.stop();
    const leftovers = this.#takeLeftovers(was === 'ready');
    this.#ledger.clear();
    this.#owner.closed(this, was, report.reason, leftovers);
  }

  #takeLeftovers(willBeHeardAgain: boolean): Leftovers {
    const sentences = this.#tentative.splice(0);
    const left = this.#session?.takeUnacknowledgedAudio?.();
    if (!left) {
      const audio = this.#session?.takeUnsentAudio?.() ?? [];
      return { audio, startMs: 0, droppedSamples: 0, sentences };
    }

    const heardMs = willBeHeardAgain ? 0 : Math.max(0, this.#heardMs - left.startMs);
    const unheard = samplesIn(left.audio) - Math.round(heardMs * SAMPLES_PER_MS);
    return { ...left, audio: newestOf(left.audio, unheard), sentences };
  }

  #releaseTentative(): void {
    for (const sentence of this.#tentative.splice(0)) this.#context.raise(sentence);
  }
}
