import { type Clock, within } from '#shared/time/clock';

/**
 * One thing that leaving does, under the name that its line in the log carries. Where others
 * could keep it waiting, it says how long it may hold the rest.
 */
export type QuitStep = readonly [name: string, run: () => unknown, atMostMs?: number];

export function logFailedQuitStep(name: string, error: unknown): void {
  console.error(`[cleanup] ${name}`, error);
}

/** Leaving happens once, however many requests and events ask for it. */
export class Departure {
  readonly #steps: readonly QuitStep[];
  readonly #exit: (code: number) => void;
  readonly #clock: Clock;
  #underWay: Promise<void> | undefined;

  constructor(steps: readonly QuitStep[], exit: (code: number) => void, clock: Clock) {
    this.#steps = steps;
    this.#exit = exit;
    this.#clock = clock;
  }

  get hasBegun(): boolean {
    return this.#underWay !== undefined;
  }

  /** Cleans up and ends the process; whoever comes later waits for the same end. */
  leave(code = 0): Promise<void> {
    this.#underWay ??= this.#cleanUp().then(() => this.#exit(code));
    return this.#underWay;
  }

  async #cleanUp(): Promise<void> {
    for (const [name, run, atMostMs] of this.#steps) {
      try {
        const done = Promise.resolve(run());
        await (atMostMs === undefined ? done : within(this.#clock, atMostMs, done));
      } catch (error) {
        logFailedQuitStep(name, error);
      }
    }
  }
}
