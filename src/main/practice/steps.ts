/*
 * Builds the keeper of ends, the microphone and the controller, in that order since each
 * controller needs the other two, and wires them to the application's signals. Sleep, takeover,
 * sign-out and the window's fate flow into the controller; expiry and put-away flow back to the
 * main window's page. The two functions for quitting reach the same controller through a module
 * variable and do nothing while it is unset.
 */
import { app, powerMonitor } from 'electron';
import { isInterviewActive } from '../activity/interview-state';
import { onInterviewTakenOver } from '../activity/interview-takeover-signal';
import { liveContext } from '../activity/live-context';
import { onPracticeStateChange, setPracticeActive } from '../activity/practice-state';
import { onMainWindowPutAway } from '../activity/put-away-signal';
import { onSignOut } from '../activity/sign-out-signal';
import * as audio from '../audio/index';
import { getMainWindow, onMainWindowOpened } from '../bridge/open-windows';
import { tell, tellAll } from '../bridge/tell';
import { API_BASE } from '../config/api-base';
import { EndKeeper } from '../interview/index';
import { bareServer } from '../server/index';
import { backgroundClock, steadyClock, systemClock } from '../time/system-clock';
import { PracticeMicrophone } from './microphone';
import { PracticeController } from './practice-controller';
import { PRACTICES } from './practice-ends';
import { registerPracticeRequests } from './requests';

/** What starting and quitting do for this area. */

/** None when the start of the application has failed before this area's step. */
let controller: PracticeController | undefined;

/**
 * Waits a limited time for the server. Whether it was reached is not passed on.
 */
export async function endPracticeBeforeQuit(): Promise<void> {
  await controller?.endBeforeQuit();
}

/**
 * Nothing to await: the end is recorded by the time this returns, which suits a process about to
 * stop.
 */
export function recordPracticeEnd(): void {
  controller?.recordEnd();
}

export function registerPracticeIPC(): void {
  const ends = new EndKeeper({
    kind: PRACTICES,
    root: app.getPath('userData'),
    apiBase: API_BASE,
    server: bareServer,
    clock: backgroundClock,
  });
  // The error code is read when asked for, not now, so it is the latest one.
  const microphone = new PracticeMicrophone(
    { ...audio, lastCaptureErrorCode: () => audio.getAudioState().lastCaptureError?.code },
    steadyClock,
    () => tell(getMainWindow(), 'practice:turn-ended'),
  );
  const practice = new PracticeController({
    clock: steadyClock,
    wallNow: systemClock.now,
    microphone,
    ends,
    server: bareServer,
    isInterviewActive,
    setPracticeActive,
    tellExpired: (event) => tell(getMainWindow(), 'practice:expired', event),
    tellPutAway: () => tell(getMainWindow(), 'practice:put-away'),
    onAuthExpired: (errorCode) => liveContext.notifyAuthExpired(errorCode),
  });
  // Set before any signal is connected, so quitting finds the controller as soon as a practice can
  // begin.
  controller = practice;

  registerPracticeRequests(practice, microphone, ends, {
    ...audio.practiceWords,
    clock: steadyClock,
    stopListening: () => audio.setPracticeListening(false),
  });
  audio.setPracticeEventTap((...event) => microphone.hear(...event));
  onPracticeStateChange((active) => tellAll('practice:active', { active }));
  powerMonitor.on('resume', () => practice.wake());
  onInterviewTakenOver((takeover) => practice.takenOver(takeover));
  onMainWindowPutAway(() => practice.putAway());
  // Attached to each main window that opens, since a listener goes with its window.
  onMainWindowOpened((window) => window.on('show', () => practice.bringBack()));
  // Whoever was signed out unasked comes back to the practice after the next login.
  onSignOut((reason) => (reason === 'logout' ? practice.askPage() : practice.letGo()));
  // Without a running practice abandon() returns undefined, and nothing is logged. A crash
  // followed by closing the window therefore ends the practice once.
  abandonWithoutHost((reason) => {
    if (practice.abandon()) console.log(`[Practice] host lost (${reason}), ending session`);
  });
}

/** A practice lives in the main window's page, and ends with it. */
function abandonWithoutHost(abandon: (reason: string) => void): void {
  onMainWindowOpened((window) => {
    window.once('closed', () => abandon('window-closed'));
    window.webContents.on('render-process-gone', () => abandon('render-process-gone'));
    // Moves within the document and in subframes leave the page alive. Only a new document in the
    // main frame takes the practice's page away.
    window.webContents.on('did-start-navigation', ({ isMainFrame, isSameDocument }) => {
      if (isMainFrame && !isSameDocument) abandon('reload');
    });
  });
}
