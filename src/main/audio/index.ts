import type { AudioState } from '#shared/audio/capture';
import { isInterviewActive } from '../activity/interview-state';
import { type AudioStopOptions, type LiveContext, liveContext } from '../activity/live-context';
import { getSharedInferenceHost } from '../inference/index';
import type { SttAbortKind } from '../recognition/index';
import type { AudioStartConfig } from './capture/audio-pipeline';
import { deviceListing, pipeline, practiceEvents, runs, usageBook } from './owners';
import type { PracticeCaptureEvent } from './runs/run';

export { logLatencySummary } from './runs/usage-book';
export type { PracticeCaptureEvent };

/** Comes before a start for an interview or a practice. */
export const setAudioContext: LiveContext['set'] = (...context) => liveContext.set(...context);

/** Whoever gets false for an interview or a practice stops the pipeline afterwards. */
export const startAudioPipeline = (config?: AudioStartConfig): Promise<boolean> =>
  pipeline.start(config);

/** Completes when the last recognised words have been sent to their window. */
export const stopAudioPipeline = (options?: AudioStopOptions): Promise<void> =>
  pipeline.stop(options);

export const getAudioState = (): AudioState => pipeline.state;

export function stopAudioPreviewIfRunning(): boolean {
  const { running, mode } = pipeline.state;
  const stops = running && mode === 'preview' && !isInterviewActive();
  if (stops) void pipeline.stop();
  return stops;
}

export const inputDeviceCount = (): Promise<number | null> => deviceListing.count('input');
export const outputDeviceCount = (): Promise<number | null> => deviceListing.count('output');

export const pauseSttTranscription = (): void => runs.pause();
export const resumeSttTranscription = (): void => runs.resume();
export const abortRecognition = (reason: SttAbortKind): void => runs.abort(reason);

export function setSttPausedRecovery(recover: (() => Promise<void>) | null): void {
  runs.pausedRecovery = recover;
}

/** Before the stop; what it gives is called after the stop. */
export const prepareSttReport = (interviewId: string, options?: { skipIfEmpty?: boolean }) =>
  usageBook.prepareReport(interviewId, options);
export const waitForPendingSttReport = (): Promise<void> => usageBook.waitForPendingReport();
export const takeSttLatency = () => usageBook.takeLatency();

/** The tap gets each event of a practice's capture before the main window does. */
export const setPracticeEventTap = (tap: (...event: PracticeCaptureEvent) => void) =>
  practiceEvents.on((event) => tap(...event));

export const setPracticeListening = (on: boolean): void => pipeline.setPracticeListening(on);

const practiceRuns = () => {
  const { running, mode } = pipeline.state;
  return running && mode === 'practice' ? runs : undefined;
};

/** The last words of a practice's answer: from a microphone that is on, and from one that was closed. */
export const practiceWords = {
  areDue: (): boolean => practiceRuns()?.owesWords ?? false,
  giveUp: (): void => practiceRuns()?.giveUpWords(),
  settled: (): Promise<void> => usageBook.settled(),
};

export async function requestPracticeTurnProb(): Promise<number | null> {
  return practiceRuns() ? getSharedInferenceHost().turnProb('me') : null;
}
