/*
 * Turns the core's screenshot events into rounds of the live state. A capture appends an open
 * round tagged with its request id; chunks then fill in its question and answer, and a done or
 * error event ends it, each finding the round again through roundOf. Asking for a capture only
 * sends a request, so the round appears when the core reports the picture. A countdown is kept
 * beside the rounds, and can be ended by the core or from this window.
 */
import { isRecord } from '#shared/base/is-record';
import { parseChoiceFlag } from '#shared/interview/choice-answer';
import type { QaRound } from '#shared/interview/qa-round';
import { withAnswerChunk } from '#shared/interview/round-folds';
import type {
  ScreenshotAnalyzeChunk,
  ScreenshotAnalyzeError,
  ScreenshotCaptureEvent,
} from '#shared/screenshot/events';
import {
  applyScreenshotFailure,
  SCREENSHOT_PENDING_QUESTION,
  screenshotFailureView,
} from '#shared/screenshot/failure';
import { core, tryCore } from '../../frame/bridge';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { type Live, together } from './live';
import { appendRound, changeRound } from './round-list';
import { showToast } from './toast';

/** Plain screenshots with their answers, and the countdown before one that takes itself. */
export function followScreenshots(live: Live): () => void {
  return together(
    core().on('screenshot:captured', (event) => {
      // A capture flagged as knowledge gets no round here.
      if (!event.knowledge) onCaptured(live, event);
    }),
    core().on('screenshot:chunk', (event) =>
      changeRound(live, roundOf(live, event.requestId), (round) => withAnalysis(round, event)),
    ),
    core().on('screenshot:done', ({ requestId, qaId }) =>
      changeRound(live, roundOf(live, requestId), (round) => withAnalysisEnd(round, qaId)),
    ),
    core().on('screenshot:error', (error) => onError(live, error)),
    core().on('screenshot:countdown', (event) =>
      live.set({ countdown: { ...event, startedAtMs: live.clock.now() } }),
    ),
    core().on('screenshot:countdown-cancelled', () => live.set({ countdown: undefined })),
  );
}

export function startScreenshot(fullscreen = false): void {
  // With the cursor left on the button, the next blank would press it again.
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  const { screenshot, update } = usePreferencesStore.getState();
  // The argument can only widen the capture: with false, a preference of 'fullscreen' still takes
  // the whole screen.
  const isWhole = fullscreen || screenshot.defaultManualMode === 'fullscreen';
  void tryCore(isWhole ? 'screenshot:capture-full' : 'screenshot:select-region');
  // The request above isn't awaited, so the hint is used up by the first try, even if no picture
  // comes of it.
  if (screenshot.showHintOnFirstUse) void update({ screenshot: { showHintOnFirstUse: false } });
}

export function cancelAutoCapture(live: Live): void {
  const { countdown } = live.get();
  if (!countdown) return;
  // Cleared before the core answers, so the countdown goes at once; the id for the request was
  // read beforehand.
  live.set({ countdown: undefined });
  void tryCore('interview:cancel-auto-capture', { requestId: countdown.requestId });
}

function onCaptured(live: Live, { requestId, thumbnailBase64 }: ScreenshotCaptureEvent): void {
  // The round starts out open and without an answer. Captured at clock time 5000 it gets the
  // number -5000, and one at 7000 gets -7000, so later screenshots have smaller numbers: the order
  // of rounds is that of the list, not of their numbers.
  appendRound(live, {
    // The core counts no screenshots, and no number of its own is negative.
    roundNum: -live.clock.now(),
    question: SCREENSHOT_PENDING_QUESTION,
    answer: '',
    isAnswering: true,
    isMarked: false,
    saved: false,
    sourceType: 'screenshot',
    thumbnailDataUrl: `data:image/jpeg;base64,${thumbnailBase64}`,
    screenshotRequestId: requestId,
  });
  // Without a pin the answer pane follows the last round again.
  live.set({ pinnedRound: undefined });
}

function withAnalysis(round: QaRound, { type, data }: ScreenshotAnalyzeChunk): QaRound {
  if (!isRecord(data)) return round;
  // Whatever isn't the question counts as a piece of the answer: "Use a" and the chunk " map"
  // become "Use a map". A chunk that isn't a string adds nothing.
  if (type !== 'question-identified')
    return { ...round, answer: round.answer + textOf(data.chunk) };
  // The recognised question takes the place of the pending text. A choice flag that can't be
  // parsed leaves the earlier one standing.
  return {
    ...round,
    question: textOf(data.questionText).trim(),
    questionType: textOf(data.questionType),
    choice: parseChoiceFlag(data.choice) ?? round.choice,
  };
}

function withAnalysisEnd(round: QaRound, qaId: string | undefined): QaRound {
  // The last chunk is empty, so it ends the round without adding words. Only if the fold marks the
  // result as errored does the failure view come in.
  const ended = withAnswerChunk(round, '', true);
  if (!ended.errored) return { ...ended, qaId };
  // A done event brings no details of a failure, hence the empty error.
  const failed = applyScreenshotFailure(ended, screenshotFailureView({}));
  // Asked for again, its question gets a record of its own.
  return failed.screenshotFailure ? { ...failed, qaId } : failed;
}

function onError(live: Live, error: ScreenshotAnalyzeError): void {
  const view = screenshotFailureView(error);
  // The toast doesn't depend on a matching round, so an error that fits none is still told.
  showToast(live, view.toast, 'error');
  if (view.openPermissionSettings) void tryCore('permission:open-settings', 'screen');
  // The partial answer is read from the round as it was before the failure was applied to it.
  changeRound(live, roundOf(live, error.requestId), (round) => {
    const failed = applyScreenshotFailure(round, view);
    // A round that keeps its question shows the card of a failed answer, which must name the cause.
    return view.clearAnswer
      ? { ...failed, failureReason: 'blocked' }
      : { ...failed, partialAnswer: round.answer };
  });
}

/** A failure without an id belongs to the last screenshot that is still open. */
function roundOf(live: Live, requestId: string | undefined): number | undefined {
  // With an id, a round matches even when it has already ended; without one, only a screenshot
  // that is still being answered does.
  const isMeant = ({ screenshotRequestId, sourceType, isAnswering }: QaRound) =>
    sourceType === 'screenshot' && (requestId ? screenshotRequestId === requestId : isAnswering);
  return live.get().rounds.findLast(isMeant)?.roundNum;
}

/**
 * Payload fields are unchecked, and a missing one would otherwise be joined to the answer as the
 * word "undefined".
 */
const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');
