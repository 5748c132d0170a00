import type { Page } from 'playwright-core';

/**
 * A page gives a probe some seconds and then goes another way: past the first steps, or into the
 * dialog of the self-check. A busy machine may spend those seconds on others, so a story that takes
 * the ordinary way has them last ten times as long, also after a reload. Gives the way back.
 */
export async function stretchTimeLimits(page: Page): Promise<() => Promise<void>> {
  const afterReloads = await page.addInitScript(stretch);
  const restore = await page.evaluateHandle(stretch);
  return async () => {
    await afterReloads.dispose();
    await restore.evaluate((run) => run());
  };
}

/** Runs in the page. */
function stretch(): () => void {
  const { setTimeout } = window;
  const stretched = (run: TimerHandler, delayMs = 0, ...args: unknown[]) =>
    setTimeout(run, delayMs >= 1000 && delayMs <= 10_000 ? 10 * delayMs : delayMs, ...args);
  Object.assign(window, { setTimeout: stretched });
  return () => Object.assign(window, { setTimeout });
}
