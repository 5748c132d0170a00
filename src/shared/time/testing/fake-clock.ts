import type { Clock, TimerHandle } from '#shared/time/clock';

interface Alarm {
  readonly atMs: number;
  readonly order: number;
  readonly run: () => void;
}

/** The clock of every test: time stands still until `advance` moves it. */
export class FakeClock implements Clock {
  #nowMs: number;
  #order = 0;
  readonly #alarms = new Set<Alarm>();

  constructor(startMs = Date.UTC(2026, 0, 5, 9, 30)) {
    this.#nowMs = startMs;
  }

  now(): number {
    return this.#nowMs;
  }

  /** How many timers wait: zero once an owner has given everything back. */
  get waiting(): number {
    return this.#alarms.size;
  }

  setTimeout(run: () => void, delayMs: number): TimerHandle {
    const alarm: Alarm = { atMs: this.#nowMs + Math.max(0, delayMs), order: this.#order++, run };
    this.#alarms.add(alarm);
    return alarm;
  }

  clearTimeout(timer: TimerHandle): void {
    this.#alarms.delete(timer as Alarm);
  }

  /**
   * Moves time on, running each timer at its own moment and letting promises settle in between,
   * so that a chain of waits plays out as it would in life.
   */
  async advance(byMs: number): Promise<void> {
    const untilMs = this.#nowMs + byMs;
    await settle();
    for (let alarm = this.#next(untilMs); alarm; alarm = this.#next(untilMs)) {
      this.#nowMs = Math.max(this.#nowMs, alarm.atMs);
      this.#alarms.delete(alarm);
      alarm.run();
      await settle();
    }
    this.#nowMs = untilMs;
  }

  #next(untilMs: number): Alarm | undefined {
    let first: Alarm | undefined;
    for (const alarm of this.#alarms) {
      if (alarm.atMs > untilMs) continue;
      const sooner =
        !first ||
        alarm.atMs < first.atMs ||
        (alarm.atMs === first.atMs && alarm.order < first.order);
      if (sooner) first = alarm;
    }
    return first;
  }
}

/** Lets everything run that only waits for promises: a few dozen turns cover any chain we write. */
async function settle(): Promise<void> {
  for (let turn = 0; turn < 50; turn++) await Promise.resolve();
}
