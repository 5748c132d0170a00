import { join } from 'node:path';
import { app, powerMonitor } from 'electron';
import { isInterviewActive } from '../activity/interview-state';
import { onInterviewTakenOver } from '../activity/interview-takeover-signal';
import { liveContext } from '../activity/live-context';
import {
  abandonPractice,
  onPracticeStateChange,
  setPracticeAbandonHandler,
  setPracticeActive,
} from '../activity/practice-state';
import { onMainWindowPutAway } from '../activity/put-away-signal';
import { onSignOut } from '../activity/sign-out-signal';
import * as audio from '../audio/index';
import { getMainWindow, onMainWindowOpened } from '../bridge/open-windows';
import { tell, tellAll } from '../bridge/tell';
import { API_BASE } from '../config/api-base';
import { fileNativeEndJournal } from '../interview/index';
import { bareServer } from '../server/index';
import { backgroundClock, steadyClock, systemClock } from '../time/system-clock';
import { PracticeEndJournal } from './end-journal';
import { PracticeMicrophone } from './microphone';
import { PracticeController } from './practice-controller';
import { registerPracticeRequests } from './requests';

/** What starting and quitting do for this area. */

export { abandonPractice, endPracticeBeforeQuit } from '../activity/practice-state';

export function registerPracticeIPC(): void {
  const root = join(app.getPath('userData'), 'practice-end-intents');
  const journal = new PracticeEndJournal({
    store: (ownerId) =>
      fileNativeEndJournal(root, { apiBase: API_BASE, ownerId }, { serverTimed: true }),
    server: bareServer,
    clock: backgroundClock,
  });
  const microphone = new PracticeMicrophone(
    { ...audio, lastCaptureErrorCode: () => audio.getAudioState().lastCaptureError?.code },
    steadyClock,
    () => tell(getMainWindow(), 'practice:turn-ended'),
  );
  const controller = new PracticeController({
    clock: steadyClock,
    wallNow: systemClock.now,
    microphone,
    journal,
    server: bareServer,
    isInterviewActive,
    setPracticeActive,
    tellExpired: (event) => tell(getMainWindow(), 'practice:expired', event),
    tellPutAway: () => tell(getMainWindow(), 'practice:put-away'),
    onAuthExpired: (errorCode) => liveContext.notifyAuthExpired(errorCode),
  });

  registerPracticeRequests(controller, microphone, journal, {
    ...audio.practiceWords,
    clock: steadyClock,
    stopListening: () => audio.setPracticeListening(false),
  });
  audio.setPracticeEventTap((...event) => microphone.hear(...event));
  onPracticeStateChange((active) => tellAll('practice:active', { active }));
  powerMonitor.on('resume', () => controller.wake());
  onInterviewTakenOver((takeover) => controller.takenOver(takeover));
  onMainWindowPutAway(() => controller.putAway());
  onMainWindowOpened((window) => window.on('show', () => controller.bringBack()));
  setPracticeAbandonHandler((reason, lastAnswer) => {
    // A page that a logout finds at work still holds an answer, which only the next login can save.
    const ending = controller.abandon(lastAnswer, reason === 'logout');
    if (ending) console.log(`[Practice] host lost (${reason}), ending session`);
    return ending;
  });
  // Whoever was signed out unasked comes back to the practice after the next login.
  onSignOut((reason) => (reason === 'logout' ? abandonPractice(reason) : controller.letGo()));
  abandonWithoutHost();
}

/** A practice lives in the main window's page, and ends with it. */
function abandonWithoutHost(): void {
  onMainWindowOpened((window) => {
    window.once('closed', () => abandonPractice('window-closed'));
    window.webContents.on('render-process-gone', () => abandonPractice('render-process-gone'));
    window.webContents.on('did-start-navigation', ({ isMainFrame, isSameDocument }) => {
      if (isMainFrame && !isSameDocument) abandonPractice('reload');
    });
  });
}
