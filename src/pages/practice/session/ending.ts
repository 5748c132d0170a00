import type { PracticeExpiredEvent } from '#shared/practice/core-link';
import { practiceErrorOfCode } from '#shared/practice/errors';
import { awaitsWords } from '#shared/practice/flow';
import { practiceIdleStage } from '#shared/practice/practice-idle';
import { markFirstPracticeFinished } from '#shared/practice/stored';
import { every } from '#shared/time/clock';
import { api } from '../../frame/api/api';
import { productEvents } from '../../frame/api/product-events/product-events';
import { endBeforeQuit, finishBeforeQuit } from '../../frame/before-quit';
import { core, tryCore } from '../../frame/bridge';
import { onAccountChanged, onSignedOut, useAuthStore } from '../../frame/session/auth-store';
import { answerManner } from './answer-in-hand';
import { credentialsOf, lastWords, setListening } from './capture';
import { keepInHand, saveLastAnswer } from './last-answer';
import { isUnderWay, onPhase, type Run } from './run';
import type { PracticeEndReason } from './session-events';

/** Every way in which a session ends. */

const IDLE_CHECK_MS = 5000;

/** Quitting leaves two and a half seconds, in which the answer has to be saved as well. */
const UNATTENDED_WORDS_MS = 1000;

export function followEnding(run: Run): (() => void)[] {
  // Timers stand still while the computer sleeps: whoever comes back is told at once.
  const checkIdle = (): void => void idleCheck(run);
  window.addEventListener('focus', checkIdle);
  document.addEventListener('visibilitychange', checkIdle);
  const endUnasked = (): Promise<void> => {
    askNoMore(run);
    return endAndGoOn(run, 'leave');
  };
  return [
    () => window.removeEventListener('focus', checkIdle),
    () => document.removeEventListener('visibilitychange', checkIdle),
    every(run.clock, IDLE_CHECK_MS, checkIdle),
    core().on('practice:expired', (event) => void handleExpired(run, event)),
    core().on('practice:put-away', () => void endUnasked()),
    endBeforeQuit(endUnasked),
    onAccountChanged(() => keepForNextLogin(run, false)),
    // The core ends the practice then. Who is signed out unasked comes back to it.
    onSignedOut(({ reason }) => keepForNextLogin(run, reason === 'logout')),
    onPhase(run, ({ phase }) => phase === 'ended' && void complete(run)),
  ];
}

/**
 * Saves the answer in hand and ends the session. Says whether an answer was saved, and gives nothing
 * when the session is ending already.
 */
async function finishSession(
  run: Run,
  reason?: PracticeEndReason,
): Promise<{ saved: boolean } | undefined> {
  if (!beginClosing(run)) return undefined;
  const { turn } = run.get().flow;
  keepInHand(run, true);
  await run.submission;
  await finishBeforeQuit(hearOut(run));
  const { flow } = run.get();
  const isOpen = flow.phase !== 'ended' && flow.turn === turn;
  const saved = isOpen && (await saveLastAnswer(run));
  run.dispatch({ type: 'ended' });
  await endSession(run, reason);
  return { saved };
}

/** Whoever wanted to go elsewhere in the meantime gets there in place of the report. */
export async function endAndGoOn(run: Run, reason?: PracticeEndReason): Promise<void> {
  if (!(await finishSession(run, reason)) || !run.isHere()) return;
  if (run.wish) run.wish.proceed();
  else run.showReport({ replace: false });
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
  if (run.once.attach && !run.get().closing && credentialsOf(run).token) {
    void endSession(run, 'leave');
  }
}

/** The last question is answered, or there is none to ask. */
async function complete(run: Run): Promise<void> {
  if (!beginClosing(run)) return;
  await endSession(run);
  if (run.isHere()) run.showReport({ replace: true });
}

async function handleExpired(run: Run, event: PracticeExpiredEvent): Promise<void> {
  if (event.reason === 'gone') return handleGone(run);
  if (!beginClosing(run)) return;
  if (event.reason === 'unauthorized') {
    keepInHand(run, false);
    run.dispatch({ type: 'ended' });
    // The core tells the window only of the first login that it has lost. The server says why, too.
    return useAuthStore
      .getState()
      .refreshProfile()
      .catch(() => {});
  }
  if (event.reason === 'taken-over') {
    run.dispatch({ type: 'ended' });
    run.set({ outcome: { kind: 'taken-over', byDeviceClass: event.byDeviceClass } });
    return endSession(run);
  }
  keepInHand(run, true);
  if (run.get().flow.phase !== 'submitting') await finishBeforeQuit(hearOut(run));
  run.dispatch({ type: 'expired', manner: answerManner(run) });
  run.isAttended = false;
  const saved = await saveLastAnswer(run);
  await endSession(run, 'time-up');
  run.set({ outcome: { kind: 'time-up', saved } });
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
  if (run.get().closing) return false;
  run.endToken = credentialsOf(run).token;
  run.set({ closing: true, idleReminder: false });
  run.player.stop();
  setListening(run, false);
  return true;
}

/** The last words are saved too, as far as there is time for them. */
async function hearOut(run: Run): Promise<void> {
  run.dispatch({ type: 'finish' });
  await lastWords(run, run.isAttended ? undefined : UNATTENDED_WORDS_MS);
  run.dispatch({ type: 'wordsIn' });
}

/** Nobody is there to ask any more. */
function askNoMore(run: Run): void {
  run.isAttended = false;
  // Cuts a longer wait short that is under way.
  if (awaitsWords(run.get().flow)) void lastWords(run, UNATTENDED_WORDS_MS);
  run.get().unsaved?.retry();
  if (run.get().closing) return;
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
  // The core keeps trying by itself. The page asks the server only when it can't ask the core.
  const isTaken = await tryCore('practice:end', { ...credentialsOf(run), nativeDurationSeconds });
  if (!isTaken) await api.endPracticeSession(run.sessionId, nativeDurationSeconds).catch(() => {});
}
