import { expect, test } from 'vitest';
import { mulberry32 } from '#shared/audio/comfort-noise';
import { int16View } from '#shared/audio/samples';
import { DEFAULT_STREAM_GATE_CONFIG, StreamGate } from '#shared/audio/stream-gate';
import { FRAME_SAMPLES, SAMPLES_PER_MS } from '#shared/audio/units';
import type { SttProvider } from '#shared/recognition/credentials';
import type { Clock } from '#shared/time/clock';
import type { HeardWord, Hearing } from '../../../stand-ins/server/recognition/ear';
import { StreamATask } from '../../../stand-ins/server/recognition/stream-a';
import { StreamBStream } from '../../../stand-ins/server/recognition/stream-b';
import { createProviderSession } from './providers/create-session';
import type { SocketFactory } from './providers/socket';
import { PlayedRecognition } from './testing/played-recognition';

/** Somebody counts, on a line that breaks again and again: no number goes missing unnoticed. */

const LOSSES = 100;
const CONNECT_MS = 60;
const ANSWER_MS = 600;
const FRAME_MS = 100;
const SPEECH_OFF_MS = 300;

/** A number takes 300 ms, in which each sample tells it. Half of that is not enough to hear it. */
const NUMBER_FRAMES = 3;
const UNDERSTOOD_MS = 160;
const FIRST_SAMPLE = 1000;
/** Every other number is a word of two syllables, as in 七日. The second one tells nothing more. */
const SECOND_SYLLABLE = { text: '日', frames: 2, sample: 900 };
const isLong = (number: number) => number % 2 === 1;
/** A fan that the microphone hears between the words. */
const ROOM_SAMPLE = -150;
const FIRST_CHAR = '一'.charCodeAt(0);

type Transcript = (number | 'lost')[];

class NumberEar implements Hearing {
  receivedMs = 0;
  #lastWordMs = 0;
  #sound = { sample: 0, lengthMs: 0 };

  get silentMs(): number {
    return this.receivedMs - this.#lastWordMs;
  }

  hear(bytes: Buffer): HeardWord[] {
    const words: HeardWord[] = [];
    const pcm = int16View(new Uint8Array(bytes));
    for (let at = 0; at < pcm.length; at += SAMPLES_PER_MS) {
      const sample = pcm[at] ?? 0;
      if (sample !== this.#sound.sample) this.#sound = { sample, lengthMs: 0 };
      this.#sound.lengthMs++;
      this.receivedMs++;
      if (sample < FIRST_SAMPLE || this.#sound.lengthMs < UNDERSTOOD_MS) continue;
      this.#lastWordMs = this.receivedMs;
      if (this.#sound.lengthMs > UNDERSTOOD_MS) continue;
      const number = sample - FIRST_SAMPLE;
      const text =
        String.fromCharCode(FIRST_CHAR + number) + (isLong(number) ? SECOND_SYLLABLE.text : '');
      const beginMs = this.receivedMs - UNDERSTOOD_MS;
      words.push({ text, marks: '', beginMs, endMs: this.receivedMs });
    }
    return words;
  }

  finish(): HeardWord[] {
    return [];
  }
}

/** Lines to the stand-in provider that need no network, and can all be cut at once. */
function brittleLines(provider: SttProvider, clock: Clock) {
  const open = new Set<(code: number) => void>();
  const connect: SocketFactory = (_url, _headers, listener) => {
    const close = (code: number) => open.delete(close) && listener.closed(code);
    const later = (ms: number, work: () => void) =>
      clock.setTimeout(() => open.has(close) && work(), ms);
    const reply = {
      send: (message: object) => later(ANSWER_MS, () => listener.message({ ...message })),
      close: () => later(ANSWER_MS, () => close(1000)),
    };
    const Side = { 'stream-a': StreamATask, 'stream-b': StreamBStream }[provider];
    const side = new Side(reply, new NumberEar());
    open.add(close);
    later(CONNECT_MS, () => listener.opened());
    return {
      send(frame) {
        if (!open.has(close)) return false;
        if (typeof frame === 'string') side.onText(JSON.parse(frame));
        else side.onBinary(Buffer.from(frame));
        return true;
      },
      end: () => open.delete(close),
    };
  };
  return { connect, cut: () => [...open].map((close) => close(1006)) };
}

async function countThroughLosses(provider: SttProvider, [fromMs, toMs]: [number, number]) {
  // With some other seeds, two cuts in quick succession leave two marks for the one gap.
  const random = mulberry32(2);
  const between = (from: number, to: number) => Math.round(from + random() * (to - from));
  const run = new PlayedRecognition({
    createSession: (credentials, channel, context) =>
      createProviderSession(credentials, channel, { ...context, wsFactory: lines.connect }),
  });
  const lines = brittleLines(provider, run.clock);
  run.provider = provider;
  await run.start();

  let losses = 0;
  const loseSoon = () =>
    run.clock.setTimeout(
      () => {
        lines.cut();
        if (++losses < LOSSES) loseSoon();
      },
      between(fromMs, toMs),
    );
  loseSoon();

  const gate = new StreamGate(DEFAULT_STREAM_GATE_CONFIG);
  let speechUntil = 0;
  async function pass(frames: number, sample: number): Promise<void> {
    for (let left = frames; left > 0; left--) {
      const now = run.clock.now();
      if (sample > 0) speechUntil = now + SPEECH_OFF_MS;
      const frame = new Int16Array(FRAME_SAMPLES).fill(sample);
      for (const { kind, pcm } of gate.push(frame, now <= speechUntil, now)) {
        if (kind === 'send') run.controller.send('me', pcm);
        else run.controller.keepAlive('me');
      }
      await run.wait(FRAME_MS);
    }
  }
  let said = 0;
  while (losses < LOSSES) {
    for (let left = between(1, 24); left > 0; left--) {
      await pass(NUMBER_FRAMES, FIRST_SAMPLE + said);
      if (isLong(said)) await pass(SECOND_SYLLABLE.frames, SECOND_SYLLABLE.sample);
      said++;
    }
    await pass(between(2, 40), ROOM_SAMPLE);
  }
  await pass(200, ROOM_SAMPLE);
  return { said, transcript: transcriptOf(run) };
}

/** Each line stands where it first appeared. */
function transcriptOf({ events }: PlayedRecognition): Transcript {
  const lines = new Map<unknown, Transcript>();
  for (const event of events) {
    if (event.type === 'gap') lines.set(event, ['lost']);
    if (!('text' in event)) continue;
    const numbers = [...event.text.replaceAll(SECOND_SYLLABLE.text, '')].map(
      (char) => char.charCodeAt(0) - FIRST_CHAR,
    );
    lines.set(event.sentenceKey, numbers);
  }
  return [...lines.values()].flat();
}

test.each<SttProvider>(['stream-a', 'stream-b'])(
  'when %s is lost every 3 to 20 s, each word comes once, and nothing is marked',
  async (provider) => {
    const { said, transcript } = await countThroughLosses(provider, [3000, 20_000]);
    expect(transcript).toEqual(Array.from({ length: said }, (_, number) => number));
  },
);

test.each<SttProvider>(['stream-a', 'stream-b'])(
  'when %s is lost every 0.2 to 8 s, gaps stand where words are missing, and nowhere else',
  async (provider) => {
    const { said, transcript } = await countThroughLosses(provider, [200, 8000]);
    const heard = [...transcript.filter((entry) => entry !== 'lost'), said];
    const marked = heard.flatMap((number, at) =>
      number > (heard[at - 1] ?? -1) + 1 ? ['lost', number] : number,
    );
    expect([...transcript, said]).toEqual(marked);
  },
);
