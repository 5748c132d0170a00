/*
 * Brings a run to life: attaches its followers, loads the session and dispatches the loaded event
 * from which the practice goes on. Loading is a chain of awaits, and after the waits that matter
 * it asks whether the result is still wanted, since the page may have gone meanwhile. The returned
 * end undoes all of this.
 */
import { practiceErrorFromApi } from '#shared/practice/errors';
import { isOver } from '#shared/practice/flow';
import { isRunning } from '#shared/practice/records';
import { api } from '../../frame/api/api';
import { tryCore } from '../../frame/bridge';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { attachToCore, followCapture, startCaptureOnce } from './capture';
import { endWithoutPage, followEnding } from './ending';
import { followHearing } from './hearing';
import { followReading } from './reading';
import type { Run } from './run';

/** Loads the session and holds it, until the returned end is called. */
export function startRun(run: Run): () => void {
  run.isOpen = true;
  const ends = [
    ...followCapture(run),
    followReading(run),
    ...followHearing(run),
    ...followEnding(run),
  ];
  // Belongs to this start alone, unlike isOpen on the run, which a second mount sets to true
  // again.
  let isStopped = false;
  const isWanted = (): boolean => !isStopped && run.isHere() && !isOver(run.get().flow);
  loadSession(run, isWanted).catch((error: unknown) => {
    if (isWanted()) run.set({ outcome: { kind: 'error', error: practiceErrorFromApi(error) } });
  });

  return () => {
    isStopped = true;
    run.isOpen = false;
    for (const end of ends) end();
    // A page that is mounted again at once hasn't gone.
    run.clock.setTimeout(() => run.isOpen || endWithoutPage(run), 0);
  };
}

async function loadSession(run: Run, isWanted: () => boolean): Promise<void> {
  // First of all, for the core may be about to send the end that an earlier page has left.
  const { sessionId, userId: ownerId } = run;
  const left = (await tryCore('practice:take-back', { sessionId, ownerId })) ?? [];
  const session = await api.getPracticeSession(run.sessionId);
  if (!isWanted()) return;
  if (!isRunning(session)) return run.showReport({ replace: true });
  await attachToCore(run);
  if (!isWanted()) return;

  const { current: turn, answered, voice: tts } = session;
  const preferTyping = usePreferencesStore.getState().interview.practiceDefaultTyping;
  const wantsVoice = turn !== null && !preferTyping;
  // A status comes back only when the microphone didn't start, so voice below holds only without
  // one.
  const micStatus = wantsVoice ? await startCaptureOnce(run) : undefined;
  if (!isWanted()) return;

  run.set({ session, answered, ...(micStatus && { micStatus }) });
  const voice = wantsVoice && !micStatus;
  const begun = left.find(({ turnId }) => turnId === turn?.id)?.request;
  // A request that was begun for this same turn lends its key and its text as the draft. Otherwise
  // a fresh key and an empty draft are used.
  const { requestKey = crypto.randomUUID(), text: draft = '' } = begun ?? {};
  run.dispatch({ type: 'loaded', turn, voice, tts, preferTyping, requestKey, draft });
}
