/*
 * Checks what is heard of a recorded interview, with the real models. One test plays it to the
 * whole application and breaks the models and the microphone on the way. The others feed the front
 * end directly: `sentOf` moves a clock of its own from chunk to chunk and collects what would be
 * sent, and `hearFirstAnswer` turns that back into words and times. The last one runs the
 * self-test.
 */
import { expect, onTestFinished, test } from 'vitest';
import type { SttChannel } from '#shared/audio/channel';
import { peakOf } from '#shared/audio/samples';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { chunksOf, forkWorker, frontEnd, MODELS_DIR } from '../scripts/bench/played-interview';
import { AcousticEvidence } from '../src/main/audio/evidence/acoustic-evidence';
import { runSttSelftest } from '../src/main/inference/selftest';
import { bytesOf } from '../src/main/recognition/audio-queue';
import { EchoEvidence } from '../stand-ins/capture/echo-evidence';
import { INTERVIEW, type SpokenLine } from '../stand-ins/capture/interview';
import { INTERVIEW_FILES, type RecordingFiles } from '../stand-ins/capture/recording';
import { Ear } from '../stand-ins/server/recognition/ear';
import { startInterview } from './in-interview';
import { startQuorvel } from './quorvel';
import { followTranscript } from './transcript';

const [QUESTION, ANSWER, NEXT_QUESTION] = INTERVIEW as [SpokenLine, SpokenLine, SpokenLine];
const echo = { gain: 0.2, delayMs: 40 };
/** The candidate begins to answer 1.6 s before the question has ended. */
const candidateEarlyMs = 2500;

test('an interview is heard on through a crash of the models and a microphone that is pulled out', async () => {
  const quorvel = await startQuorvel({ listens: true });
  const { shell } = quorvel;
  // The headset is missing from the start, so that plugging it in later offers a microphone to
  // change to once the built-in one is gone.
  await shell.ask('steerSound', 'unplug', 'headset-microphone');
  const { floating } = await startInterview(quorvel);
  const heard = await followTranscript(floating);
  const say = (only: SpokenLine) => shell.ask('steerSound', 'play', { ...INTERVIEW_FILES, only });
  const told: unknown[] = [];
  // The page must know `note` before the listeners below can call it.
  await floating.exposeFunction('note', (event: unknown) => void told.push(event));
  await floating.evaluate(`for (const name of ['stt:error', 'audio:mic-issue'])
    appBridge.on(name, (event) => note(event))`);

  await say(QUESTION);
  // Waiting for a partial text makes the crash fall into the question while it is being
  // recognized.
  await quorvel.until('the first words', async () => heard.partial !== '');
  expect(await shell.ask('crashService', 'stt-inference')).toBe(true);
  await shell.ask('steerSound', 'unplug', 'built-in-microphone');
  await quorvel.until('the loss', async () => told.length > 0 && heard.interviewer.length > 0);

  await shell.ask('steerSound', 'plugIn', 'headset-microphone');
  await quorvel.until('the other microphone', async () => told.length > 1);
  // The models load a second time after the crash. The answer is played only then, to models that
  // are ready.
  await quorvel.modelsLoaded(2);
  await say(ANSWER);
  await quorvel.until('the answer', async () => heard.me.length > 0);

  // One entry for each speaker: the crash may neither lose the question nor make it appear twice.
  expect(heard).toMatchObject({ interviewer: [QUESTION.text], me: [ANSWER.text] });
  expect(told).toEqual([
    { issue: 'not-found', recovered: false },
    { issue: null, recovered: true },
  ]);
  expect(await shell.ask('listDialogs')).toEqual([]);
});

/**
 * Plays sound to the real models, and gives what is sent of one channel. Whether the microphone
 * hears an echo is a matter of milliseconds, so here time waits for the models.
 */
async function sentOf(
  wanted: SttChannel,
  chunks: ReturnType<typeof chunksOf>,
  withEvidence = false,
) {
  // This is the only time that the front end sees. It stands still while the models work, so a
  // slow machine gets the same result as a fast one.
  let nowMs = 0;
  let answered = 0;
  let onAnswer = () => {};
  const now = () => nowMs;
  const sent: { atMs: number; pcm: Int16Array }[] = [];
  const { host, hear } = frontEnd(
    {
      now,
      evidence: withEvidence ? new AcousticEvidence(new EchoEvidence(), now) : undefined,
      sink: {
        send: (channel, pcm) => channel === wanted && sent.push({ atMs: nowMs, pcm }),
        keepAlive() {},
        setSpeechActive() {},
      },
    },
    {
      // Counts the windows of both channels together, which is why the loop below expects twice
      // the number of one channel.
      onVadTiming(_channel, _ms, windows) {
        answered += windows;
        onAnswer();
      },
    },
  );
  onTestFinished(() => host.dispose());
  await host.warmUp();
  for (const chunk of chunks) {
    nowMs = chunk.endMs;
    hear(chunk);
    // By 100 ms each channel has floor(100 / 32) = 3 full windows, so the next chunk waits until 6
    // are answered. Without this, sound would run ahead of the decisions about it.
    while (answered < 2 * Math.floor(nowMs / 32)) {
      // Nothing is awaited between the check and the setting of `onAnswer`, so no answer can slip
      // through in between. Each one only wakes the loop, which then counts again.
      await new Promise<void>((resolve) => (onAnswer = resolve));
    }
  }
  return sent;
}

/** The first answer, with the questions around it. */
async function hearFirstAnswer(files: RecordingFiles, withEvidence: boolean) {
  // The sound runs 2 s into the next question, so that a leak of it into the candidate's channel
  // would show.
  const chunks = chunksOf({ ...INTERVIEW_FILES, ...files }, NEXT_QUESTION.beginMs + 2000);
  const sent = await sentOf('me', chunks, withEvidence);
  const ear = new Ear();
  const words = sent.flatMap(({ pcm }) => ear.hear(bytesOf(pcm)));
  // Near-silent frames count neither for the beginning nor for the length, though the ear above
  // has heard them too.
  const audible = sent.filter(({ pcm }) => peakOf(pcm) > 100);
  return {
    text: words.map((word) => word.text + word.marks).join(''),
    firstAtMs: audible[0]?.atMs,
    frames: audible.length,
  };
}

// The last number is where the answer begins. Starting 2500 ms early moves it from 5615 to 3115.
test.each([
  ['between questions from the loudspeakers', { echo }, false, 5615],
  ['into a question in the headphones', { candidateEarlyMs }, false, 3115],
  ['between those from the loudspeakers, with echo evidence', { echo }, true, 5615],
])('an answer of 5.3 s %s is sent, and nothing else', async (_, files, evidence, beginMs) => {
  const { text, firstAtMs, frames } = await hearFirstAnswer(files, evidence);
  expect(text).toBe(ANSWER.text);
  expect(firstAtMs).toBeGreaterThan(beginMs);
  expect(firstAtMs).toBeLessThan(beginMs + 700);
  // Too few frames mean a clipped answer, too many that something else was sent. With echo
  // evidence 46 are enough, otherwise it takes 53.
  expect(frames).toBeGreaterThan(evidence ? 45 : 52);
  expect(frames).toBeLessThan(57);
});

test('a question of 4 s is sent whole while the headphones are turned far down', async () => {
  // Only the interviewer's channel gets quieter: a sample of 10000 becomes 40, and one of 100
  // becomes 0.
  const chunks = chunksOf(INTERVIEW_FILES, QUESTION.endMs + 2000).map((chunk) => ({
    ...chunk,
    interviewer: chunk.interviewer.map((sample) => Math.round(sample / 250)),
  }));
  const sent = await sentOf('interviewer', chunks);
  // If nothing was sent, the time is undefined and the comparison fails as well.
  expect(sent[0]?.atMs).toBeLessThan(QUESTION.beginMs + 500);
  expect(sent.length).toBeGreaterThan(52);
});

test('the self-test passes with the real models', async () => {
  // It rightly fails a machine that is slow, so here its limits are on a clock that stands still.
  const clock = new FakeClock();
  const result = await runSttSelftest({ modelsDir: MODELS_DIR, clock, spawn: forkWorker });
  expect(result).toMatchObject({ ok: true, vadWindows: 62 });
  // JSON writes NaN and Infinity as null, so this also catches a measurement that isn't a finite
  // number.
  expect(JSON.stringify(result)).not.toContain('null');
});
