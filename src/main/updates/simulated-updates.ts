import { errorMessageOr } from '#shared/text/error-message';
import { Timer } from '#shared/time/timer';
import { readMacFeed } from '#shared/updates/mac-feed';
import type { UpdateInfo, UpdateReply } from '#shared/updates/update-state';
import { cmpVer } from '#shared/updates/versions';
import { DONE, type UpdateContext, type UpdateWay } from './update-way';

const SIZE = 250 * 1024 * 1024;
const STEPS = 40;
const STEP_MS = 500;
const FINISH_MS = 400;
const FAILS_AT_PERCENT = 40;

/** A slow stretch in the middle shows what the remaining time makes of it. */
const weightOf = (step: number): number => (step >= 16 && step <= 21 ? 0.4 : 1.1);

interface SimulationOptions {
  /** The first download breaks off. */
  readonly failsOnce: boolean;
  downloadsByItself(): boolean;
  fetchFeed(): Promise<string>;
}

/** An unpackaged build on macOS can't be updated: it reads the real feed, and plays the download. */
export class SimulatedUpdates implements UpdateWay {
  readonly #context: UpdateContext;
  readonly #options: SimulationOptions;
  readonly #nextStep: Timer;
  #failsNext: boolean;

  constructor(context: UpdateContext, options: SimulationOptions) {
    this.#context = context;
    this.#options = options;
    this.#nextStep = new Timer(context.clock);
    this.#failsNext = options.failsOnce;
  }

  stop(): void {
    this.#nextStep.clear();
  }

  async check(): Promise<UpdateReply> {
    const { record, runningVersion } = this.#context;
    record.checking();
    const release = await this.#options.fetchFeed().then(readMacFeed, (error: unknown) => {
      console.warn('[updater dev] feed check failed:', errorMessageOr(error, 'unknown'));
      return null;
    });
    if (release && cmpVer(release.version, runningVersion) > 0) {
      record.available({ ...release, size: SIZE });
      if (this.#options.downloadsByItself()) this.#play(release);
    } else {
      record.notAvailable(runningVersion);
    }
    return DONE;
  }

  async download(): Promise<UpdateReply> {
    const { stage, info } = this.#context.record.state;
    if (info && (stage === 'available' || stage === 'failed')) this.#play(info);
    return DONE;
  }

  #play({ version, releaseNotes }: UpdateInfo): void {
    const { record } = this.#context;
    const fails = this.#failsNext;
    this.#failsNext = false;
    const take = (step: number, before: number): void => {
      const bytes =
        step === STEPS ? SIZE : Math.min(SIZE, before + (SIZE / STEPS) * weightOf(step));
      const percent = (bytes / SIZE) * 100;
      if (fails && percent >= FAILS_AT_PERCENT) {
        record.failed('dev simulated download failure', 'download');
        return;
      }
      const transferred = Math.floor(bytes);
      record.progress({ percent, transferred, total: SIZE, bytesPerSecond: SIZE / 20 });
      if (step < STEPS) this.#nextStep.set(STEP_MS, () => take(step + 1, bytes));
      else this.#nextStep.set(FINISH_MS, () => record.downloaded({ version, releaseNotes }));
    };
    this.#nextStep.set(STEP_MS, () => take(1, 0));
  }
}
