/*
 * Connects the callbacks of a capture object with the windows and with recognition. Levels go to
 * the windows, while sound chunks pass a common handler that drops them unless their side is open,
 * and otherwise pushes them to the pipeline of that side's channel. One function listens to
 * microphone and output, the other to the microphone alone, for a practice.
 */
import type { DeviceKind } from '#shared/audio/capture';
import {
  createLevelThrottle,
  micLevelFromRms,
  PRACTICE_LEVEL_INTERVAL_MS,
} from '#shared/audio/practice-capture';
import { int16View, rmsOf } from '#shared/audio/samples';
import type { Clock } from '#shared/time/clock';
import { type CaptureContext, CHANNEL_OF } from './context';
import type { CaptureDevices } from './devices';

/** Often enough to see in a log when a side fell silent. */
const HEARTBEAT_MS = 5000;

/** Gathers levels, and hands them over every few seconds. */
function heartbeat(clock: Clock, report: (levels: number[]) => void): (level: number) => void {
  const levels: number[] = [];
  let reportedAt = clock.now();
  return (level) => {
    levels.push(level);
    // The time is looked at only when a level arrives, so a side that gives none writes no lines
    // at all.
    if (clock.now() - reportedAt <= HEARTBEAT_MS) return;
    reportedAt = clock.now();
    // `splice(0)` hands the levels over and empties the array in one step. The newest level is
    // among them, so a report never gets an empty list, for which the mean would be NaN.
    report(levels.splice(0));
  };
}

/** Hands a side's chunks to whatever run there is. In a preview there is none. */
function chunksOf(
  { runs }: CaptureContext,
  devices: CaptureDevices,
  kind: DeviceKind,
  prepare = (pcm: Int16Array) => pcm,
) {
  return (buffer: Uint8Array, ts: number | undefined) => {
    if (!devices.isOpen(kind)) return;
    // Noted before a pipeline is looked for, so that a preview, which has none, still knows
    // whether its device is alive.
    devices.noteChunk(kind);
    const pcm = prepare(int16View(buffer));
    // The pipeline is looked up anew for each chunk, so recognition can begin or end without
    // registering the callbacks again. A `ts` of 1.5 is passed on as 1500.
    runs.pipelineOf(CHANNEL_OF[kind])?.push(pcm, typeof ts === 'number' ? ts * 1000 : undefined);
  };
}

export function listenToBothSides(context: CaptureContext, devices: CaptureDevices): void {
  const { clock, runs, notifyAllWindows } = context;
  const { capture } = devices;
  const speech = (kind: DeviceKind) => runs.pipelineOf(CHANNEL_OF[kind])?.speechActive ?? false;
  const noteMic = heartbeat(clock, (volumes) => {
    const peak = Math.max(...volumes).toFixed(4);
    console.log(`[AudioPipeline] mic heartbeat · peakVol(5s)=${peak} speech=${speech('input')}`);
  });
  const noteOutput = heartbeat(clock, (levels) => {
    const mean = (levels.reduce((sum, level) => sum + level, 0) / levels.length).toFixed(5);
    console.log(
      `[AudioPipeline] heartbeat · frames=${levels.length}/5s avgRms=${mean} speech=${speech('output')}`,
    );
  });

  capture.onInputLevel((rms, ts) => notifyAllWindows('audio:input-level', { rms, ts }));
  capture.onOutputLevel((rms, ts) => notifyAllWindows('audio:output-level', { rms, ts }));
  // The microphone's volume comes with its status events, while the output's level is worked out
  // from the chunks themselves.
  capture.onMicStatus(({ volume }) => devices.isOpen('input') && noteMic(volume));
  capture.onMicAudioData(chunksOf(context, devices, 'input'));
  capture.onAudioData(
    chunksOf(context, devices, 'output', (pcm) => {
      // Measured for the log only; the samples go on unchanged, and the heartbeat runs in a
      // preview too.
      noteOutput(rmsOf(pcm));
      return pcm;
    }),
  );
}

/**
 * `practiceListening` is read for each chunk, so a change takes effect with the next one. While it
 * is off, a chunk of 480 samples becomes 480 zeros, and the levels are still shown.
 */
export function listenToPractice(context: CaptureContext, devices: CaptureDevices): void {
  const { clock, status, notifyAllWindows, notifyMainWindow } = context;
  const isDue = createLevelThrottle(PRACTICE_LEVEL_INTERVAL_MS);
  devices.capture.onInputLevel((rms, ts) => {
    notifyAllWindows('audio:input-level', { rms, ts });
    // All windows get each raw level, but the main window gets a converted one, and only as often
    // as the throttle allows.
    if (isDue(clock.now())) notifyMainWindow('practice:mic-level', { level: micLevelFromRms(rms) });
  });
  // Silence, not nothing: the last sentence has to end, and the connection to be kept alive.
  devices.capture.onMicAudioData(
    chunksOf(context, devices, 'input', (pcm) =>
      status.practiceListening ? pcm : new Int16Array(pcm.length),
    ),
  );
}
