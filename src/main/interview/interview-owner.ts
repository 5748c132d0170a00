import { join } from 'node:path';
import { app } from 'electron';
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
import { InterviewSlot } from './interview-slot';
import { interviewWindows } from './interview-windows';
import { NativeEndCoordinator } from './native-end-coordinator';
import { keepUnsavedRounds } from './rounds-hand-over';
import { openServerLink } from './server-link';
import { type Hearing, runEach, type Screenshots } from './surroundings';
import { UnsentRounds } from './unsent-rounds';

const hearing: Hearing = {
  stopPreview: audio.stopAudioPreviewIfRunning,
  setContext: ({ token, interviewId, knowledge }) =>
    audio.setAudioContext(token, interviewId, knowledge),
  start: ({ inputDeviceUid = '', outputDeviceUid = '' }) =>
    audio.startAudioPipeline({ mode: 'stt', inputDeviceUid, outputDeviceUid }),
  stop: audio.stopAudioPipeline,
  pause: audio.pauseSttTranscription,
  resume: audio.resumeSttTranscription,
  abort: () => audio.abortRecognition('auth-expired'),
  prepareReport: audio.prepareSttReport,
  reportSent: audio.waitForPendingSttReport,
  giveUpReport: () => audio.logLatencySummary(audio.takeSttLatency()),
};

const screenshots: Screenshots = {
  offer({ token, interviewId, knowledge }) {
    screenshot.setScreenshotContext(token, interviewId, knowledge !== undefined);
    screenshot.registerScreenshotShortcuts();
    screenshot.setAutoTriggerInterviewActive(true);
  },
  withdraw: () =>
    runEach(
      () => screenshot.setAutoTriggerInterviewActive(false),
      screenshot.unregisterScreenshotShortcuts,
      screenshot.abortAllScreenshotRequests,
    ),
  forgetLogin: screenshot.clearScreenshotContext,
};

export interface InterviewOwner {
  readonly slot: InterviewSlot;
  readonly ends: NativeEndCoordinator;
}

/** The slot for a live interview, set into the real windows, devices, files and server. */
export function makeInterviewOwner(): InterviewOwner {
  const unsent = new UnsentRounds(join(app.getPath('userData'), 'unsent-rounds'));
  const ends = new NativeEndCoordinator({
    root: join(app.getPath('userData'), 'native-end-intents'),
    apiBase: API_BASE,
    server: bareServer,
    clock: backgroundClock,
    unsent,
  });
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
    keepUnsavedRounds: (whose) => keepUnsavedRounds(whose, unsent),
    invalidateKnowledgeHistory,
    isPracticeActive,
    setInterviewActive,
    noteFinished: () => noteSessionFinished('live'),
    reportError,
  });
  return { slot, ends };
}
