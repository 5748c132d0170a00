import { setImmediate } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { peakOf } from '#shared/audio/samples';
import type { TranscriptEvent } from '#shared/recognition/transcript-event';
import { chunksOf, frontEnd } from '../scripts/bench/played-interview';
import { AcousticEvidence } from '../src/main/audio/evidence/acoustic-evidence';
import { EchoEvidence } from '../stand-ins/capture/echo-evidence';
import { INTERVIEW } from '../stand-ins/capture/interview';
import { INTERVIEW_FILES, type RecordingFiles } from '../stand-ins/capture/recording';
import { startInterview } from './in-interview';
import { startQuorvel } from './quorvel';

const echo = { gain: 0.2, delayMs: 40 };
/** The candidate begins to answer 1.6 s before the question has ended. */
const candidateEarlyMs = 2500;
const MICROPHONES = ['built-in-microphone', 'headset-microphone'];

test('an interview is heard on through a crash of the models and a microphone that is pulled out', async () => {
  const quorvel = await startQuorvel({ listens: true });
  const { shell } = quorvel;
  const { floating } = await startInterview(quorvel);
  const told = { sentences: [] as string[], micIssues: [] as unknown[], errors: [] as unknown[] };
  await floating.exposeFunction('note', (name: string, event: TranscriptEvent) => {
    if (name === 'audio:mic-issue') told.micIssues.push(event);
    else if (name === 'stt:error') told.errors.push(event);
    else if (event.type === 'sentence' && event.speaker === 'interviewer') {
      told.sentences.push(event.sentence.text);
    }
  });
  await floating.evaluate(`for (const name of ['stt:transcript', 'stt:error', 'audio:mic-issue'])
    appBridge.on(name, (event) => note(name, event))`);

  await shell.ask('steerSound', 'play', INTERVIEW_FILES);
  await floating.evaluate(`new Promise((speaks) => appBridge.on('audio:speaking-side', speaks))`);
  expect(await shell.ask('crashService', 'stt-inference')).toBe(true);
  for (const uid of MICROPHONES) await shell.ask('steerSound', 'unplug', uid);
  await quorvel.until('the loss', async () => told.micIssues.length === 1);
  await shell.ask('steerSound', 'plugIn', 'headset-microphone');
  await quorvel.modelsLoaded(2);

  await quorvel.until('the next question', async () => told.sentences.length === 2);
  expect(told).toEqual({
    sentences: [INTERVIEW[0]?.text, INTERVIEW[2]?.text],
    micIssues: [
      { issue: 'not-found', recovered: false },
      { issue: null, recovered: true },
    ],
    errors: [],
  });
  expect(await shell.ask('listDialogs')).toEqual([]);
});

/** Plays the first question and its answer to the real models, as fast as they go. */
async function hearFirstAnswer(files: RecordingFiles, withEvidence: boolean) {
  let nowMs = 0;
  let answered = 0;
  const now = () => nowMs;
  const sentAtMs: number[] = [];
  const { host, hear } = frontEnd(
    {
      now,
      evidence: withEvidence ? new AcousticEvidence(new EchoEvidence(), now) : undefined,
      sink: {
        send: (channel, pcm) => channel === 'me' && peakOf(pcm) > 100 && sentAtMs.push(nowMs),
        keepAlive() {},
        setSpeechActive() {},
      },
    },
    { onVadTiming: (_channel, _ms, windows) => (answered += windows) },
  );
  onTestFinished(() => host.dispose());
  await host.warmUp();
  for (const chunk of chunksOf({ ...INTERVIEW_FILES, ...files }, 11_500)) {
    nowMs = chunk.endMs;
    hear(chunk);
    while (answered < 2 * Math.floor(nowMs / 32)) await setImmediate();
  }
  return { firstAtMs: sentAtMs[0], frames: sentAtMs.length };
}

test.each([
  ['after a question from the loudspeakers', { echo }, false, 5615],
  ['into a question in the headphones', { candidateEarlyMs }, false, 3115],
  ['after one from the loudspeakers, with echo evidence', { echo }, true, 5615],
])('an answer of 5.3 s %s is sent, and nothing before it', async (_, files, evidence, beginMs) => {
  const { firstAtMs, frames } = await hearFirstAnswer(files, evidence);
  expect(firstAtMs).toBeGreaterThan(beginMs);
  expect(firstAtMs).toBeLessThan(beginMs + 700);
  expect(frames).toBeGreaterThan(evidence ? 45 : 52);
  expect(frames).toBeLessThan(57);
});
