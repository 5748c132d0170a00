/*
 * Binds the interview slot to the real audio, screenshot, window, server and file modules, so that
 * the slot and the code that ends an interview reach them only through the surroundings handed
 * over here. Two adapters translate the slot's calls for audio and screenshots. The factory then
 * builds the keeper of ends and the slot, which refer to each other: the slot writes to the
 * keeper, and the keeper waits for the slot's hand-over.
 */
import { app } from 'electron';
import type { InflightQa } from '#shared/questions/qa-save';
import { setInterviewActive } from '../activity/interview-state';
import { liveContext } from '../activity/live-context';
import { isPracticeActive } from '../activity/practice-state';
import * as audio from '../audio/index';
import { API_BASE } from '../config/api-base';
import { invalidateKnowledgeHistory } from '../knowledge/index';
import { saveInflightQAs } from '../questions/index';
import { reportError } from '../reports/report-error';
import * as screenshot from '../screenshot/index';
import { bareServer } from '../server/index';
import { noteSessionFinished } from '../statistics/index';
import { backgroundClock, steadyClock } from '../time/system-clock';
import { EndKeeper } from './end-keeper';
import { INTERVIEWS } from './interview-ends';
import { InterviewSlot } from './interview-slot';
import { interviewWindows } from './interview-windows';
import { keepUnsavedRounds } from './rounds-hand-over';
import { openServerLink } from './server-link';
import { type Hearing, runEach, type Screenshots } from './surroundings';

/**
 * Functions given by name receive the caller's arguments unchanged; that is how the keepQASaveAuth
 * option set at an end reaches the audio pipeline.
 */
const hearing: Hearing = {
  stopPreview: audio.stopAudioPreviewIfRunning,
  setContext: ({ token, interviewId, knowledge }) =>
    audio.setAudioContext(token, interviewId, knowledge),
  start: ({ inputDeviceUid = '', outputDeviceUid = '' }) =>
    audio.startAudioPipeline({ mode: 'stt', inputDeviceUid, outputDeviceUid }),
  captureError: () => audio.getAudioState().lastCaptureError,
  stop: audio.stopAudioPipeline,
  pause: audio.pauseSttTranscription,
  resume: audio.resumeSttTranscription,
  abort: () => audio.abortRecognition('auth-expired'),
  prepareReport: audio.prepareSttReport,
  // Logs the latency figures instead of preparing a report from them.
  giveUpReport: () => audio.logLatencySummary(audio.takeSttLatency()),
};

const screenshots: Screenshots = {
  // The context goes first, so a shortcut pressed as soon as it is registered already finds its
  // token and interview. Screenshots learn only whether there is knowledge, whereas audio receives
  // the knowledge itself.
  offer({ token, interviewId, knowledge }) {
    screenshot.setScreenshotContext(token, interviewId, knowledge !== undefined);
    screenshot.registerScreenshotShortcuts();
    screenshot.setAutoTriggerInterviewActive(true);
  },
  // Leaves the screenshot context in place; forgetting the login is a separate call.
  withdraw: () =>
    runEach(
      () => screenshot.setAutoTriggerInterviewActive(false),
      screenshot.unregisterScreenshotShortcuts,
      screenshot.abortAllScreenshotRequests,
    ),
  forgetLogin: screenshot.clearScreenshotContext,
};

/**
 * Use both from the same call: rounds kept at an end go into this keeper, and it is the one to be
 * asked to settle them.
 */
export interface InterviewOwner {
  readonly slot: InterviewSlot;
  readonly ends: EndKeeper<InflightQa>;
}

/** The slot for a live interview, set into the real windows, devices, files and server. */
export function makeInterviewOwner(): InterviewOwner {
  // The ready callback names slot, which is declared only further down. It must not run before
  // that declaration has, or reading the constant throws.
  const ends: EndKeeper<InflightQa> = new EndKeeper({
    kind: INTERVIEWS,
    root: app.getPath('userData'),
    apiBase: API_BASE,
    server: bareServer,
    clock: backgroundClock,
    // The end is the last that the server hears of an interview.
    ready: () => Promise.all([slot.handedOver, audio.waitForPendingSttReport()]),
  });
  // Ending takes its clock from these surroundings, so the barrier timeout runs on steadyClock,
  // while the keeper has backgroundClock.
  const slot = new InterviewSlot({
    clock: steadyClock,
    live: liveContext,
    windows: interviewWindows,
    hearing,
    screenshots,
    ends,
    linkToServer: (interviewId, token) =>
      openServerLink(bareServer(token), interviewId, (update) =>
        interviewWindows.tellFloating('interview:pairing', update),
      ),
    saveRounds: saveInflightQAs,
    keepUnsavedRounds: (whose) => keepUnsavedRounds(whose, ends),
    invalidateKnowledgeHistory,
    isPracticeActive,
    setInterviewActive,
    noteFinished: () => noteSessionFinished('live'),
    reportError,
  });
  return { slot, ends };
}
