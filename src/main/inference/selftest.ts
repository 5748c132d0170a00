/*
 * Runs both speech models once through a real InferenceHost and returns their timings, or the text
 * of what went wrong. A fixed signal goes in window by window, and the probabilities that come
 * back are counted. When all have arrived, the turn question is asked and timed. The log-mel step
 * is timed apart from the worker, in this process. One time limit covers the whole run.
 */
import { LogMel8s } from '#shared/audio/log-mel';
import { upperMedian } from '#shared/audio/median';
import { SAMPLE_RATE, VAD_WINDOW_SAMPLES } from '#shared/audio/units';
import { messageOf } from '#shared/text/error-message';
import { TIMED_OUT, within } from '#shared/time/clock';
import { stopwatchMs } from '../time/system-clock';
import { InferenceHost } from './host';
import type { SupervisorOptions } from './supervisor';

const OVERALL_TIMEOUT_MS = 60_000;
const SIGNAL_SAMPLES = 2 * SAMPLE_RATE;
/**
 * Rounded down, because samples that don't fill a window would stay in the host and never get a
 * probability.
 */
const SIGNAL_WINDOWS = Math.floor(SIGNAL_SAMPLES / VAD_WINDOW_SAMPLES);

interface Figures {
  loadMs: number;
  vadP50Ms: number;
  turnMs: number;
  logMelMs: number;
  vadWindows: number;
  turnP: number;
}

type SttSelftestResult =
  ({ ok: true; arch: string } & Figures) | { ok: false; arch: string; error: string };

/**
 * For example, 3.14159 becomes 314 and then 3.14.
 */
const hundredths = (value: number) => Math.round(value * 100) / 100;

/** A second of a tone, then a second of noise that is the same on every machine. */
export function selftestSignal(): Float32Array {
  let state = 12_345;
  return Float32Array.from({ length: SIGNAL_SAMPLES }, (_, at) => {
    if (at < SAMPLE_RATE) return 0.3 * Math.sin((2 * Math.PI * 440 * at) / SAMPLE_RATE);
    // Math.imul keeps the low 32 bits and >>> 0 makes the sum unsigned, so the sequence is exact
    // integer arithmetic and the state stays below 2 ** 32. The samples then lie from -0.1 to just
    // under 0.1.
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return (state / 2 ** 32 - 0.5) * 0.2;
  });
}

export function measureLogMelP50(
  mel: Pick<LogMel8s, 'compute'>,
  signal: Float32Array,
  { warmup = 5, runs = 15, now = stopwatchMs } = {},
): number {
  // These runs aren't timed: the first calls are slower until the engine has optimised the code.
  for (let run = 0; run < warmup; run++) mel.compute(signal);
  const times = Array.from({ length: runs }, () => {
    const began = now();
    mel.compute(signal);
    return now() - began;
  });
  return upperMedian(times);
}

/** Shows that both models load and run on this machine, and how fast. Never fails. */
export async function runSttSelftest(
  options: Omit<SupervisorOptions, 'log'> & Partial<SupervisorOptions>,
): Promise<SttSelftestResult> {
  const { arch } = process;
  const windowTimes: number[] = [];
  let vadWindows = 0;
  let onAllWindows = () => {};
  // A promise runs its executor at once, so onAllWindows is the real resolver before the host
  // exists.
  const allWindows = new Promise<void>((resolve) => {
    onAllWindows = resolve;
  });
  const host = new InferenceHost({
    // Stands before the spread so that a caller's own log wins; the two listeners stand after it.
    log: () => {},
    ...options,
    onVad(_, probs) {
      vadWindows += probs.length;
      if (vadWindows >= SIGNAL_WINDOWS) onAllWindows();
    },
    // A batch of 3 windows that took 6 ms counts as one entry of 2 ms. An empty batch would divide
    // by zero.
    onVadTiming: (_, ms, windows) => windows > 0 && windowTimes.push(ms / windows),
  });

  async function measure(): Promise<Figures> {
    await host.warmUp();
    const signal = selftestSignal();
    for (let window = 0; window < SIGNAL_WINDOWS; window++) {
      const begin = window * VAD_WINDOW_SAMPLES;
      host.pushFrame('interviewer', signal.subarray(begin, begin + VAD_WINDOW_SAMPLES));
    }
    // Keeps window work still in the queue out of the turn time. If the worker is lost meanwhile,
    // this stays pending until the overall limit ends the run.
    await allWindows;
    const asked = stopwatchMs();
    const turnP = await host.turnProb('interviewer');
    const turnMs = stopwatchMs() - asked;
    if (turnP === null) throw new Error('turnProb returned null');
    return {
      loadMs: host.lastLoadMs ?? Number.NaN,
      vadP50Ms: hundredths(upperMedian(windowTimes)),
      turnMs: hundredths(turnMs),
      logMelMs: hundredths(measureLogMelP50(new LogMel8s(), signal)),
      vadWindows,
      turnP: hundredths(turnP),
    };
  }

  try {
    // The worker has as long to get ready: this limit is set first, so that it is the one told.
    const figures = await within(
      options.clock,
      OVERALL_TIMEOUT_MS,
      Promise.resolve().then(measure),
    );
    if (figures === TIMED_OUT) throw new Error(`timeout after ${OVERALL_TIMEOUT_MS}ms`);
    return { ok: true, arch, ...figures };
  } catch (error) {
    return { ok: false, arch, error: messageOf(error) };
  } finally {
    // Also needed after a timeout, when measure is still waiting and the worker may still be
    // running.
    host.dispose();
  }
}
