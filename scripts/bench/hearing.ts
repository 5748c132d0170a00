/*
 * Measures what listening to an interview costs, once without the models and once with them. Both
 * benches send the same recorded chunks through frontEnd; the first as fast as it can, the second
 * at the pace of real speech, since it also measures delays.
 */
import { monitorEventLoopDelay } from 'node:perf_hooks';
import { setTimeout as wait } from 'node:timers/promises';
import { LogMel8s } from '#shared/audio/log-mel';
import { upperMedian } from '#shared/audio/median';
import { parseWorkerToHost } from '../../src/main/inference/protocol';
import { measureLogMelP50, selftestSignal } from '../../src/main/inference/selftest';
import { INTERVIEW_FILES } from '../../stand-ins/capture/recording';
import type { Figure } from './figure';
import { chunksOf, forkWorker, frontEnd } from './played-interview';

const INTERVIEW_MS = 46_000;
const OF_A_CORE = '% of one core';

export function benchFrontEnd(): Figure[] {
  const chunks = chunksOf(INTERVIEW_FILES, INTERVIEW_MS);
  // The pipelines read this clock, which jumps to each chunk's end, so 46 seconds pass without
  // waiting.
  let nowMs = 0;
  const { hear } = frontEnd({ now: () => nowMs });
  const before = process.cpuUsage();
  for (const chunk of chunks) {
    nowMs = chunk.endMs;
    hear(chunk);
  }
  const { user, system } = process.cpuUsage(before);
  const what = 'both channels from captured chunk to gated frame, without the models';
  // CPU time is in microseconds. Of 46,000 ms, 460,000 µs are 460 ms, and 460,000 / 10 / 46,000
  // gives 1 percent.
  return [{ what, value: (user + system) / 10 / INTERVIEW_MS, unit: OF_A_CORE, aim: 2 }];
}

/** Takes as long as the interview does. */
export async function benchModels(): Promise<Figure[]> {
  const chunks = chunksOf(INTERVIEW_FILES, INTERVIEW_MS);
  const turns = { answeredMs: [] as number[], inWorkerMs: [] as number[] };
  let speechMs = 0;
  const { host, hear } = frontEnd(
    {
      async onInterviewerSpeech(active) {
        const asked = performance.now();
        // Only the end of speech leads to a question, and one without an answer isn't counted.
        if (active || (await host.turnProb('interviewer')) === null) return;
        turns.answeredMs.push(performance.now() - asked);
      },
    },
    {
      // The worker is the usual one, with a second listener that collects the times it reports.
      spawn() {
        const worker = forkWorker();
        worker.onMessage((raw) => {
          const message = parseWorkerToHost(raw);
          if (message?.t === 'vad') speechMs += message.ms ?? 0;
          if (message?.t === 'turn') turns.inWorkerMs.push(message.ms);
        });
        return worker;
      },
    },
  );
  // Loading the models comes before the monitor starts, so it doesn't count as a hold.
  await host.warmUp();

  // The monitor counts in nanoseconds, hence the division by 1e6 below.
  const loop = monitorEventLoopDelay({ resolution: 1 });
  loop.enable();
  const began = performance.now();
  for (const chunk of chunks) {
    // Each wait aims at a moment reckoned from the start, so small delays don't add up.
    await wait(Math.max(0, began + chunk.endMs - performance.now()));
    hear(chunk);
  }
  loop.disable();
  host.dispose();

  const featuresMs = measureLogMelP50(new LogMel8s(), selftestSignal());
  // With 30 ms in the worker and 4 for the features, the model takes 26. An answer after 34 ms
  // then counts as 8.
  const modelMs = upperMedian(turns.inWorkerMs) - featuresMs;
  return [
    {
      what: 'speech activity for both channels in the worker',
      value: (100 * speechMs) / INTERVIEW_MS,
      unit: OF_A_CORE,
      aim: 8,
    },
    {
      what: `end of turn, asked to answered, beyond the model's own ${modelMs.toFixed(0)} ms`,
      value: upperMedian(turns.answeredMs) - modelMs,
      unit: 'ms',
      aim: 15,
    },
    {
      what: 'longest hold of the event loop while both sides are heard',
      value: loop.max / 1e6,
      unit: 'ms',
      aim: 20,
    },
  ];
}
