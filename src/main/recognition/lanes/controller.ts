import { randomUUID } from 'node:crypto';
import type { AudioFrameOrigin } from '#shared/audio/audio-origin';
import { STT_CHANNELS, type SttChannel } from '#shared/audio/channel';
import type { SttUsageItem } from '#shared/recognition/usage';
import type { LaneContext, Phase, SttAbortKind, SttControllerOptions } from './context';
import { Lane, type TeardownReason } from './lane';

/**
 * The speech recognition of one interview or practice session: a lane for each channel. It is used
 * once, and no failure of it or of its listeners reaches whoever feeds it.
 */
export class SttController {
  readonly #options: SttControllerOptions;
  readonly #id = randomUUID().slice(0, 8);
  readonly #lanes = new Map<SttChannel, Lane>();
  #phase: Phase = 'idle';
  #slotCount = 0;
  #stopped: Promise<SttUsageItem[]> | undefined;

  constructor(options: SttControllerOptions) {
    this.#options = options;
    for (const channel of STT_CHANNELS) {
      if (options.channels?.includes(channel) === false) continue;
      this.#lanes.set(channel, new Lane(this.#contextOf(channel)));
    }
  }

  /** Completes when each lane's first attempt has settled, for better or worse. */
  async start(): Promise<void> {
    if (this.#phase !== 'idle') return;
    this.#phase = 'running';
    await this.#onAllLanes((lane) => lane.start());
  }

  /** One frame of gated 16 kHz audio; the caller may use its buffer again. */
  send(channel: SttChannel, pcm: Int16Array, origin?: AudioFrameOrigin): void {
    this.#onLane(channel, (lane) => lane.send(pcm, origin));
  }

  keepAlive(channel: SttChannel): void {
    this.#onLane(channel, (lane) => lane.keepAlive());
  }

  /** The largest absolute sample of a frame as it was captured, before any gate. */
  noteRawAudio(channel: SttChannel, peak: number): void {
    this.#onLane(channel, (lane) => lane.noteRawAudio(peak));
  }

  noteDeviceUnavailable(channel: SttChannel, isUnavailable: boolean): void {
    this.#onLane(channel, (lane) => lane.noteDeviceUnavailable(isUnavailable));
  }

  setSpeechActive(channel: SttChannel, isActive: boolean): void {
    this.#onLane(channel, (lane) => {
      lane.isSpeaking = isActive;
      if (!isActive) this.#renewWhenQuiet();
    });
  }

  /** Whether words may still come of what has been said up to now. */
  get owesWords(): boolean {
    return [...this.#lanes.values()].some((lane) => lane.owesWords);
  }

  /** Gives those words up, so that none of them comes among what is said next. */
  giveUpWords(): void {
    for (const lane of this.#lanes.values()) this.#guard(() => lane.giveUpWords());
  }

  /** Completes when the last results have come. */
  async pause(): Promise<void> {
    if (this.#phase !== 'running') return;
    this.#phase = 'paused';
    this.#tearDown('paused');
    await this.#onAllLanes((lane) => lane.drained());
  }

  /** Completes as `start` does. */
  async resume(): Promise<void> {
    if (this.#phase !== 'paused') return;
    this.#phase = 'running';
    await this.#onAllLanes((lane) => lane.resume());
  }

  /** Completes with the usage, after the last results. */
  stop(): Promise<SttUsageItem[]> {
    this.#stopped ??= this.#stop();
    return this.#stopped;
  }

  /** Ends recognition without waiting for anything. */
  abortAll(reason: SttAbortKind): void {
    if (this.#phase === 'stopped' || this.#phase === 'aborted') return;
    this.#phase = 'aborted';
    this.#tearDown(reason);
  }

  /** Each lane's next connection asks the server anew. Dormant: nothing calls it. */
  dropCredentials(): void {
    for (const lane of this.#lanes.values()) lane.dropCredentials();
  }

  usageSummary(): SttUsageItem[] {
    return [...this.#lanes.values()].flatMap((lane) => lane.usage());
  }

  async #stop(): Promise<SttUsageItem[]> {
    this.#phase = 'stopped';
    for (const lane of this.#lanes.values()) lane.logStandbyTotal();
    this.#tearDown('stopped');
    await this.#onAllLanes((lane) => lane.drained());
    return this.usageSummary();
  }

  #tearDown(reason: TeardownReason): void {
    for (const lane of this.#lanes.values()) this.#guard(() => lane.tearDown(reason));
  }

  /** A switch of sessions in the middle of a sentence would cut it in two. */
  #renewWhenQuiet(): void {
    const lanes = [...this.#lanes.values()];
    if (this.#phase !== 'running' || lanes.some((lane) => lane.isSpeaking)) return;
    for (const lane of lanes) lane.renewIfDue();
  }

  #onLane(channel: SttChannel, work: (lane: Lane) => void): void {
    const lane = this.#lanes.get(channel);
    if (lane) this.#guard(() => work(lane));
  }

  #onAllLanes(work: (lane: Lane) => Promise<void>): Promise<unknown> {
    return Promise.all([...this.#lanes.values()].map(work));
  }

  #guard(work: () => void): void {
    try {
      work();
    } catch (error) {
      // Only the name: a message may quote what was said, or a credential.
      this.#log(`[stt:controller] handler error: ${error instanceof Error ? error.name : 'Error'}`);
    }
  }

  #log(line: string): void {
    (this.#options.log ?? console.warn)(line);
  }

  #contextOf(channel: SttChannel): LaneContext {
    const options = this.#options;
    const guard = (work: () => void) => this.#guard(work);
    return {
      channel,
      options,
      clock: {
        now: () => options.clock.now(),
        setTimeout: (run, delayMs) => options.clock.setTimeout(() => guard(run), delayMs),
        clearTimeout: (timer) => options.clock.clearTimeout(timer),
      },
      phase: () => this.#phase,
      guard,
      log: (text) => this.#log(`[stt:controller:${channel}] ${text}`),
      raise: (event) => guard(() => options.onEvent(channel, event)),
      nameSlot: () => ({ id: ++this.#slotCount, keyPrefix: `${this.#id}.${this.#slotCount}/` }),
      renewWhenQuiet: () => this.#renewWhenQuiet(),
      abort: (kind, errorCode) => {
        this.abortAll(kind);
        guard(() => options.onAbort?.(kind, errorCode));
      },
    };
  }
}
