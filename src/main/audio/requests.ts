/*
 * Connects the windows' audio requests to the pipeline and the device listing, and keeps
 * `captureReasons` informed of interviews and floating windows. A preview gives way to an
 * interview: while one is active, requests to start or stop a preview leave the pipeline alone.
 */
import * as v from 'valibot';
import { isInterviewActive, onInterviewStateChange } from '../activity/interview-state';
import { onMainWindowPutAway } from '../activity/put-away-signal';
import { answer, listen } from '../bridge/answer';
import { getFloatingWindow, onFloatingWindowOpened } from '../bridge/open-windows';
import { stopAudioPreviewIfRunning } from './index';
import { captureReasons, deviceListing, pipeline } from './owners';

const uid = v.optional(v.string());

export function registerAudioIPC(): void {
  answer('audio:devices', () => deviceListing.devices());
  answer('audio:loopback-diagnostics', () => deviceListing.loopbackDiagnostics());
  answer('audio:state', () => pipeline.state);

  answer('audio:start-preview', {
    read: [
      v.optional(v.object({ inputUid: uid, outputUid: uid, micOnly: v.optional(v.boolean()) })),
    ],
    async reply({ inputUid = '', outputUid = '', micOnly } = {}) {
      const { running, mode } = pipeline.state;
      // An interview's capture moves the meters too, and its devices are not a preview's to change.
      if ((running && mode === 'stt') || isInterviewActive()) return { ok: true };
      const devices = { inputDeviceUid: inputUid, outputDeviceUid: outputUid };
      const ok = await pipeline.start({ mode: 'preview', ...devices, micOnly });
      // The state is read anew after the start, since the one taken before it could not hold this
      // start's error.
      return { ok, error: pipeline.state.lastCaptureError };
    },
  });
  answer('audio:stop-preview', () => {
    // Also one that has failed, or is still starting.
    if (pipeline.state.mode === 'preview' && !isInterviewActive()) void pipeline.stop();
    // The answer does not wait for the stop to finish, and is the same when there was nothing to
    // stop.
    return { ok: true };
  });
  answer('audio:switch-device', {
    read: [v.object({ kind: v.picklist(['input', 'output']), deviceUid: uid })],
    unreadable: { ok: false, error: 'invalid kind' },
    reply: async ({ kind, deviceUid = '' }) => ({
      ok: await pipeline.switchDevice(kind, deviceUid),
    }),
  });

  // Putting the window away ends a preview only if it is running, and never during an interview.
  onMainWindowPutAway(stopAudioPreviewIfRunning);
}

export function registerAmbientIPC(): void {
  answer('ambient:capture-state', () => captureReasons.snapshot());
  listen('ambient:muted', { read: [v.number()], act: (seq) => captureReasons.acknowledge(seq) });

  // The listener below hears only of changes, so an interview that is already active has to be
  // entered here.
  void captureReasons.set('interview', isInterviewActive());
  onInterviewStateChange((active) => captureReasons.set('interview', active));
  onFloatingWindowOpened((window) => {
    void captureReasons.set('floating', true);
    // The next one may be there before this one has gone.
    window.once('closed', () => captureReasons.set('floating', getFloatingWindow() !== undefined));
  });
}
