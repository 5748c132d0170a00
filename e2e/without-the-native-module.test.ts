import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { rmsOf } from '#shared/audio/samples';
import { CHUNK_MS, type SoundNews } from '#shared/audio/sound-page';
import { SAMPLES_PER_MS } from '#shared/audio/units';
import { INTERVIEW, type Speaker } from '../stand-ins/capture/interview';
import { INTERVIEW_FILES, readWav } from '../stand-ins/capture/recording';
import { bestMatch, coarsen, likeness } from '../stand-ins/server/recognition/matching';
import { askCore } from './ask-core';
import { startFrom } from './in-interview';
import { type Quorvel, startQuorvel } from './quorvel';
import { linesOf } from './transcript';

const { candidate: microphone = '', interviewer: speakers = '' } = INTERVIEW_FILES;

interface SentChunk {
  pcm: Int16Array;
  capturedAtMs: number;
  sentAtMs: number;
}

/** Follows what the sound page sends to the core: a stream a side, in the order of their opening. */
async function overhearSoundPage(quorvel: Quorvel, main: Page) {
  await askCore(main, 'audio:devices');
  const pages = () => main.context().pages();
  const page = await quorvel.until('its sound page', async () =>
    pages().find((one) => one.url().endsWith('/sound/index.html')),
  );
  const kept = await page.evaluateHandle(() => {
    const streams: Record<number, SentChunk[]> = {};
    const { postMessage } = MessagePort.prototype;
    MessagePort.prototype.postMessage = function (news: SoundNews) {
      postMessage.call(this, news);
      if (news.kind !== 'chunk') return;
      const capturedAtMs = Math.round(news.ts * 1000);
      streams[news.id] ??= [];
      streams[news.id]?.push({ pcm: news.pcm, capturedAtMs, sentAtMs: Date.now() });
    };
    return streams;
  });
  return {
    async hasSent(ms: number): Promise<boolean> {
      const counts = await kept.evaluate((all) => Object.values(all).map(({ length }) => length));
      return counts.filter((count) => count * CHUNK_MS > ms).length === 2;
    },
    streams: () => kept.evaluate((all) => Object.values(all)),
  };
}

/**
 * How each line of a side has arrived. Its first word alone places the file in the stream, so one
 * piece that is lost, doubled or put in leaves every line from there on unlike its original.
 */
function compareWithFile(speaker: Speaker, chunks: SentChunk[]) {
  const file = readWav(INTERVIEW_FILES[speaker]);
  const sound = Int16Array.from(chunks.flatMap(({ pcm }) => [...pcm]));
  const lines = INTERVIEW.filter((line) => line.speaker === speaker).map(({ beginMs, endMs }) => ({
    begin: beginMs * SAMPLES_PER_MS,
    said: file.subarray(beginMs * SAMPLES_PER_MS, endMs * SAMPLES_PER_MS),
  }));
  const firstAt = lines[0]?.begin ?? 0;
  const firstWord = file.subarray(firstAt, firstAt + 400 * SAMPLES_PER_MS);
  const foundAt = bestMatch(firstWord, [{ sound, coarse: coarsen(sound) }])?.position ?? 0;
  return lines.map(({ begin, said }) => {
    const at = begin + foundAt - firstAt;
    const level = rmsOf(sound.subarray(at, at + said.length)) / rmsOf(said);
    return { likeness: likeness(said, sound, at), level };
  });
}

/** All that one side has said to its end, however it was cut into sentences. */
async function finishedText(floating: Page, speaker: string): Promise<string> {
  const rows = floating.locator(`[data-speaker=${speaker}] [data-row]:not([data-row=live])`);
  return (await rows.allTextContents()).join('');
}

test('the recorded interview arrives whole through the browser’s own microphone, and becomes the same text', async () => {
  // Without the models speech is told by loudness, which doesn't depend on the machine's speed.
  const quorvel = await startQuorvel({ sound: { microphone, speakers } });
  const main = await quorvel.signIn();
  const sound = await overhearSoundPage(quorvel, main);
  const switchTo = (uid?: string) =>
    askCore(main, 'audio:switch-device', { kind: 'input', deviceUid: uid });

  const { input } = await askCore(main, 'audio:devices');
  const beganAtMs = Date.now();
  await startFrom(main, quorvel.server.url);
  // The recording begins anew with each microphone, and the loudspeakers join in once they are heard.
  expect(await switchTo(input.at(-1)?.uid)).toMatchObject({ ok: true });
  const floating = await quorvel.floatingWindow();

  for (const { endMs } of INTERVIEW) {
    await quorvel.until(`${endMs} ms of sound`, () => sound.hasSent(endMs));
  }
  const [, ofSystem = [], ofMicrophone = []] = await sound.streams();
  // Resampled twice, a sample may lie a fraction beside its place.
  const asInTheFile = { likeness: expect.closeTo(1, 1), level: expect.closeTo(1, 1) };
  expect([
    ...compareWithFile('candidate', ofMicrophone),
    ...compareWithFile('interviewer', ofSystem),
  ]).toEqual(INTERVIEW.map(() => asInTheFile));
  // No chunk was captured before the sound ahead of it could have played, or after it was sent.
  const isMistimed = ({ capturedAtMs, sentAtMs }: SentChunk, place: number) =>
    capturedAtMs < beganAtMs + place * CHUNK_MS || capturedAtMs > sentAtMs;
  expect([ofMicrophone.findIndex(isMistimed), ofSystem.findIndex(isMistimed)]).toEqual([-1, -1]);

  await expect
    .poll(() => Promise.all([finishedText(floating, 'interviewer'), finishedText(floating, 'me')]))
    .toEqual([linesOf('interviewer').join(''), linesOf('candidate').join('')]);

  expect(input.filter(({ isDefault }) => isDefault)).toHaveLength(1);
  expect([await switchTo('gone'), await switchTo(input.at(-1)?.uid)]).toMatchObject([
    { ok: false },
    { ok: true },
  ]);
});
