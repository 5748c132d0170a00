import type { AudioDevice } from '#shared/audio/capture';
import { createLevelThrottle } from '#shared/audio/practice-capture';
import { clamp } from '#shared/base/clamp';
import { thinkSecondsLeft } from '#shared/practice/answer-coach';
import {
  type CaptureFailureReason,
  captureFailureReason,
  type PracticeAttachRequest,
} from '#shared/practice/core-link';
import { awaitsWords, isHearing, isOver } from '#shared/practice/flow';
import { spokenText } from '#shared/practice/spoken-answer';
import { every } from '#shared/time/clock';
import { core, tryCore } from '../../frame/bridge';
import { useAuthStore } from '../../frame/session/auth-store';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { onPhase, type Run, thinkingSinceMs } from './run';

/** The page's link with the core, which holds the session and the microphone. */

/** Long enough for a recognition line that has to be opened again. */
export const LAST_WORDS_MS = 10_000;

const LEVEL_PERIOD_MS = 60;
const SILENCE_TICK_MS = 250;

export function credentialsOf(run: Run): PracticeAttachRequest {
  const { sessionId, userId: ownerId } = run;
  // Somebody else may have signed in by now, for whom there is no such practice.
  const token = run.isSignedIn() ? useAuthStore.getState().token : null;
  return { sessionId, ownerId, token: token ?? '' };
}

export function attachToCore(run: Run): Promise<unknown> {
  run.once.attach ??= tryCore('practice:attach', credentialsOf(run));
  return run.once.attach;
}

/** Gives what went wrong, if anything did. There is one attempt for each page. */
export function startCaptureOnce(run: Run): Promise<CaptureFailureReason | undefined> {
  run.once.capture ??= startCapture(run);
  return run.once.capture;
}

function setListening(run: Run, on: boolean): void {
  if (run.get().capturing) void tryCore('practice:listen', { on });
}

/** The core waits for the end of an answer anew, or after what was `said` for the end of a pause. */
export function resetTurn(run: Run, said = ''): void {
  if (run.get().capturing) void tryCore('practice:reset-turn', { said });
}

/**
 * Completes when all that was said has been recognised. Whatever takes too long is given up, so that
 * it can't get into the next answer.
 */
export async function lastWords(run: Run, withinMs = LAST_WORDS_MS): Promise<void> {
  if (run.once.capture) await tryCore('practice:finish-words', { withinMs });
}

export function followCapture(run: Run): (() => void)[] {
  const isDue = createLevelThrottle(LEVEL_PERIOD_MS);
  return [
    onPhase(run, (flow, before) => {
      const { phase } = flow;
      forgetSilence(run);
      if (flow.turn?.id !== before.turn?.id) resetTurn(run);
      // Switched on anew, the microphone would forget what was said. While the last words are awaited
      // the core itself turns it off: one of them may still be sounding.
      if ((isHearing(flow) && isHearing(before)) || awaitsWords(flow)) return;
      setListening(run, phase === 'listening');
    }),
    core().on('practice:capture-error', ({ code }) => loseCapture(run, captureFailureReason(code))),
    core().on('practice:mic-level', ({ level }) => {
      if (isDue(run.clock.now())) run.set({ level: clamp(level, 0, 1) });
    }),
    every(run.clock, SILENCE_TICK_MS, () => watchSilence(run)),
  ];
}

export async function switchToVoiceInput(run: Run): Promise<void> {
  if (!run.get().capturing) {
    const permission = await tryCore('permission:ask-microphone');
    if (!run.isHere() || isOver(run.get().flow)) return;
    const failure = permission?.granted === false ? 'MIC_PERMISSION' : await startCaptureOnce(run);
    if (failure) return run.set({ micStatus: failure });
  }
  run.dispatch({ type: 'switchToVoice' });
}

/**
 * Says whether the system's default has had to take the place of the device. Where that doesn't open
 * either, the candidate goes on typing. What becomes of a device doesn't matter once they pick another.
 */
export async function pickMic(run: Run, device: AudioDevice | undefined): Promise<boolean> {
  const pick = ++run.micPicks;
  const opened = await switchMicrophone(device);
  if (pick !== run.micPicks) return false;
  const hasFallenBack = !opened && device !== undefined && (await switchMicrophone(undefined));
  if (pick !== run.micPicks) return false;
  if (!opened && !hasFallenBack) loseCapture(run, 'MIC_UNAVAILABLE');
  forgetSilence(run);
  run.set({ level: 0 });
  return hasFallenBack;
}

async function switchMicrophone(device: AudioDevice | undefined): Promise<boolean> {
  const audio = { inputDeviceUid: device?.uid ?? null, inputLabel: device?.name ?? null };
  void usePreferencesStore.getState().update({ audio });
  const reply = await tryCore('audio:switch-device', {
    kind: 'input',
    deviceUid: device?.uid ?? '',
  });
  return reply?.ok === true;
}

async function startCapture(run: Run): Promise<CaptureFailureReason | undefined> {
  await attachToCore(run);
  // The core would take a session that it has just let go for a new one.
  if (isOver(run.get().flow)) return undefined;
  const { inputDeviceUid } = usePreferencesStore.getState().audio;
  const request = { ...credentialsOf(run), ...(inputDeviceUid && { inputDeviceUid }) };
  const reply = await tryCore('practice:start-capture', request);
  if (reply?.ok) {
    // An error can overtake the reply.
    run.set({ capturing: !run.get().micStatus && !isOver(run.get().flow) });
    return run.get().micStatus;
  }
  const failure = !reply || reply.reason === 'BUSY' ? 'STT_UNAVAILABLE' : reply.reason;
  if (failure !== 'STT_UNAVAILABLE') run.track('practice.mic_fallback');
  return failure;
}

function loseCapture(run: Run, failure: CaptureFailureReason): void {
  run.set({ capturing: false });
  void tryCore('practice:stop-capture');
  if (isOver(run.get().flow)) return;
  if (failure !== 'STT_UNAVAILABLE') run.track('practice.mic_fallback');
  run.set({ micStatus: failure });
  run.dispatch({ type: 'captureFailed' });
}

function watchSilence(run: Run): void {
  const state = run.get();
  const { flow, capturing, level } = state;
  if (flow.phase !== 'listening' || !capturing) return;
  const hasText = spokenText(flow.answer.spoken) !== '';
  const sinceMs = thinkingSinceMs(state);
  const mayThink = sinceMs !== undefined && thinkSecondsLeft(sinceMs, run.stopwatchMs()) > 0;
  const news = run.silence.tick(run.clock.now(), level, hasText, mayThink);
  if (news === 'shown') run.track('practice.silence_hint_shown');
  if (news === 'recovered') run.track('practice.silence_hint_action', { action: 'recovered' });
  if (news) run.set({ silenceHint: news === 'shown' });
}

function forgetSilence(run: Run): void {
  run.silence.reset();
  run.set({ silenceHint: false });
}
