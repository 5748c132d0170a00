import type { PracticeEndResult, PracticeExpiredEvent } from '#shared/practice/core-link';
import { practiceErrorOfCode } from '#shared/practice/errors';
import { isOver } from '#shared/practice/flow';
import { practiceIdleStage } from '#shared/practice/practice-idle';
import type { PracticeTurn } from '#shared/practice/records';
import { markFirstPracticeFinished } from '#shared/practice/stored';
import { every, within } from '#shared/time/clock';
import { api } from '../../frame/api/api';
import { productEvents } from '../../frame/api/product-events/product-events';
import { endBeforeQuit } from '../../frame/before-quit';
import { core, tryCore } from '../../frame/bridge';
import { onSignedOut, useAuthStore } from '../../frame/session/auth-store';
import { hasAnsweredNothing, keepInHand, leaveInHand, saveInHand } from './answer-in-hand';
import { credentialsOf, LAST_WORDS_MS, lastWords } from './capture';
import { isUnderWay, onPhase, type Run } from './run';
import type { PracticeEndReason } from './session-events';

/**
 * Every way in which a session ends. Who ends it themselves is asked about an answer that doesn't get
 * through. In every other case the core gets what is in hand, and sees to it that the server does.
 */

const IDLE_CHECK_MS = 5000;

/** For the last words and an answer on its way, where the page may soon be gone. */
const HASTE_MS = 1000;

export function followEnding(run: Run): (() => void)[] {
  // Timers stand still while the computer sleeps: whoever comes back is told at once.
  const checkIdle = (): void => void idleCheck(run);
  window.addEventListener('focus', checkIdle);
  document.addEventListener('visibilitychange', checkIdle);
  return [
    () => window.removeEventListener('focus', checkIdle),
    () => document.removeEventListener('visibilitychange', checkIdle),
    every(run.clock, IDLE_CHECK_MS, checkIdle),
    keepInHand(run),
    core().on('practice:expired', (event) => void handleExpired(run, event)),
    core().on('practice:put-away', () => void endInHaste(run)),
    endBeforeQuit(async () => {
      if (isHeld(run)) await endInHaste(run);
    }),
    onSignedOut(({ reason }) => {
      if (reason === 'logout' && isHeld(run)) void endSession(run, 'leave');
    }),
    // Who is signed out can't be asked any more.
    () => run.get().unsaved?.decide('nobody there'),
    onPhase(run, ({ phase }, before) => {
      if (phase === 'ended' && before.phase !== 'closing') void complete(run);
    }),
  ];
}

/** One that couldn't be opened, or whose login was lost, may go on later. */
function isHeld(run: Run): boolean {
  return run.once.attach !== undefined && run.get().flow.phase !== 'ended';
}

/** The candidate ends the practice. */
export async function endAndGoOn(run: Run, reason?: PracticeEndReason): Promise<void> {
  if (!beginClosing(run)) return;
  await run.submission;
  // A shorter wait has begun otherwise.
  if (run.isAttended) await lastWords(run);
  await saveInHand(run);
  await endSession(run, reason);
  goOn(run);
}

/** Whoever wanted to go elsewhere in the meantime gets there in place of the report. */
function goOn(run: Run): void {
  if (!run.isHere()) return;
  if (run.wish) run.wish.proceed();
  else run.showReport({ replace: false });
}

/** The application quits, or the window is put away. */
async function endInHaste(run: Run): Promise<void> {
  const isFirst = !isOver(run.get().flow);
  await endUnasked(run, 'leave');
  if (isFirst) goOn(run);
}

/** Gives whether the question that was open is answered. */
async function endUnasked(
  run: Run,
  reason: PracticeEndReason,
  withinMs = HASTE_MS,
): Promise<boolean> {
  const { turn } = run.get().flow;
  askNoMore(run);
  beginClosing(run);
  // A log-off may leave no time for more.
  leaveInHand(run);
  await Promise.all([
    lastWords(run, withinMs),
    within(run.clock, withinMs, Promise.resolve(run.submission)),
  ]);
  const result = await endSession(run, reason);
  const isAnswered = ({ id, status }: PracticeTurn) => id === turn?.id && status === 'ANSWERED';
  return result?.saved === true || run.get().answered.some(isAnswered);
}

export async function handleGone(run: Run): Promise<void> {
  if (!beginClosing(run)) return;
  run.dispatch({ type: 'ended' });
  run.set({ outcome: { kind: 'error', error: practiceErrorOfCode('PRACTICE_NOT_FOUND') } });
  await endSession(run);
}

/** The page has gone. */
export function endWithoutPage(run: Run): void {
  run.player.stop();
  void tryCore('practice:stop-capture');
  if (!isHeld(run)) return;
  // A lost login ends nothing: its candidate comes back after the next one.
  if (run.isSignedIn() || isOver(run.get().flow)) void endSession(run, 'leave');
  else leaveInHand(run);
}

/** The last question is answered, or there is none to ask. */
async function complete(run: Run): Promise<void> {
  await endSession(run);
  if (run.isHere()) run.showReport({ replace: true });
}

async function handleExpired(run: Run, event: PracticeExpiredEvent): Promise<void> {
  if (event.reason === 'gone') return handleGone(run);
  if (event.reason === 'ended' || event.reason === 'expired') return handleTimeUp(run);
  if (!beginClosing(run)) return;
  if (event.reason === 'taken-over') {
    run.dispatch({ type: 'ended' });
    run.set({ outcome: { kind: 'taken-over', byDeviceClass: event.byDeviceClass } });
    return void endSession(run);
  }
  leaveInHand(run);
  run.dispatch({ type: 'ended' });
  // The core tells the window only of the first login that it has lost. The server says why, too.
  return useAuthStore
    .getState()
    .refreshProfile()
    .catch(() => {});
}

async function handleTimeUp(run: Run): Promise<void> {
  if (isOver(run.get().flow)) return;
  const saved = await endUnasked(run, 'time-up', LAST_WORDS_MS);
  run.set({ outcome: { kind: 'time-up', saved } });
}

async function idleCheck(run: Run): Promise<void> {
  const stage = practiceIdleStage(run.lastAction.atMs, run.clock.now());
  if (stage === 'end') askNoMore(run);
  if (!isUnderWay(run.get())) return;
  if (stage === 'remind') run.set({ idleReminder: true });
  if (stage !== 'end') return;
  const answered = !hasAnsweredNothing(run.get());
  await endUnasked(run, 'idle-timeout');
  run.set({ outcome: { kind: 'idle-ended', answered } });
}

/** Says whether this is the first of the ways to the end. */
function beginClosing(run: Run): boolean {
  if (isOver(run.get().flow)) return false;
  run.set({ idleReminder: false });
  run.dispatch({ type: 'close' });
  return true;
}

/** Nobody is there to ask, or there is no time for it. */
function askNoMore(run: Run): void {
  run.isAttended = false;
  run.get().unsaved?.decide('nobody there');
  if (isOver(run.get().flow)) return;
  // Nobody has confirmed it.
  run.wish?.reset();
  run.wish = undefined;
}

/** Never fails, and happens once. */
function endSession(run: Run, reason?: PracticeEndReason): Promise<PracticeEndResult | undefined> {
  run.end ??= sendEnd(run, reason);
  return run.end;
}

async function sendEnd(
  run: Run,
  reason: PracticeEndReason | undefined,
): Promise<PracticeEndResult | undefined> {
  beginClosing(run);
  const { answered, session } = run.get();
  if (answered.length > 0) {
    productEvents.track('practice.first_completed');
    markFirstPracticeFinished(localStorage, run.userId);
  }
  if (reason) run.track('practice.session_ended', { reason });
  void productEvents.flush();
  run.set({ capturing: false });

  const lastedMs = run.clock.now() - Date.parse(session?.startedAt ?? '');
  const nativeDurationSeconds = Math.max(0, Math.round(lastedMs / 1000)) || 0;
  leaveInHand(run);
  // The core keeps trying by itself. The page asks the server only when it can't ask the core.
  const result = await tryCore('practice:end', { ...credentialsOf(run), nativeDurationSeconds });
  if (!result) await api.endPracticeSession(run.sessionId, nativeDurationSeconds).catch(() => {});
  run.dispatch({ type: 'ended' });
  return result;
}
