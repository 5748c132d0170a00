import { withRegenerationDropped } from '#shared/interview/round-folds';
import { inflightQa } from '#shared/questions/qa-save';
import { t } from '#shared/text/i18n';
import { within } from '#shared/time/clock';
import { productEvents } from '../../frame/api/product-events/product-events';
import { core, tryCore } from '../../frame/bridge';
import { type Live, together, whileShown } from './live';
import { endSilenceTelemetry } from './sound-check';
import { showToast } from './toast';

const STATISTICS_WAIT_MS = 1500;
const NOT_READY_TOAST_MS = 5000;

/** The core's reasons to end: the window is being closed, or the application quit. */
export function followEnding(live: Live): () => void {
  return together(
    core().on('interview:confirm-end', () => askToEnd(live, { forClose: true })),
    core().on('quit:confirm', ({ id }) => onQuitQuestion(live, id)),
    core().on('quit:withdraw', ({ id }) => {
      if (id === live.get().endQuestion?.quitId) live.set({ endQuestion: undefined });
    }),
    core().on('quit:end-interview', (quits) => void endInterview(live, { quits })),
    core().on('quit:hand-over-rounds', () => {
      const { interviewId, rounds } = live.get();
      live.set({ rounds: rounds.map(withRegenerationDropped) });
      const inflight = live.saves.unsaved(interviewId).map(inflightQa);
      core().send('quit:unsaved-rounds', { interviewId, inflight });
    }),
  );
}

/** An expired interview has a dialog of its own, which no question covers. */
export function askToEnd(live: Live, { forClose = false, quitId = '' } = {}): void {
  const { interviewState, endQuestion, panel } = live.get();
  if (interviewState === 'expired') return;
  live.set({
    endQuestion: { forClose, quitId: quitId || endQuestion?.quitId },
    panel: panel === 'help' ? undefined : panel,
    privacyItem: undefined,
    lightboxSrc: undefined,
  });
}

/** When the application is to quit, the core hears the answer and then asks for the end itself. */
export function answerEndQuestion(live: Live, end: boolean): void {
  const id = live.get().endQuestion?.quitId;
  live.set({ endQuestion: undefined });
  if (id) core().send('quit:answer', { id, end });
  else if (end) void endInterview(live);
}

export function onExpired(live: Live): void {
  answerEndQuestion(live, false);
  live.set({ lightboxSrc: undefined });
  endSilenceTelemetry(live);
  void productEvents.flush();
}

/**
 * On success the core closes this window. On failure the interview stays, and can be ended again;
 * where the application quits, the core asks for that itself.
 */
export async function endInterview(
  live: Live,
  { next, quits = false }: { next?: 'review' | 'again'; quits?: boolean | undefined } = {},
): Promise<void> {
  const { interviewId, expiry, ending } = live.get();
  if (!interviewId || ending === interviewId) return;
  const isShown = whileShown(live);
  live.set({ ending: interviewId, hasEndFailed: false });
  answerEndQuestion(live, false);
  try {
    if (expiry?.reason === 'taken-over') {
      // The interview is the other device's now: the server would take no round from this one.
      await tryCore('interview:drain', { interviewId });
      if (isShown()) await core().invoke('interview:end', { takenOver: true });
      return;
    }
    if (!(await core().invoke('interview:drain', { interviewId })))
      throw Error('STT_DRAIN_PENDING');
    if (!isShown()) return;
    // The drain has cut off whatever was being written. A whole answer is worth more than that.
    live.set({ rounds: live.get().rounds.map(withRegenerationDropped) });
    await saveMissing(live, interviewId);
    if (!isShown()) return;
    endSilenceTelemetry(live);
    await within(live.clock, STATISTICS_WAIT_MS, productEvents.flush());
    if (!isShown()) return;
    const inflight = live.saves.unsaved(interviewId).map(inflightQa);
    await core().invoke('interview:end', { ...(next && { [next]: true }), inflight });
  } catch (error) {
    console.warn('[Floating] the end has to be tried again:', error);
    live.saves.takeBack(interviewId);
    if (isShown() && !quits) showNotReady(live);
  } finally {
    if (live.get().ending === interviewId) live.set({ ending: undefined });
  }
}

/** Whether the core would answer a question now. Otherwise its round would wait for ever. */
export function mayAsk(live: Live): boolean {
  const { interviewId, interviewState, isDrained, ending } = live.get();
  if (isDrained && !ending) showNotReady(live);
  return interviewId !== '' && interviewState !== 'expired' && !isDrained;
}

/** Fails where the server still lacks an answer. What a firewall keeps back goes with the end. */
async function saveMissing(live: Live, interviewId: string): Promise<void> {
  const missing = await live.saves.drain(interviewId, live.get().rounds);
  if (missing.length === 0) return;
  const inflight = missing.map(inflightQa);
  try {
    const keptBack = await core().invoke('interview:save-rounds', { interviewId, inflight });
    const saved = missing.filter(({ roundNum }) => !keptBack.includes(roundNum));
    live.saves.acknowledge(interviewId, saved);
  } catch (error) {
    // A slow server may have taken meanwhile what this window was saving.
    if (live.saves.missing(interviewId).length > 0) throw error;
  }
}

function showNotReady(live: Live): void {
  live.set({ hasEndFailed: true });
  showToast(live, t('floating.window.endNotReady'), 'error', NOT_READY_TOAST_MS);
}

function onQuitQuestion(live: Live, id: string): void {
  answerEndQuestion(live, false);
  askToEnd(live, { forClose: true, quitId: id });
  core().send('quit:confirm-shown', { id });
  // There is nothing left to lose and no question on screen, and the core would wait for ever.
  if (live.get().interviewState === 'expired') core().send('quit:answer', { id, end: true });
}
