import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import type { Shell } from '../stand-ins/shell/launch';

/** Where the core waits for a page, and gives it up for dead after some seconds. */
const WAITS_FOR_A_PAGE = functionsOfCore(
  'whenPageLoaded',
  'whenPageListens',
  '#passBarrier',
  'askFloatingToConfirmQuit',
  '#endBeforeQuit',
  'keepUnsavedRounds',
  'finishInMainWindow',
);

/**
 * The shell knows by these names whose time limits it stretches. After a rename it would stretch none,
 * and stories would fail only now and then, on busy machines. So a name that the core doesn't have
 * fails every story at once.
 */
export function functionsOfCore(...names: string[]): string[] {
  const core = readFileSync(join(import.meta.dirname, '../dist/main/index.js'), 'utf8');
  for (const name of names) {
    const definition = new RegExp(`^\\s*(async )?(function )?${name}\\(.*\\) \\{$`, 'm');
    if (!definition.test(core)) {
      throw new Error(`The core has no function "${name}" any more. What sets its time limit now?`);
    }
  }
  return names;
}

/** On a busy machine a page that is only slow would lose its interview, or its part in the end. */
export function bePatientWithFloatingPage(shell: Shell): Promise<void> {
  return shell.ask('stretchTimeLimits', WAITS_FOR_A_PAGE);
}

/** For a story in which no request is answered: only what pages can do without one may take long. */
export function loseNoTimeOnRequests(shell: Shell): Promise<void> {
  return shell.ask('stretchTimeLimits', functionsOfCore('keepUnsavedRounds'));
}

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
