/*
 * Plays a recorded interview into the application's own audio pipelines and inference host,
 * outside the desktop shell. chunksOf cuts the recording into chunks for both sides, and hear
 * pushes each into its pipeline. The host's speech probabilities come back to the pipeline of the
 * same channel.
 */
import { fork } from 'node:child_process';
import { resolve } from 'node:path';
import { MIC_SPEECH_RMS_THRESHOLD, systemSoundRms } from '#shared/audio/capture';
import {
  createLiveChannelPipelines,
  type LiveChannelOptions,
} from '../../src/main/audio/channel/live-channels';
import { InferenceHost, type InferenceHostOptions } from '../../src/main/inference/host';
import type { InferenceWorkerHandle } from '../../src/main/inference/supervisor';
import { systemClock } from '../../src/main/time/system-clock';
import { CHUNK_MS } from '../../stand-ins/capture/listening';
import { Recording, type RecordingFiles } from '../../stand-ins/capture/recording';

const DEVICE_RATE = 48_000;

export const MODELS_DIR = resolve('resources/stt-models');

/** The built worker, without a desktop shell around it. */
export function forkWorker(): InferenceWorkerHandle {
  // Advanced serialization carries typed arrays as they are, where JSON would turn them into plain
  // objects. The empty execArgv keeps the parent's Node flags from the worker.
  const child = fork(resolve('dist/main/inference-worker.js'), {
    serialization: 'advanced',
    execArgv: [],
  });
  return {
    post: (message) => child.send(message),
    onMessage: (listener) => child.on('message', listener),
    // Node gives null as the code when a signal ended the process, and the handle passes that on
    // as undefined.
    onExit: (listener) => child.once('exit', (code) => listener(code ?? undefined)),
    kill: () => child.kill(),
  };
}

/** A recording as two devices would deliver it. */
export function chunksOf(files: RecordingFiles, lengthMs: number) {
  const recording = new Recording(files);
  // A remainder shorter than a chunk is left out.
  return Array.from({ length: Math.floor(lengthMs / CHUNK_MS) }, (_, chunk) => ({
    endMs: (chunk + 1) * CHUNK_MS,
    interviewer: recording.hear('interviewer', chunk * CHUNK_MS, CHUNK_MS, DEVICE_RATE),
    me: recording.hear('candidate', chunk * CHUNK_MS, CHUNK_MS, DEVICE_RATE),
  }));
}

/** The front end of a live interview with the real models, once its host is warmed up. */
export function frontEnd(
  channels: Partial<LiveChannelOptions> = {},
  inference: Partial<InferenceHostOptions> = {},
) {
  const host = new InferenceHost({
    modelsDir: MODELS_DIR,
    clock: systemClock,
    spawn: forkWorker,
    log: (level, text) => level === 'warn' && console.warn(text),
    // The pipelines are created further down, since they need the host. This works because it is
    // looked up only when a result arrives; a call during the host's construction would throw.
    onVad: (channel, probs, dropped) => pipelines[channel].onVad(probs, dropped),
    ...inference,
  });
  // What the caller passes is spread last, here and for the host, so it replaces these defaults.
  const pipelines = createLiveChannelPipelines({
    host,
    sink: { send() {}, keepAlive() {}, setSpeechActive() {} },
    now: systemClock.now,
    log: console.warn,
    interviewerRate: DEVICE_RATE,
    meRate: DEVICE_RATE,
    interviewerRmsThreshold: systemSoundRms(process.platform),
    meRmsThreshold: MIC_SPEECH_RMS_THRESHOLD,
    ...channels,
  });
  // Both sides get the same end time, as their chunks cover the same stretch.
  function hear({ interviewer, me, endMs }: ReturnType<typeof chunksOf>[number]): void {
    pipelines.interviewer.push(interviewer, endMs);
    pipelines.me.push(me, endMs);
  }
  return { host, hear };
}
