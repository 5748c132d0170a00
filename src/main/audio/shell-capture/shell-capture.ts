import type { AudioDevice, DeviceKind } from '#shared/audio/capture';
import { rmsOf } from '#shared/audio/samples';
import { CHUNK_MS, CHUNK_SAMPLES } from '#shared/audio/sound-page';
import { SAMPLE_RATE } from '#shared/audio/units';
import { type Clock, every } from '#shared/time/clock';
import type { AudioCapture, DataHandler, LevelHandler } from '../capture/native-module';
import type { SoundLine } from './sound-line';

/** The first order waits for the page to load, and a radio headset takes seconds to wake. */
const ANSWER_LIMIT_MS = 15_000;

/** A device that has just come or gone needs a moment before it can be opened. */
const REOPEN_DELAY_MS = 500;

/** Ten times a second, as a meter is read. */
const CHUNKS_PER_LEVEL = 5;

/** A second. They are counted and not timed, since a core that was held up has missed nothing. */
const METER_READINGS_UNTIL_IDLE = 10;

/** One side of the computer's sound. Once it was open, it comes back by itself until it is closed. */
class Side {
  onData: DataHandler | undefined;
  onLevel: LevelHandler | undefined;
  /** Ends what is under way: a stream, its opening, or the wait for the next attempt. */
  #end = (): void => {};
  #powers: number[] = [];
  #readingsWithoutChunk = 0;

  constructor(
    private readonly side: DeviceKind,
    private readonly line: SoundLine,
    private readonly clock: Clock,
  ) {}

  open(uid: string, wasOpen = false): Promise<boolean> {
    this.close();
    const { side, line, clock } = this;
    return new Promise((resolve) => {
      let isHeard = false;
      let endSilence = (): void => {};
      const fail = (reason: string): void => {
        if (!wasOpen || isHeard) console.warn(`[AudioPipeline] ${side} can’t be heard: ${reason}`);
        this.close();
        if (!wasOpen && !isHeard) return;
        // The system's sound is heard only where it plays by default, and that may have moved.
        const next = side === 'output' ? '' : uid;
        const pause = clock.setTimeout(() => void this.open(next, true), REOPEN_DELAY_MS);
        this.#end = () => clock.clearTimeout(pause);
      };
      const limit = clock.setTimeout(() => fail('no answer'), ANSWER_LIMIT_MS);
      const endOrder = line.order({ kind: 'open', side, uid }, (news) => {
        if (news.kind === 'chunk') {
          this.#readingsWithoutChunk = 0;
          this.#deliver(news.pcm, news.ts);
        } else if (news.kind === 'failed') fail(news.reason);
        else {
          isHeard = true;
          clock.clearTimeout(limit);
          if (side === 'output') endSilence = this.#fillInSilence();
          resolve(true);
        }
      });
      this.#end = () => {
        clock.clearTimeout(limit);
        endSilence();
        endOrder();
        resolve(false);
      };
    });
  }

  close(): void {
    this.#end();
    this.#end = () => {};
    this.#powers = [];
  }

  /** A system on which nothing plays may deliver nothing. Only silence ends the last sentence. */
  #fillInSilence(): () => void {
    this.#readingsWithoutChunk = 0;
    return every(this.clock, CHUNKS_PER_LEVEL * CHUNK_MS, () => {
      if (++this.#readingsWithoutChunk <= METER_READINGS_UNTIL_IDLE) return;
      for (let later = CHUNKS_PER_LEVEL - 1; later >= 0; later--) {
        this.#deliver(new Int16Array(CHUNK_SAMPLES), (this.clock.now() - later * CHUNK_MS) / 1000);
      }
    });
  }

  #deliver(pcm: Int16Array, ts: number): void {
    this.onData?.(new Uint8Array(pcm.buffer, pcm.byteOffset, pcm.byteLength), ts);
    if (this.#powers.push(rmsOf(pcm) ** 2) < CHUNKS_PER_LEVEL) return;
    const power = this.#powers.splice(0).reduce((sum, one) => sum + one) / CHUNKS_PER_LEVEL;
    this.onLevel?.(Math.sqrt(power), ts);
  }
}

/** The native module's contract, kept with what the desktop shell itself offers. */
export class ShellCapture implements AudioCapture {
  readonly #line: SoundLine;
  readonly #clock: Clock;
  readonly #input: Side;
  readonly #output: Side;
  #onInputLevel: LevelHandler | undefined;
  #onMicStatus: ((status: { volume: number }) => void) | undefined;

  constructor(line: SoundLine, clock: Clock) {
    this.#line = line;
    this.#clock = clock;
    this.#input = new Side('input', line, clock);
    this.#output = new Side('output', line, clock);
    this.#input.onLevel = (volume, ts) => {
      this.#onInputLevel?.(volume, ts);
      this.#onMicStatus?.({ volume });
    };
  }

  async initialize(): Promise<boolean> {
    return (await this.#list('input')) !== undefined;
  }

  getInputDevices = () => this.#list('input');
  getOutputDevices = () => this.#list('output');
  getInputNativeRate = () => SAMPLE_RATE;
  getOutputNativeRate = () => SAMPLE_RATE;

  startInputCapture = (uid: string) => this.#input.open(uid);
  startOutputCapture = (uid: string) => this.#output.open(uid);
  stopMicMonitor = () => this.#input.close();
  stopSystemCapture = () => this.#output.close();

  onMicAudioData(handler: DataHandler): void {
    this.#input.onData = handler;
  }

  onAudioData(handler: DataHandler): void {
    this.#output.onData = handler;
  }

  onInputLevel(handler: LevelHandler): void {
    this.#onInputLevel = handler;
  }

  onOutputLevel(handler: LevelHandler): void {
    this.#output.onLevel = handler;
  }

  onMicStatus(handler: (status: { volume: number }) => void): void {
    this.#onMicStatus = handler;
  }

  dispose(): void {
    this.#input.close();
    this.#output.close();
  }

  /** Nothing when the page doesn't tell, which is not the same as no device. */
  #list(kind: DeviceKind): Promise<AudioDevice[] | undefined> {
    return new Promise((resolve) => {
      const settle = (devices?: AudioDevice[]): void => {
        this.#clock.clearTimeout(limit);
        endOrder();
        resolve(devices);
      };
      const limit = this.#clock.setTimeout(settle, ANSWER_LIMIT_MS);
      const endOrder = this.#line.order({ kind: 'list' }, (news) =>
        settle(news.kind === 'listed' ? news.devices[kind] : undefined),
      );
    });
  }
}
