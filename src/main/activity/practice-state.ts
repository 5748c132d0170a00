import { Signal } from '#shared/base/signal';
import { ifInTime } from '#shared/time/clock';
import { systemClock } from '../time/system-clock';

const PRACTICE_QUIT_WAIT_MS = 2500;

type AbandonReason =
  'window-closed' | 'render-process-gone' | 'reload' | 'logout' | 'quit' | 'log-off';

/**
 * Begins to end the running practice, and gives a promise of that end; nothing when none runs. The
 * server, which takes no answer after the end, hears of it only after `lastAnswer`.
 */
type AbandonHandler = (
  reason: AbandonReason,
  lastAnswer?: Promise<unknown>,
) => Promise<unknown> | undefined;

/** Whether a practice session runs. Until it ends, no live interview can start. */
let active = false;
const changed = new Signal<boolean>('[practice-state] listener threw:');

let abandonHandler: AbandonHandler | undefined;
const abandoning = new Set<Promise<unknown>>();

export function isPracticeActive(): boolean {
  return active;
}

export function setPracticeActive(next: boolean): void {
  if (next === active) return;
  active = next;
  changed.raise(next);
}

export function onPracticeStateChange(listener: (active: boolean) => void): () => void {
  return changed.on(listener);
}

export function setPracticeAbandonHandler(handler: AbandonHandler): void {
  abandonHandler = handler;
}

/** Ends the running practice, if there is one, because its page can't go on with it. */
export function abandonPractice(reason: AbandonReason, lastAnswer?: Promise<unknown>): void {
  const ending = abandonHandler?.(reason, lastAnswer)?.catch(() => {});
  if (!ending) return;
  abandoning.add(ending);
  void ending.then(() => abandoning.delete(ending));
}

/**
 * Ends the running practice, and says whether the server learned of it in time. If it didn't, it is
 * told after the next login.
 */
export async function endPracticeBeforeQuit(
  lastAnswer?: Promise<unknown>,
  clock = systemClock,
): Promise<boolean> {
  abandonPractice('quit', lastAnswer);
  return (await ifInTime(clock, PRACTICE_QUIT_WAIT_MS, Promise.all(abandoning))) !== undefined;
}
