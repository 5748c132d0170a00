import { useEffect } from 'react';
import { sleep, within } from '#shared/time/clock';
import { core } from './bridge';
import { leaveFocusedField } from './dom-events';
import { pageClock } from './time/page-clock';

/**
 * What quitting must not lose in the main window. The core asks before it drops an unsaved form, and
 * gives the page a moment to end what is under way.
 */

/** A field that is left saves a moment later, and one save may wait for another. */
const NEXT_SAVE_MS = 50;

/** As long as the core waits before it quits. */
const SIGN_OUT_WAIT_MS = 2500;

const saves = new Set<Promise<unknown>>();
const endings = new Set<() => Promise<unknown>>();
let unsavedForms = 0;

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

/** Quitting asks first, until the returned end is called: for what no page shows at the moment. */
export function askBeforeQuit(): () => void {
  countUnsavedForms(1);
  return () => countUnsavedForms(-1);
}

/** For a form that would be lost: while it holds something, quitting asks first. */
export function useUnsavedForm(holdsUnsaved: boolean): void {
  useEffect(() => (holdsUnsaved ? askBeforeQuit() : undefined), [holdsUnsaved]);
}

/** For the main window's page, as soon as it loads. */
export function followQuit(): () => void {
  countUnsavedForms(0);
  return core().on('quit:finish', async () => {
    await finishWork();
    core().send('quit:finished');
  });
}

/** For a sign-out as well: after it, nothing could be saved any more. */
export async function finishBeforeSignOut(): Promise<void> {
  await within(pageClock, SIGN_OUT_WAIT_MS, finishWork());
}

async function finishWork(): Promise<void> {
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
  } while (saves.size > 0 || toBegin().length > 0);
}

function countUnsavedForms(change: number): void {
  unsavedForms += change;
  core().send('quit:unsaved-form', unsavedForms > 0);
}
