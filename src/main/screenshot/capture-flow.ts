import { randomUUID } from 'node:crypto';
import { isRecord } from '#shared/base/is-record';
import type { CaptureReply, SelectionRect } from '#shared/screenshot/events';
import { type Clock, sleep } from '#shared/time/clock';
import { removeFileQuietly } from '../files/remove-file-quietly';
import type { Analyses } from './analyses';
import { currentCaptureContext, type Notify } from './capture-context';
import type { Capture, DisplayRegion } from './capture-region';
import { hideFloatingForCapture, showFloatingAfterCapture } from './floating-aside';
import { displayAtPointer, getOverlay, hideOverlayBeforeCapture } from './overlay-window';

/** As long as two display frames: after that, a hidden window has left the screen. */
const REDRAW_MS = 32;

interface CaptureFlowOptions {
  readonly clock: Clock;
  readonly notify: Notify;
  readonly captureRegion: (region: DisplayRegion) => Promise<Capture>;
  readonly analyses: Pick<Analyses, 'uploadAndAnalyze'>;
  readonly expectKnowledgeScreenshot: (operationId: string, sent: Promise<void>) => void;
}

/**
 * Takes pictures of the screen without our own windows, and has them analysed. Captures don't wait
 * for one another. Each completes when its picture is taken, while the analysis still runs.
 */
export class CaptureFlow {
  readonly #options: CaptureFlowOptions;

  constructor(options: CaptureFlowOptions) {
    this.#options = options;
  }

  /** Takes the whole display that the pointer is on, and ends any dragging of a region. */
  async captureFullscreenAndAnalyze(): Promise<CaptureReply> {
    const { id, bounds } = displayAtPointer();
    return this.#capture({ x: 0, y: 0, width: bounds.width, height: bounds.height, displayId: id });
  }

  /** Takes the region that the user has dragged in the overlay. */
  captureSelectionAndAnalyze(selection: SelectionRect): Promise<CaptureReply> {
    return this.#capture({ ...selection, displayId: getOverlay()?.displayId });
  }

  async #capture(region: DisplayRegion): Promise<CaptureReply> {
    const { notify, analyses, expectKnowledgeScreenshot } = this.#options;
    const context = currentCaptureContext();
    if (!context) return { ok: false };
    const requestId = randomUUID();

    let capture: Capture;
    try {
      capture = await this.#withoutOurWindows(region);
    } catch (error) {
      if (!context.isCurrent()) return { ok: false };
      const { message, ...code } = described(error);
      notify('screenshot:error', { requestId, phase: 'capture', ...code, message });
      return { ok: false, error: message, ...code };
    }
    if (!context.isCurrent()) {
      removeFileQuietly(capture.tempPath);
      return { ok: false };
    }

    const { knowledge, interviewId } = context;
    const { thumbnailBase64 } = capture;
    notify('screenshot:captured', { requestId, thumbnailBase64, knowledge, interviewId });
    const sent = analyses.uploadAndAnalyze(requestId, capture, context);
    if (knowledge) expectKnowledgeScreenshot(requestId, sent);
    return { ok: true };
  }

  async #withoutOurWindows(region: DisplayRegion): Promise<Capture> {
    try {
      const closeOverlay = hideOverlayBeforeCapture();
      if (hideFloatingForCapture() || closeOverlay) await sleep(this.#options.clock, REDRAW_MS);
      closeOverlay?.();
      return await this.#options.captureRegion(region);
    } finally {
      // If the user has begun to drag a region meanwhile, the window stays away until that is over.
      if (!getOverlay()) showFloatingAfterCapture();
    }
  }
}

function described(error: unknown): { message: string; code?: string } {
  const { message, code } = isRecord(error) ? error : { message: error, code: undefined };
  return {
    message: typeof message === 'string' && message !== '' ? message : 'unknown',
    ...(typeof code === 'string' && { code }),
  };
}
