/*
 * Builds the audio area's long-lived objects when the module is loaded and hands each the parts of
 * the application it needs. The order of the constants counts: `runs` takes `usageBook`, and
 * `pipeline` takes `runs`. What may change or is costly is passed as a function, so windows,
 * preferences, the token and the capture module are looked up when they are needed. Events for the
 * main window go through `notifyMainWindow`, which both `runs` and `pipeline` use.
 */
import { createRequire } from 'node:module';
import { app } from 'electron';
import { Signal } from '#shared/base/signal';
import { liveContext } from '../activity/live-context';
import { getMainWindow } from '../bridge/open-windows';
import { tell, tellAll } from '../bridge/tell';
import {
  getSharedInferenceHost,
  setSharedVadListener,
  warmUpSharedInferenceHost,
} from '../inference/index';
import { checkPermission, requestPermission } from '../permissions/permissions';
import { getPrefs } from '../prefs/prefs-bridge';
import { wireQuestions } from '../questions/index';
import { createSttCredentialsClient, SttController, sendSttReport } from '../recognition/index';
import { maybeAutoTrigger } from '../screenshot/index';
import { bareServer } from '../server/index';
import { backgroundClock, systemClock } from '../time/system-clock';
import { AudioPipeline } from './capture/audio-pipeline';
import { DeviceListing } from './capture/device-listing';
import { loadCapture, type ModuleCandidate, nativeModulePaths } from './capture/native-module';
import { CaptureReasons } from './capture-reasons';
import { RecognitionRuns } from './runs/recognition-runs';
import type { NotifyMainWindow, PracticeCaptureEvent } from './runs/run';
import { UsageBook } from './runs/usage-book';
import { ShellCapture } from './shell-capture/shell-capture';
import { SoundLine } from './shell-capture/sound-line';
import { openSoundWindow } from './shell-capture/sound-window';

/** The area's owners, one of each, joined to the running application. */

const { platform, env } = process;

const soundLine = new SoundLine(openSoundWindow);

/** Serves where no native module is found. */
const shellModule: ModuleCandidate = {
  path: 'the desktop shell',
  // `bind` fixes the first two constructor arguments, so this can be constructed with the
  // remaining ones alone. The null does not matter, because `new` ignores a bound `this`.
  load: () => ({ AudioCapture: ShellCapture.bind(null, soundLine, systemClock) }),
};

function moduleCandidates(): ModuleCandidate[] {
  const paths = nativeModulePaths({
    isPackaged: app.isPackaged,
    resourcesPath: process.resourcesPath,
    coreFolder: import.meta.dirname,
    env,
  });
  // An ES module has no `require` of its own. Listing the candidates loads none of them; that
  // happens in each one's `load`. The shell comes last, after the native paths.
  const load = createRequire(import.meta.url);
  return [...paths.map((path) => ({ path, load: () => load(path) })), shellModule];
}

export const practiceEvents = new Signal<PracticeCaptureEvent>(
  '[AudioPipeline] practice tap threw:',
);

const notifyMainWindow: NotifyMainWindow = (...event) => {
  // This happens for every event, whatever the mode and whether or not there is a main window.
  practiceEvents.raise(event);
  const [name, ...payload] = event;
  tell(getMainWindow(), name, ...payload);
};

export const captureReasons = new CaptureReasons(systemClock, () => {
  // Looked up at each call, because the window can be closed and opened again. Without one the
  // callback gives nothing.
  const window = getMainWindow();
  return (
    window && {
      isLoading: window.webContents.isLoadingMainFrame(),
      tell: (state) => tell(window, 'ambient:state', state),
    }
  );
});

/**
 * The token is taken out of the report and serves only to reach the server. The preference is read
 * for each report, so a change counts from the next one.
 */
export const usageBook = new UsageBook(liveContext, systemClock, ({ token, ...report }) =>
  sendSttReport({
    ...report,
    server: bareServer(token),
    latencyOptIn: getPrefs().interview.sttLatencyUpload,
    appVersion: app.getVersion() || 'unknown',
    platform,
    log: (line) => console.log(line),
  }),
);

export const runs = new RecognitionRuns(
  {
    clock: systemClock,
    backgroundClock,
    platform,
    isPackaged: app.isPackaged,
    env,
    live: liveContext,
    notifyMainWindow,
    wireQuestions,
    autoTrigger: maybeAutoTrigger,
    warmUpHost: warmUpSharedInferenceHost,
    host: getSharedInferenceHost,
    setVadListener: setSharedVadListener,
    createController: (options) => new SttController(options),
    // `getToken` reads the live context at each call, so a token that is replaced during an
    // interview is picked up. `onPaused` is left out entirely when there is none.
    credentialsFor: (interviewId, onPaused) =>
      createSttCredentialsClient({
        server: bareServer(),
        interviewId,
        getToken: () => liveContext.authToken,
        ...(onPaused && { onPaused }),
      }),
  },
  usageBook,
);

export const pipeline = new AudioPipeline({
  clock: systemClock,
  platform,
  live: liveContext,
  runs,
  notifyAllWindows: tellAll,
  notifyMainWindow,
  loadCapture: () => loadCapture(moduleCandidates()),
  checkPermission,
  requestPermission,
  onCapture: (running) => captureReasons.set('pipeline', running),
});

export const deviceListing = new DeviceListing(moduleCandidates);
