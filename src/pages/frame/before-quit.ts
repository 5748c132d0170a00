import { sleep, within } from '#shared/time/clock';
import { core } from './bridge';
import { leaveFocusedField } from './dom-events';
import { pageClock } from './time/page-clock';

/** What quitting must not lose in the main window: the core gives the page a moment to end it. */

/** A field that is left saves a moment later, and one save may wait for another. */
const NEXT_SAVE_MS = 50;

/** As long as the core waits before it quits. */
const SIGN_OUT_WAIT_MS = 2500;

const saves = new Set<Promise<unknown>>();
const endings = new Set<() => Promise<unknown>>();

/** Has quitting wait for a save, which it gives back. All writes to the server have this already. */
export function finishBeforeQuit<Result>(save: Promise<Result>): Promise<Result> {
  const settled: Promise<unknown> = save.catch(() => {}).finally(() => saves.delete(settled));
  saves.add(settled);
  return save;
}

/** Quitting calls `end` for what has to be ended in good order, until the returned end is called. */
export function endBeforeQuit(end: () => Promise<unknown>): () => void {
  endings.add(end);
  return () => endings.delete(end);
}

/** For the main window's page, as soon as it loads. */
export function followQuit(): () => void {
  // The forms of an earlier page are gone.
  core().send('quit:unsaved-form', false);
  return core().on('quit:finish', async () => {
    await finishWork();
    core().send('quit:finished');
  });
}

/** For a sign-out as well: after it, nothing could be saved any more. */
export async function finishBeforeSignOut(): Promise<void> {
  let isWanted = true;
  await within(
    pageClock,
    SIGN_OUT_WAIT_MS,
    finishWork(() => isWanted),
  );
  isWanted = false;
}

/** What has begun after the wait is over belongs to the next login. */
async function finishWork(isWanted = () => true): Promise<void> {
  leaveFocusedField();
  const begun = new Set<() => Promise<unknown>>();
  const toBegin = () => [...endings].filter((end) => !begun.has(end));
  do {
    // A text that was refused just now is among them anew, for one more try.
    for (const end of toBegin()) {
      begun.add(end);
      void finishBeforeQuit(end());
    }
    await Promise.all(saves);
    await sleep(pageClock, NEXT_SAVE_MS);
  } while (isWanted() && (saves.size > 0 || toBegin().length > 0));
}
