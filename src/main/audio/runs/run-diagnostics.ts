/*
 * Collects what a live run reports about itself: a trace of audio and events in a folder of its
 * own, and lines for the console. The run calls it from its callbacks throughout, and finish
 * closes the trace at the end. Trace, sink and send counter can each be missing, so calls to them
 * are optional.
 */
import { randomUUID } from 'node:crypto';
import { isAbsolute, join } from 'node:path';
import type { SttChannel } from '#shared/audio/channel';
import type { SttCredentials } from '#shared/recognition/credentials';
import type { SttLaneEvent } from '#shared/recognition/lane-event';
import type { LaneStatus } from '#shared/recognition/status';
import type { Clock } from '#shared/time/clock';
import {
  type AudioTrace,
  createAudioTrace,
  createSttDebugSink,
  isSttDebugEnabled,
  runtimeDiagnostic,
  SendDiagnostics,
} from '../../recognition/index';
import type { RunContext } from './run';

/** The id is the server's word: it may name the folder, but not lead anywhere else. */
function traceFolder(root: string | undefined, interviewId: string): string | undefined {
  // A relative path is refused, as it would depend on the directory the app was started from.
  if (!root || !isAbsolute(root)) return undefined;
  // The id 'a/../b' becomes 'ab'. The random part keeps several runs of one interview apart.
  return join(root, `${interviewId.replace(/[^A-Za-z0-9_-]/g, '')}-${randomUUID()}`);
}

/** What a live run writes down when debugging is switched on; nothing otherwise. */
export class RunDiagnostics {
  readonly trace: AudioTrace | undefined;
  readonly debugSink: ((line: string) => void) | undefined;
  readonly #clock: Clock;
  readonly #sends: SendDiagnostics | undefined;

  constructor({ env, clock, isPackaged, interviewId }: RunContext) {
    const isOn = isSttDebugEnabled(env);
    const folder = traceFolder(env.QUORVEL_STT_TRACE_DIR, interviewId);
    this.trace = createAudioTrace(folder, isOn, clock, isPackaged);
    this.debugSink = createSttDebugSink(env, isPackaged, (line) => console.log(line));
    this.#clock = clock;
    this.#sends = isOn ? new SendDiagnostics() : undefined;
  }

  /** A keep-alive has no samples. */
  sent(channel: SttChannel, samples: number): void {
    // Not each send yields a snapshot; a line is logged only when one comes back.
    const snapshot = this.#sends?.record(channel, samples, samples === 0, this.#clock.now());
    if (snapshot) console.log(`[SttSend] ${JSON.stringify(snapshot)}`);
  }

  credentials(channel: SttChannel, credentials: SttCredentials): void {
    this.debugSink?.(
      `[SttRuntime] channel=${channel} ${JSON.stringify(runtimeDiagnostic(credentials))}`,
    );
  }

  status(channel: SttChannel, status: LaneStatus): void {
    const time = Math.round(this.#clock.now());
    this.debugSink?.(`[SttStatus] t=${time} channel=${channel} status=${status}`);
  }

  laneEvent(channel: SttChannel, event: SttLaneEvent): void {
    const { trace } = this;
    if (!trace) return;
    // Events without text leave just their type in the trace.
    if (!('text' in event)) {
      trace.event('asr', channel, { type: event.type });
      return;
    }
    const { type, sentenceKey, text, beginMs, endMs, audioSource = [] } = event;
    trace.event('asr', channel, { type, sentenceKey, text, beginMs, endMs });
    // Each span gets an entry of its own, tied to its sentence by the key; without spans there is
    // none.
    for (const span of audioSource) trace.event('asr-source', channel, { sentenceKey, span });
  }

  finish(): void {
    // Not awaited, so a failed write costs a warning but can't hold up the end of the run.
    this.trace?.finish().catch(() => console.warn('[AudioPipeline] test trace write failed'));
  }
}
