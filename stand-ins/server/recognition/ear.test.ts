import { expect, test } from 'vitest';
import { comfortNoiseIfDigitalSilence, mulberry32 } from '#shared/audio/comfort-noise';
import { Resampler } from '#shared/audio/resampler';
import { floatToInt16 } from '#shared/audio/samples';
import { INTERVIEW, type Speaker } from '../../capture/interview';
import { PRACTICE_ANSWERS } from '../../capture/practice';
import { INTERVIEW_FILES, Recording } from '../../capture/recording';
import { Ear } from './ear';

const recording = new Recording(INTERVIEW_FILES);
const sound = (speaker: Speaker, fromMs: number, toMs: number) =>
  recording.hear(speaker, fromMs, toMs - fromMs, 16_000);

function textOf(...stretches: Int16Array[]): string {
  const ear = new Ear();
  const words = stretches.flatMap((pcm) => {
    const bytes = Buffer.from(pcm.buffer);
    const frames = Array.from({ length: Math.ceil(bytes.length / 3200) }, (_, at) => at * 3200);
    return frames.flatMap((at) => ear.hear(bytes.subarray(at, at + 3200)));
  });
  return [...words, ...ear.finish()].map((word) => word.text + word.marks).join('');
}

test.each([
  ['interviewer', 44_100, 1],
  ['interviewer', 48_000, 0.2],
  ['candidate', 48_000, 1],
] as const)('the %s is understood through a device of %i Hz at gain %d', (speaker, rate, gain) => {
  const captured = recording.hear(speaker, 130, 45_000, rate).map((sample) => sample * gain);
  const lines = INTERVIEW.filter((line) => line.speaker === speaker);
  expect(textOf(floatToInt16(new Resampler(rate).process(captured)))).toBe(
    lines.map((line) => line.text).join(''),
  );
});

test('the answers of a practice are understood', () => {
  const heard = PRACTICE_ANSWERS.map(({ files }) =>
    textOf(new Recording(files).hear('candidate', 0, 9000, 16_000)),
  );
  expect(heard).toEqual(PRACTICE_ANSWERS.map(({ script }) => script[0]?.text));
});

test('words whose sound never came are missing', () => {
  expect(textOf(sound('candidate', 17_000, 18_700), sound('candidate', 22_000, 23_500))).toBe(
    '我会先限流，最后扩容。',
  );
});

test('a line that begins like another has its first word once, wherever the frames fall', () => {
  const texts = [0, 20, 36, 50, 70].map((ms) => textOf(sound('candidate', 39_405 + ms, 45_000)));
  expect(new Set(texts)).toEqual(new Set([INTERVIEW[7]?.text]));
});

test('silence, blips and strange sounds give no words', () => {
  const blip = sound('interviewer', 36_000, 36_100);
  const backwards = sound('interviewer', 500, 2500).reverse();
  expect(textOf(blip, new Int16Array(16_000), backwards)).toBe('');
});

test('a sender that is held up again and again is heard in one sentence, until it gives up', () => {
  const ear = new Ear();
  const hear = (pcm: Int16Array) => ear.hear(Buffer.from(pcm.buffer));
  const filler = comfortNoiseIfDigitalSilence(new Int16Array(1600), 30, mulberry32(1));
  const wait = (frames: number) => Array.from({ length: frames }, () => hear(filler)).flat();
  const words = hear(sound('candidate', 17_000, 18_000));
  let longestSilenceMs = 0;
  for (let atMs = 18_000; atMs < 22_500; atMs += 100) {
    words.push(...wait(10), ...hear(sound('candidate', atMs, atMs + 100)));
    longestSilenceMs = Math.max(longestSilenceMs, ear.silentMs);
  }
  expect(words.map((word) => word.text + word.marks).join('')).toBe(
    '我会先限流，保护数据库，再用消息队列削峰，最后',
  );
  expect(longestSilenceMs).toBeLessThan(600);
  expect(ear.receivedMs - (words.at(-1)?.endMs ?? 0)).toBeLessThan(300);

  wait(40);
  expect(ear.silentMs).toBeGreaterThan(600);
});

test('wherever a stream is parted in two, each word is heard on one side', () => {
  const parted = [30_013, 30_777, 31_950, 33_333, 34_600].map(
    (atMs) => textOf(sound('candidate', 29_000, atMs)) + textOf(sound('candidate', atMs, 35_200)),
  );
  expect(new Set(parted)).toEqual(new Set([INTERVIEW[5]?.text]));
});
