const STRETCH = 10;
/** A shorter timer is no limit, and not worth a look at the stack. */
const SHORTEST_LIMIT_MS = 1000;

const realSetTimeout = globalThis.setTimeout;

export const timerControls = {
  /**
   * From now on, the time limits that these functions of the core set last ten times as long. All
   * other timers keep their pace, so that clocks tick and periods pass as ever.
   */
  stretchTimeLimits(functionNames: readonly string[]): void {
    const stretched = (run: (...args: unknown[]) => void, delayMs = 0, ...args: unknown[]) => {
      const callers = delayMs >= SHORTEST_LIMIT_MS ? (new Error().stack ?? '') : '';
      const isLimit = functionNames.some((name) => callers.includes(`${name} (`));
      return realSetTimeout(run, isLimit ? STRETCH * delayMs : delayMs, ...args);
    };
    Object.assign(globalThis, { setTimeout: Object.assign(stretched, realSetTimeout) });
  },
};
