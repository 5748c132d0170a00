/*
 * Routes the audio of one channel into its active slot, or into the backlog while there is no slot
 * or older audio still waits. To connect, it reuses or requests credentials and lets an attempt
 * open a slot; once ready, that slot becomes the active one, the previous one retires with its
 * last results, and the backlog is flushed. When the active slot closes by itself, its leftovers
 * go to the backlog, and the lane chooses between reconnecting, changing the provider and standing
 * by. One attempt runs at a time, and after a wait or a call to a listener the code checks again
 * that the lane still wants to go on.
 */
import type { AudioFrameOrigin } from '#shared/audio/audio-origin';
import { SAMPLE_RATE } from '#shared/audio/units';
import { sttCloseKind } from '#shared/recognition/close-kind';
import type { CredentialsReason } from '#shared/recognition/credentials';
import type { LaneStatus } from '#shared/recognition/status';
import type { SttUsageItem } from '#shared/recognition/usage';
import { keptFrame, samplesIn } from '../audio-queue';
import { SttCredentialsError } from '../credentials-client';
import { AsrOpenError } from '../providers/session';
import { Attempt } from './attempt';
import { Backlog } from './backlog';
import type { LaneContext } from './context';
import { type CachedCredentials, LaneCredentials } from './lane-credentials';
import { LaneUsage } from './lane-usage';
import { Reconnect } from './reconnect';
import { Renewal } from './renewal';
import { type Leftovers, Slot, type SlotOwner } from './slot';
import { SpeechLevel } from './speech-level';
import { Standby } from './standby';
import { TailKeepAlive } from './tail';

export type TeardownReason = 'paused' | 'stopped' | 'disabled' | 'auth-expired' | 'ended';

/** The first words of what has just been said, or sent again, take no longer. */
const FIRST_WORDS_MS = 1000;
/** The same for the next of several sentences that were sent at once. */
const NEXT_SENTENCE_MS = 500;

/** Keeps one channel supplied with a ready slot, and loses none of its audio in between. */
export class Lane {
  readonly #context: LaneContext;
  readonly #credentials: LaneCredentials;
  readonly #usage = new LaneUsage();
  readonly #backlog: Backlog;
  readonly #reconnect: Reconnect;
  /** For sessions that the provider fails: each was ready, which starts the other one anew. */
  readonly #reconnectFailed: Reconnect;
  readonly #renewal: Renewal;
  readonly #standby: Standby;
  readonly #tail: TailKeepAlive;
  readonly #speech = new SpeechLevel();
  /** The slots that are still returning their last results. */
  readonly #retiring = new Map<Slot, Promise<void>>();
  /** The slot that gets the audio. */
  #active: Slot | undefined;
  /** Under way; beside an active slot it is a renewal. */
  #attempt: Attempt | undefined;
  /**
   * Set when credentials are refused for good, and cleared only by resume. Until then the lane
   * counts as not running: it ignores audio and starts no connection.
   */
  #isDisabled = false;
  #isSpeaking = false;
  /** Words may still come until then, though none has been seen yet. */
  #wordsDueUntilMs = 0;
  #status: LaneStatus | undefined;
  /** How it went until the first slot was ready; nothing from then on. */
  #firstConnect: { attempts: number; credentialsMs: number | null } | undefined = {
    attempts: 0,
    credentialsMs: null,
  };

  constructor(context: LaneContext) {
    this.#context = context;
    this.#credentials = new LaneCredentials(context);
    // The limit is read through a function, so it follows the policy of whichever credentials are
    // in force when the backlog asks.
    this.#backlog = new Backlog(context, {
      maxQueueSeconds: () => this.#credentials.policy.maxQueueSeconds,
      reportGap: (samples) => this.#reportGap(samples),
    });
    this.#reconnect = new Reconnect(context.clock);
    this.#reconnectFailed = new Reconnect(context.clock);
    this.#renewal = new Renewal(context);
    this.#standby = new Standby(context);
    this.#tail = new TailKeepAlive(context, () =>
      this.#isRunning && this.#active?.engine.provider === 'stream-a' ? this.#active : undefined,
    );
  }

  get isSpeaking(): boolean {
    return this.#isSpeaking;
  }

  /**
   * Only the change from speaking to silent starts the 1000 ms in which first words may come;
   * setting false again does not prolong them.
   */
  set isSpeaking(isSpeaking: boolean) {
    if (this.#isSpeaking && !isSpeaking) this.#expectWords(FIRST_WORDS_MS);
    this.#isSpeaking = isSpeaking;
  }

  /** What has been said up to now may still give words. */
  get owesWords(): boolean {
    // This is asked before whether the lane runs, because slots that retire after a pause or stop
    // can still give results.
    if (this.#retiring.size > 0) return true;
    const isOpen = this.isSpeaking || this.#backlog.isOwed || this.#active?.owesWords;
    return this.#isRunning && (isOpen || this.#context.clock.now() < this.#wordsDueUntilMs);
  }

  start(): Promise<void> {
    this.#standby.start();
    return this.#connect('start');
  }

  /** A lane that was disabled gets a new chance. */
  resume(): Promise<void> {
    this.#isDisabled = false;
    this.#standby.leave();
    return this.#connect('resume');
  }

  send(pcm: Int16Array, origin: AudioFrameOrigin | undefined): void {
    if (!this.#isRunning || pcm.length === 0) return;
    this.#tail.noteSend();
    this.#speech.note(pcm);
    const frame = { pcm, origin, cameAtMs: this.#context.clock.now() };
    // While anything waits in the backlog, new frames must queue behind it, or they would overtake
    // older audio.
    const slot = this.#backlog.isEmpty ? this.#active : undefined;
    if (slot?.send(frame)) return;
    // A refused frame is queued before the slot is abandoned, so it is already waiting if the lane
    // turns to the next connection at once.
    this.#backlog.add(keptFrame(frame));
    slot?.abandon();
  }

  keepAlive(): void {
    if (this.#isRunning) this.#active?.keepAlive();
  }

  noteRawAudio(peak: number): void {
    if (this.#standby.noteRawAudio(peak) && !this.#active) void this.#connect('reconnect');
  }

  noteDeviceUnavailable(isUnavailable: boolean): void {
    this.#standby.isDeviceUnavailable = isUnavailable;
  }

  renewIfDue(): void {
    // While an attempt is under way the flag stays set, so a later call can still start the
    // renewal.
    if (!this.#renewal.isDue || !this.#active || this.#attempt) return;
    this.#renewal.isDue = false;
    void this.#connect('renew');
  }

  dropCredentials(): void {
    this.#credentials.drop();
  }

  logStandbyTotal(): void {
    this.#standby.logTotal();
  }

  usage(): SttUsageItem[] {
    return this.#usage.summary(this.#context.channel);
  }

  /** Completes when no slot has anything more to say. */
  async drained(): Promise<void> {
    await Promise.all(this.#retiring.values());
  }

  /** Raises what has been understood of the words that are due, and sees to it that no more comes. */
  giveUpWords(): void {
    if (!this.owesWords) return;
    const active = this.#active;
    // The active slot is taken away before it is dismissed, so from here on the lane no longer
    // treats it as its own.
    this.#active = undefined;
    this.#wordsDueUntilMs = 0;
    for (const slot of [...this.#retiring.keys(), active]) slot?.dismiss('given-up');
    this.#backlog.releaseHeld();
    this.#reportGap(this.#backlog.discard());
    // A new connection is needed only if an active slot was given up. Otherwise, whatever is
    // already bringing the next one goes on. If a renewal is under way, connect returns at once
    // and the renewal takes the place of the slot.
    if (active) void this.#connect('reconnect');
  }

  /** Ends all connections. Unless the interview is gone, the last words may still come. */
  tearDown(reason: TeardownReason): void {
    const waitsForResults = reason !== 'auth-expired' && reason !== 'ended';
    const [active, attempt] = [this.#active, this.#attempt];
    // Clearing the attempt first also stops a connect that still waits for its credentials: when
    // they come, it finds itself unwanted.
    this.#active = this.#attempt = undefined;
    this.#reconnect.reset();
    this.#reconnectFailed.reset();
    this.#renewal.reset();
    this.#tail.stop(reason === 'paused' ? 'paused' : 'closed');

    // The last results of a slot that hears a replay may yet cover the held sentences.
    if (!waitsForResults || !this.#backlog.replayTarget) this.#backlog.releaseHeld();
    if (active && waitsForResults) this.#retire(active);
    else active?.dismiss(reason);
    attempt?.callOff(reason);

    const lostSamples = this.#backlog.discard();
    // A lane that is being disabled drops its queue without telling of a gap.
    if (reason !== 'disabled') this.#reportGap(lostSamples);
  }

  get #isRunning(): boolean {
    return this.#context.phase() === 'running' && !this.#isDisabled;
  }

  #expectWords(withinMs: number): void {
    this.#wordsDueUntilMs = this.#context.clock.now() + withinMs;
  }

  /** Completes when the attempt's first slot has opened, or the attempt has failed. */
  async #connect(reason: CredentialsReason): Promise<void> {
    if (!this.#isRunning || this.#attempt) return;
    const { clock, guard } = this.#context;
    const attempt = new Attempt(this.#context);
    // The object itself is compared, not just whether there is an attempt: after a pause and a
    // resume during the request, another attempt may be in its place, and the old one must end
    // quietly.
    const isWanted = () => this.#attempt === attempt && this.#isRunning;
    this.#attempt = attempt;
    if (this.#firstConnect) this.#firstConnect.attempts++;

    const askedAt = clock.now();
    const cached = this.#credentials.reusableFor(reason);
    let entry: CachedCredentials;
    try {
      entry = cached ?? (await this.#credentials.request(reason));
    } catch (error) {
      if (isWanted()) guard(() => this.#onCredentialsFailed(error, reason));
      return;
    }
    if (!isWanted()) return;
    // Null stands for cached credentials, which took no request. Each further attempt before the
    // first ready slot overwrites the value, so the last one counts.
    if (this.#firstConnect)
      this.#firstConnect.credentialsMs = cached ? null : clock.now() - askedAt;
    if (!cached) guard(() => this.#adopt(entry, reason));
    // Adopting may report a failover, and the listener may react by stopping the lane, hence the
    // second check.
    if (!isWanted()) return;

    // Whether there is an active slot is judged only now, after the credentials have come. A
    // renewal whose slot was lost in the meantime is thus opened like any connection without one.
    await attempt.open(
      {
        newSlot: () => new Slot(this.#context, this.#slotOwner, entry),
        ready: (slot) => this.#onSlotReady(slot),
        failed: (slot, error) => this.#onOpenFailed(slot, error),
      },
      !this.#active && entry.credentials.provider === 'stream-a',
    );
  }

  #adopt(entry: CachedCredentials, reason: CredentialsReason): void {
    // Read before the new credentials are adopted, since the failover is booked on the engine that
    // is left behind.
    const before = this.#credentials.engine;
    this.#credentials.adopt(entry);
    if (reason !== 'failover' || entry.credentials.provider !== 'stream-b') return;
    this.#credentials.hasFailedOver = true;
    this.#usage.add(before, 'failovers');
    this.#context.options.metrics?.count('failover');
    this.#report('failover');
  }

  #onSlotReady(slot: Slot): void {
    const { channel, clock, guard, options } = this.#context;
    const [previous, firstConnect] = [this.#active, this.#firstConnect];
    // From here on another connect is possible, which an abandoned flush further down may need.
    this.#attempt = this.#firstConnect = undefined;
    this.#active = slot;
    slot.activate();
    this.#usage.add(slot.engine, 'tasks');
    // Only this count starts anew. The one for failed sessions is kept, because each of them was
    // ready first: a reset here would keep it from ever reaching its threshold.
    this.#reconnect.reset();
    this.#renewal.beginPeriod(this.#credentials.policy.rolloverMinutes);
    if (previous) this.#retire(previous);
    if (firstConnect) {
      const timing = { ...firstConnect, handshakeMs: clock.now() - slot.openedAt };
      guard(() => options.onFirstReady?.(channel, timing));
    }
    // The listener for the first ready slot may have torn the lane down, and then nothing must be
    // flushed.
    if (this.#active !== slot) return;
    if (this.#backlog.isOwed) this.#expectWords(FIRST_WORDS_MS);
    // If the slot refuses a frame during the flush, it is abandoned. Once it is no longer the
    // active one, ready is not reported for it.
    if (!this.#backlog.flushInto(slot)) slot.abandon();
    if (this.#active === slot) this.#report(this.#credentials.hasFailedOver ? 'failover' : 'ready');
  }

  #retire(slot: Slot): void {
    // Held sentences wait for the slot that hears their audio again. If that slot has finished
    // without covering them, nothing else will, so they are raised with the words they have.
    const finished: Promise<void> = slot.retire().then(() => {
      this.#retiring.delete(slot);
      if (this.#backlog.replayTarget === slot) this.#backlog.releaseHeld();
    });
    // The callback above runs in a later microtask even if the slot has finished at once, so the
    // entry is stored before it is deleted.
    this.#retiring.set(slot, finished);
  }

  #onOpenFailed(slot: Slot, error: unknown): void {
    // Must come first: a failure may lead straight to a failover, and connect returns at once
    // while an attempt is set.
    this.#attempt = undefined;
    const code = error instanceof AsrOpenError ? error.code : 'UNKNOWN';
    if (code === 'AUTH') this.#credentials.drop();
    this.#context.log(`open failed provider=${slot.engine.provider} code=${code}`);
    this.#onConnectFailed();
  }

  #onCredentialsFailed(error: unknown, reason: CredentialsReason): void {
    this.#attempt = undefined;
    // An error of another kind, such as a plain network error, counts as retryable with status 0.
    const { kind, status, errorCode } =
      error instanceof SttCredentialsError ? error : new SttCredentialsError('retryable', 0);
    this.#context.log(
      `credentials ${kind} status=${status}${errorCode ? ` code=${errorCode}` : ''}`,
    );
    // The order of the cases matters. An expired or ended interview aborts everything; a refusal
    // beside an active slot merely postpones the renewal; only a lane without a slot can be
    // disabled.
    if (kind === 'auth-expired' || kind === 'ended') this.#context.abort(kind, errorCode);
    else if (kind === 'retryable' || this.#active) this.#onConnectFailed();
    else if (reason === 'failover') {
      // There is no other provider. This one may work again, so that is no reason to give up.
      this.#report('disabled');
      // The reconnecting that this reports right after disabled is held back as no news, while the
      // timer runs all the same.
      this.#reconnectLater(this.#reconnectFailed);
    } else {
      this.#isDisabled = true;
      this.tearDown('disabled');
      this.#report('disabled');
    }
  }

  /**
   * With an active slot only the renewal is tried again. Without one, the third failure within 60
   * s leads straight to a failover, without a wait: after a cut, tries after 500, 1000 and 2000 ms
   * fail, and the third one asks for the other provider. Once failed over, the lane just goes on
   * waiting and trying.
   */
  #onConnectFailed(reconnect = this.#reconnect): void {
    if (this.#active) this.#renewal.retry();
    else if (this.#standsBy()) return;
    else if (reconnect.noteFailure() && !this.#credentials.hasFailedOver) {
      this.#report('reconnecting');
      void this.#connect('failover');
    } else this.#reconnectLater(reconnect);
  }

  /**
   * Clears both timers and counts on entering, so no try is left running and the lane begins
   * afresh when raw audio wakes it.
   */
  #standsBy(): boolean {
    if (!this.#standby.enterIfStarved()) return false;
    this.#reconnect.reset();
    this.#reconnectFailed.reset();
    this.#report('standby');
    return true;
  }

  #reconnectLater(reconnect = this.#reconnect): void {
    reconnect.schedule(() => void this.#connect('reconnect'));
    this.#report('reconnecting');
  }

  readonly #slotOwner: SlotOwner = {
    refreshUrl: (slot) => this.#refreshUrl(slot),
    // Booked on the engine of the slot, as the credentials may already name another one while an
    // old slot still sends its bill.
    billed: (slot, seconds) => this.#usage.add(slot.engine, 'billedSeconds', seconds),
    // Only the spoken part of lost audio is a gap, and a slot that was dismissed on purpose
    // reports none.
    lost: (slot, audio) => {
      if (slot.state !== 'dismissed')
        this.#reportGap(this.#speech.spokenSamples(audio), slot.engine);
    },
    heard: (slot, sentence) => {
      this.#tail.stopOn(slot, 'sentence-end');
      // Replaces the earlier deadline, even a later one: after a sentence, only the next 500 ms
      // may still bring words that nobody has seen.
      this.#expectWords(NEXT_SENTENCE_MS);
      this.#backlog.resolveCovered(slot, sentence);
    },
    closed: (slot, was, reason, left) => {
      this.#tail.stopOn(slot, 'closed');
      // A slot that closes while ready is a loss the lane must make good. One that was retiring
      // has been replaced or stopped, so what it left unanswered is only told as a gap.
      if (was === 'ready') this.#onSlotLost(slot, reason, left);
      else if (was === 'retiring') {
        this.#reportGap(this.#speech.spokenSamples(left.audio) + left.droppedSamples, slot.engine);
      }
    },
  };

  /** Counts towards a failover only when the provider failed it before its first sentence. */
  #onSlotLost(slot: Slot, reason: string, left: Leftovers): void {
    // Must be cleared before the choice below, which would otherwise take the failure for one of a
    // renewal and start no new connection.
    this.#active = undefined;
    this.#renewal.reset();
    this.#usage.addLostSession(slot.engine, reason);
    this.#context.options.metrics?.count('reconnect');
    this.#context.log(`session closed provider=${slot.engine.provider} reason=${reason}`);
    // No connection will follow that could hear the audio again, so the sentences are raised as
    // they are and the audio is given up.
    if (!this.#isRunning) {
      for (const sentence of left.sentences) this.#context.raise(sentence);
      this.#reportGap(samplesIn(left.audio) + left.droppedSamples);
      return;
    }
    this.#backlog.inherit(slot, left);
    // Taking over the leftovers can tell of a gap, and the listener may stop the lane in response.
    if (!this.#isRunning) return;
    const isFailed = !slot.hasGivenSentence && sttCloseKind(reason) === 'providerError';
    // A renewal that was under way simply becomes the next connection; a second one beside it is
    // neither needed nor possible.
    if (this.#attempt) this.#report('reconnecting');
    else if (isFailed) this.#onConnectFailed(this.#reconnectFailed);
    else if (!this.#standsBy()) this.#reconnectLater();
  }

  /** A failure goes back to the session that asked; it is none of the lane's. */
  async #refreshUrl(slot: Slot): Promise<string> {
    // Checked before and after the request, since the slot may be replaced or closed while the
    // answer is on its way.
    const checkStillWanted = () => {
      const isCurrent = slot === this.#active || this.#attempt?.isOpening(slot);
      if (!this.#isRunning || !isCurrent) throw new Error('stale session');
    };
    checkStillWanted();
    const entry = await this.#credentials.request('renew');
    checkStillWanted();
    if (entry.credentials.provider !== 'stream-b') throw new Error('provider changed');
    this.#credentials.cache(entry);
    return entry.credentials.wsUrl;
  }

  /**
   * Without an engine of its own, as for audio lost from the queue, the gap is booked on the
   * engine of the current credentials. The event goes out before the status, and zero samples tell
   * nothing.
   */
  #reportGap(samples: number, engine = this.#credentials.engine): void {
    if (samples === 0) return;
    const seconds = samples / SAMPLE_RATE;
    this.#usage.add(engine, 'gapSeconds', seconds);
    this.#context.options.metrics?.addGapSeconds(seconds);
    this.#context.raise({ type: 'gap', seconds });
    this.#report('gap');
  }

  #report(status: LaneStatus): void {
    // A lane that was told to be disabled stays so until it works again.
    const isNoNews = this.#status === 'disabled' && status === 'reconnecting';
    if (status === this.#status || isNoNews) return;
    // Stored before the listener is called, so a report from within it is compared with the new
    // status. Two gaps in a row give two events, but one change of status.
    this.#status = status;
    const { channel, guard, options } = this.#context;
    guard(() => options.onStatus(status, channel));
  }
}
