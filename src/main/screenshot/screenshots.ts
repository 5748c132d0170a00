import { join } from 'node:path';
import { app } from 'electron';
import { liveContext } from '../activity/live-context';
import { getFloatingWindow } from '../bridge/open-windows';
import { knowledgeOperations } from '../knowledge/index';
import { getPrefs } from '../prefs/prefs-bridge';
import { bareServer } from '../server/index';
import { backgroundClock, systemClock } from '../time/system-clock';
import { Analyses } from './analyses';
import { AutoTrigger } from './auto-trigger';
import { forgetCaptureContext, type Notify } from './capture-context';
import { CaptureFlow } from './capture-flow';
import { captureRegion } from './capture-region';
import { closeOverlayWindow, getOverlay, openOverlayWindow } from './overlay-window';
import { PictureFolder } from './picture-folder';

/* The parts of this area, put together with the real clock, windows and server. */

const notify: Notify = (name, ...args) => liveContext.notify(name, ...args);

export const pictureFolder = (): PictureFolder =>
  new PictureFolder(join(app.getPath('temp'), 'quorvel', 'screenshots'), systemClock);

const analyses = new Analyses({
  server: bareServer,
  uploadKnowledgeScreenshot: (id, image) => knowledgeOperations.uploadScreenshot(id, image),
  hasFloatingWindow: () => getFloatingWindow() !== undefined,
  notify,
});

export const captureFlow = new CaptureFlow({
  clock: systemClock,
  notify,
  captureRegion: (region) => captureRegion(region, pictureFolder()),
  analyses,
  expectKnowledgeScreenshot: (id, sent) => knowledgeOperations.expectScreenshot(id, sent),
});

const autoTrigger = new AutoTrigger({
  clock: backgroundClock,
  prefs: () => getPrefs().screenshot,
  isFloatingVisible: () => !getOverlay() && (getFloatingWindow()?.isVisible() ?? false),
  notify,
  capture: () => startFullscreenCapture('[AutoTrigger] captureFullscreenAndAnalyze error:'),
});

/** For those who don't wait for the picture. */
export function startFullscreenCapture(failureLine = '[Screenshot] start-fullscreen error:'): void {
  // Whoever captures by hand has taken over from the countdown.
  cancelAutoTrigger();
  captureFlow.captureFullscreenAndAnalyze().catch((error) => console.error(failureLine, error));
}

export function startSelection(): void {
  cancelAutoTrigger();
  openOverlayWindow();
}

export function clearScreenshotContext(): void {
  closeOverlayWindow();
  forgetCaptureContext();
}

export const abortAllScreenshotRequests = (): void => analyses.abortAll();

export const setAutoTriggerInterviewActive = (active: boolean): void =>
  autoTrigger.setInterviewActive(active);

export const maybeAutoTrigger = (interviewerText: string): void =>
  autoTrigger.hear(interviewerText);

export const cancelAutoTrigger = (requestId?: string): void => autoTrigger.cancel(requestId);
