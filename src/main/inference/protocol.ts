import * as v from 'valibot';
import { STT_CHANNELS } from '#shared/audio/channel';
import { VAD_WINDOW_SAMPLES } from '#shared/audio/units';

/** What the core and its worker say to each other. Each side ignores what it can't read. */

/** The beginning of the one error after which a worker is of no use. */
export const INIT_FAILED = 'init failed';

const ch = v.picklist(STT_CHANNELS);
const count = v.pipe(v.number(), v.integer(), v.minValue(0));
const duration = v.pipe(v.number(), v.finite(), v.minValue(0));
const reals = v.custom<Float32Array>((value) => value instanceof Float32Array);
const wholeWindows = v.pipe(
  reals,
  v.check(({ length }) => length > 0 && length % VAD_WINDOW_SAMPLES === 0),
);

const hostToWorker = v.variant('t', [
  v.object({
    t: v.literal('init'),
    modelsDir: v.pipe(v.string(), v.nonEmpty()),
    channels: v.pipe(v.array(ch), v.nonEmpty()),
  }),
  v.object({ t: v.literal('frame'), ch, seq: count, pcm: wholeWindows }),
  v.object({ t: v.literal('turn'), ch, reqId: count }),
  v.object({ t: v.literal('reset'), ch }),
]);

const workerToHost = v.variant('t', [
  v.object({ t: v.literal('ready'), loadMs: duration, backend: v.literal('wasm') }),
  v.object({
    t: v.literal('vad'),
    ch,
    seq: count,
    probs: reals,
    /** Samples of the channel that will get no probability, since its last answer. */
    dropped: v.optional(count),
    ms: v.optional(duration),
  }),
  v.object({
    t: v.literal('turn'),
    ch,
    reqId: count,
    p: v.pipe(v.number(), v.minValue(0), v.maxValue(1)),
    ms: duration,
  }),
  v.object({ t: v.literal('error'), message: v.string(), reqId: v.optional(count) }),
]);

export type HostToWorkerMessage = v.InferOutput<typeof hostToWorker>;
export type WorkerToHostMessage = v.InferOutput<typeof workerToHost>;

export function parseHostToWorker(raw: unknown): HostToWorkerMessage | undefined {
  const read = v.safeParse(hostToWorker, raw);
  return read.success ? read.output : undefined;
}

export function parseWorkerToHost(raw: unknown): WorkerToHostMessage | undefined {
  const read = v.safeParse(workerToHost, raw);
  return read.success ? read.output : undefined;
}
