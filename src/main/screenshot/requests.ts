import type { IpcMainInvokeEvent } from 'electron';
import * as v from 'valibot';
import { isMainFrameOf } from '#shared/app-route';
import type { CaptureReply } from '#shared/screenshot/events';
import { liveContext } from '../activity/live-context';
import { answer } from '../bridge/answer';
import { currentCaptureContext } from './capture-context';
import { permissionFailure } from './capture-region';
import { forgetFloatingKeyboard } from './floating-aside';
import { closeOverlayWindow, getOverlay } from './overlay-window';
import {
  cancelAutoTrigger,
  captureFlow,
  startFullscreenCapture,
  startSelection,
} from './screenshots';

const Finite = v.pipe(v.number(), v.finite());
const Region = v.object({ x: Finite, y: Finite, width: Finite, height: Finite });
const Countdown = v.optional(v.object({ requestId: v.exactOptional(v.string()) }));

const REFUSED = { ok: false } as const;
const DONE = { ok: true } as const;

/** What the floating window and the overlay ask about pictures. */
export function answerScreenshotRequests(): void {
  answer('screenshot:select-region', {
    refused: REFUSED,
    reply: () => begin(startSelection),
  });
  answer('screenshot:capture-full', {
    refused: REFUSED,
    reply: () => begin(startFullscreenCapture),
  });
  answer('screenshot:region-selected', {
    read: [Region],
    unreadable: REFUSED,
    reply: (region, event) =>
      isFromOverlay(event) ? captureFlow.captureSelectionAndAnalyze(region) : REFUSED,
  });
  answer('screenshot:cancel-selection', (event) => {
    if (!isFromOverlay(event)) return REFUSED;
    closeOverlayWindow();
    return DONE;
  });
  answer('interview:cancel-auto-capture', {
    read: [Countdown],
    unreadable: DONE,
    reply(countdown) {
      cancelAutoTrigger(countdown?.requestId);
      return DONE;
    },
  });
}

/** A missing permission is told before the user has dragged a region in vain. */
function begin(capture: () => void): CaptureReply {
  if (!currentCaptureContext()) return { ok: false, error: 'interview not active' };
  const refusal = permissionFailure();
  if (refusal) {
    const { message } = refusal;
    const code = 'PERMISSION_DENIED';
    liveContext.notify('screenshot:error', { phase: 'capture', code, message });
    return { ok: false, error: message, code };
  }
  capture();
  forgetFloatingKeyboard();
  return DONE;
}

function isFromOverlay(event: IpcMainInvokeEvent): boolean {
  return isMainFrameOf(event, getOverlay()?.window);
}
