import { tryCore } from '../../frame/bridge';
import type { Run } from './run';

/** The core tells the server only every 15 s, so it needn't hear of every key. */
const TELL_CORE_EVERY_MS = 5000;

/** The candidate is still there. */
export function markActivity(run: Run): void {
  const nowMs = run.clock.now();
  run.lastAction.atMs = nowMs;
  if (run.get().idleReminder) run.set({ idleReminder: false });
  if (nowMs - run.lastAction.toldAtMs < TELL_CORE_EVERY_MS) return;
  run.lastAction.toldAtMs = nowMs;
  void tryCore('practice:user-action');
}
