import type { PracticeExpiredEvent } from '#shared/practice/core-link';
import { practiceErrorOfCode } from '#shared/practice/errors';
import { isOver } from '#shared/practice/flow';
import { practiceIdleStage } from '#shared/practice/practice-idle';
import type { PracticeTurn } from '#shared/practice/records';
import { markFirstPracticeFinished } from '#shared/practice/stored';
import { every } from '#shared/time/clock';
import { api } from '../../frame/api/api';
import { productEvents } from '../../frame/api/product-events/product-events';
import { endBeforeQuit, finishBeforeQuit } from '../../frame/before-quit';
import { core, tryCore } from '../../frame/bridge';
import { keptAnswer } from '../../frame/kept-answers';
import { onAccountChanged, onSignedOut, useAuthStore } from '../../frame/session/auth-store';
import { keepInHand } from './answer-in-hand';
import { credentialsOf, lastWords } from './capture';
import { saveLastAnswer } from './last-answer';
import { isUnderWay, onPhase, type Run } from './run';
import type { PracticeEndReason } from './session-events';

/** Every way in which a session ends. */

const IDLE_CHECK_MS = 5000;

/** Quitting leaves two and a half seconds, in which the answer has to be saved as well. */
const HASTY_WORDS_MS = 1000;

export function followEnding(run: Run): (() => void)[] {
  // Timers stand still while the computer sleeps: whoever comes back is told at once.
  const checkIdle = (): void => void idleCheck(run);
  window.addEventListener('focus', checkIdle);
  document.addEventListener('visibilitychange', checkIdle);
  return [
    () => window.removeEventListener('focus', checkIdle),
    () => document.removeEventListener('visibilitychange', checkIdle),
    every(run.clock, IDLE_CHECK_MS, checkIdle),
    core().on('practice:expired', (event) => void handleExpired(run, event)),
    core().on('practice:put-away', () => void endInHaste(run)),
    endBeforeQuit(async () => {
      // One that couldn't be opened may go on later.
      if (run.once.attach) await endInHaste(run);
    }),
    onAccountChanged(() => keepForNextLogin(run, false)),
    onSignedOut(({ reason }) => {
      // Who is signed out unasked comes back to the practice.
      const isLast = reason === 'logout';
      keepForNextLogin(run, isLast);
      // The core ends it now. Whoever is back soon may go on with it before all is saved here.
      if (isLast) run.once.end ??= Promise.resolve();
    }),
    // Who is signed out can't be asked any more.
    () => run.get().unsaved?.decide('nobody there'),
    onPhase(run, ({ phase }, before) => {
      if (phase === 'ended' && before.phase !== 'closing') void complete(run);
    }),
  ];
}

/**
 * Saves the answer in hand and ends the session. Says whether the question that was open is answered,
 * and gives nothing when the session is ending already.
 */
async function finishSession(
  run: Run,
  reason?: PracticeEndReason,
): Promise<{ saved: boolean } | undefined> {
  const { turn } = run.get().flow;
  if (!beginClosing(run)) return undefined;
  const isSaved = await finishBeforeQuit(saveInHand(run));
  run.dispatch({ type: 'ended' });
  await endSession(run, reason);
  const isAnswered = ({ id, status }: PracticeTurn) => id === turn?.id && status === 'ANSWERED';
  return { saved: isSaved || run.get().answered.some(isAnswered) };
}

/** An answer or a skip on its way is waited for, and what was said last, as far as there is time. */
async function saveInHand(run: Run): Promise<boolean> {
  keepInHand(run, true);
  await run.submission;
  await lastWords(run);
  return saveLastAnswer(run);
}

/** Whoever wanted to go elsewhere in the meantime gets there in place of the report. */
export async function endAndGoOn(run: Run, reason?: PracticeEndReason): Promise<void> {
  if (!(await finishSession(run, reason)) || !run.isHere()) return;
  if (run.wish) run.wish.proceed();
  else run.showReport({ replace: false });
}

/** The application quits, the window is put away, or somebody signs out. */
async function endInHaste(run: Run): Promise<void> {
  askNoMore(run);
  run.lastWordsMs = HASTY_WORDS_MS;
  // Cuts the longer wait of an end short that is under way.
  if (isOver(run.get().flow)) void lastWords(run);
  await endAndGoOn(run, 'leave');
}

export async function handleGone(run: Run): Promise<void> {
  if (!beginClosing(run)) return;
  run.dispatch({ type: 'ended' });
  run.set({ outcome: { kind: 'error', error: practiceErrorOfCode('PRACTICE_NOT_FOUND') } });
  await endSession(run);
}

/** The page has gone without asking, so no answer is saved. */
export function endWithoutPage(run: Run): void {
  run.player.stop();
  void tryCore('practice:stop-capture');
  // An end that is under way may still be saving. Without a login the core knows what to do.
  if (run.once.attach && !isOver(run.get().flow) && credentialsOf(run).token) {
    void endSession(run, 'leave');
  }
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
    return endSession(run);
  }
  keepInHand(run, false);
  run.dispatch({ type: 'ended' });
  // The core tells the window only of the first login that it has lost. The server says why, too.
  return useAuthStore
    .getState()
    .refreshProfile()
    .catch(() => {});
}

async function handleTimeUp(run: Run): Promise<void> {
  if (isOver(run.get().flow)) return;
  askNoMore(run);
  const ended = await finishSession(run, 'time-up');
  if (ended) run.set({ outcome: { kind: 'time-up', ...ended } });
}

async function idleCheck(run: Run): Promise<void> {
  const stage = practiceIdleStage(run.lastAction.atMs, run.clock.now());
  if (stage === 'end') askNoMore(run);
  if (!isUnderWay(run.get())) return;
  if (stage === 'remind') run.set({ idleReminder: true });
  if (stage !== 'end') return;
  const ended = await finishSession(run, 'idle-timeout');
  const answered = ended?.saved || run.get().answered.length > 0;
  run.set({ outcome: { kind: 'idle-ended', answered } });
}

function keepForNextLogin(run: Run, isLast: boolean): void {
  if (isUnderWay(run.get())) keepInHand(run, isLast);
}

/** Says whether this is the first of the ways to the end. */
function beginClosing(run: Run): boolean {
  if (isOver(run.get().flow)) return false;
  run.endToken = credentialsOf(run).token;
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
function endSession(run: Run, reason?: PracticeEndReason): Promise<void> {
  run.once.end ??= sendEnd(run, reason);
  return run.once.end;
}

async function sendEnd(run: Run, reason: PracticeEndReason | undefined): Promise<void> {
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
  const isHeldUp = keptAnswer(run.userId, run.sessionId)?.isLast;
  const end = { ...credentialsOf(run), nativeDurationSeconds, isHeldUp };
  // The core keeps trying by itself. The page asks the server only when it can't ask the core.
  const isTaken = await tryCore('practice:end', end);
  if (!isTaken) await api.endPracticeSession(run.sessionId, nativeDurationSeconds).catch(() => {});
}
