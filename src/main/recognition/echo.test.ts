/*
 * Plays two spoken lines through the whole path from captured samples to transcript, and checks
 * which of the microphone's words remain. `capture` writes each syllable's number into the
 * samples, and the played connections turn the numbers back into text. In between, `hear` passes
 * each frame through a gate and the controller, and the forwarder's events give the result.
 * Answers must come out whole and echoes as an empty string. The same words occur in both roles,
 * so timing has to tell them apart.
 */
import { describe, expect, test } from 'vitest';
import type { SttChannel } from '#shared/audio/channel';
import { DEFAULT_STREAM_GATE_CONFIG, StreamGate } from '#shared/audio/stream-gate';
import { FRAME_SAMPLES, SAMPLES_PER_MS } from '#shared/audio/units';
import type { SttProvider } from '#shared/recognition/credentials';
import type { TranscriptEvent } from '#shared/recognition/transcript-event';
import { createProviderSession } from './providers/create-session';
import { PlayedEar, playLines } from './testing/played-lines';
import { PlayedRecognition } from './testing/played-recognition';
import { TranscriptForwarder } from './transcript/forwarder';

/** Two people in a short exchange: what is the candidate's own, and what the microphone's echo? */

const FRAME_MS = 100;
const SYLLABLE_MS = 180;
/**
 * The speech flag rises late and falls late. For a line from 1000 to 1720 ms it is on for the
 * frames that end at 1300 to 2000, so the gate gets the first syllable before the flag is on.
 */
const SPEECH_ON_MS = 250;
const SPEECH_OFF_MS = 300;

interface Spoken {
  readonly text: string;
  readonly beginMs: number;
}

/**
 * Punctuation belongs to the syllable before it and takes no time, while a blank is a syllable of
 * its own: '听得到吗？' has four, or 720 ms.
 */
const syllablesOf = (text: string) => text.match(/\P{P}\p{P}*/gu) ?? [];
const endOf = ({ text, beginMs }: Spoken) => beginMs + syllablesOf(text).length * SYLLABLE_MS;

/** Each syllable is told by a sample of its own, from 1000 on. A blank is as long, and silent. */
function capture(spoken: Spoken, fromMs: number): Int16Array {
  const syllables = syllablesOf(spoken.text);
  return Int16Array.from({ length: FRAME_SAMPLES }, (_, at) => {
    // With a line that begins at 1000 ms, the sample at 1200 falls in syllable 1 and becomes 1001.
    // Before the line the number is negative and after it too high; neither finds a syllable, so
    // both give silence.
    const number = Math.floor((fromMs + at / SAMPLES_PER_MS - spoken.beginMs) / SYLLABLE_MS);
    return (syllables[number] ?? ' ') === ' ' ? 0 : 1000 + number;
  });
}

/** Gives what the transcript has of the microphone when both sides have been heard to the end. */
async function hear(
  provider: SttProvider,
  interviewer: Spoken,
  me: Spoken,
  outage?: { atMs: number; awayMs: Record<SttChannel, number> },
): Promise<string> {
  const sides = { interviewer, me };
  const lines = new Map<string, string>();
  const run: PlayedRecognition = new PlayedRecognition({
    channels: ['interviewer', 'me'],
    // `connections` and `forwarder` are declared further down because they need the run's clock.
    // These callbacks must not be called before then.
    createSession: (credentials, channel, context) =>
      createProviderSession(credentials, channel, {
        ...context,
        wsFactory: connections[channel].connect,
      }),
    onEvent: (channel, event) => forwarder.handle(channel, event),
  });
  const connectionsOf = (channel: SttChannel) => {
    const syllables = syllablesOf(sides[channel].text);
    const wordOf = (sample: number) => {
      // Undoes `capture`: 1003 finds '吗？', which splits into the word and its mark. Silence is 0,
      // finds nothing and gives no word.
      const [text = '', ...marks] = syllables[sample - 1000] ?? '';
      return text ? { text, marks: marks.join('') } : undefined;
    };
    return playLines(provider, run.clock, () => new PlayedEar(wordOf));
  };
  const connections = { interviewer: connectionsOf('interviewer'), me: connectionsOf('me') };
  const forwarder = new TranscriptForwarder({
    clock: run.clock,
    emit(event: TranscriptEvent) {
      // A sentence that comes again under its key replaces its text but keeps its place, so the
      // result has the latest wording in the order of first appearance.
      if (event.type === 'sentence' && event.speaker === 'me')
        lines.set(event.sentence.key, event.sentence.text);
    },
  });
  run.provider = provider;
  await run.start();
  await run.wait(1000);

  const gates: Record<SttChannel, StreamGate> = {
    interviewer: new StreamGate(DEFAULT_STREAM_GATE_CONFIG),
    me: new StreamGate(DEFAULT_STREAM_GATE_CONFIG),
  };
  for (
    let fromMs = 0;
    fromMs < Math.max(endOf(interviewer), endOf(me)) + 2000;
    fromMs += FRAME_MS
  ) {
    // A frame is complete only when its last sample has been captured, so time moves before the
    // frame is handed over.
    await run.wait(FRAME_MS);
    const nowMs = fromMs + FRAME_MS;
    for (const channel of ['interviewer', 'me'] as const) {
      // Compared for equality, so `atMs` must be a multiple of the frame length or the cut doesn't
      // happen. Both channels are cut, even one whose time away is 0.
      if (outage?.atMs === nowMs) connections[channel].cut(outage.awayMs[channel]);
      const spoken = sides[channel];
      const isSpeech =
        nowMs >= spoken.beginMs + SPEECH_ON_MS && nowMs < endOf(spoken) + SPEECH_OFF_MS;
      // One frame can give several pieces or none; only those marked to be sent go on.
      for (const { kind, pcm } of gates[channel].push(capture(spoken, fromMs), isSpeech, nowMs)) {
        if (kind === 'send') run.controller.send(channel, pcm);
      }
    }
  }
  // Not awaited here: the wait that follows moves the clock on, so that what is still under way
  // can finish.
  void run.controller.stop();
  await run.wait(10_000);
  return [...lines.values()].join('');
}

describe.each<SttProvider>(['stream-a', 'stream-b'])('through %s', (provider) => {
  // Each answer repeats much or all of its question, yet it is the candidate's own because it
  // begins only when the question is over.
  test.each([
    ['听得到吗？', '听得到。'],
    ['能听到我说话吗？', '能听到您说话。'],
    ['看得到屏幕吗？', '看得到屏幕。'],
    ['可以开始了吗？', '可以开始了。'],
    ['你是应届生吗？', '我是应届生。'],
    ['你在北京吗？', '我在北京。'],
    ['你用过消息队列吗？', '用过消息队列。'],
    ['带过团队吗？', '带过团队。'],
    ['是五年吗？', '是五年。'],
    ['你会写单元测试吗？', '会写单元测试。'],
    ['能接受加班吗？', '能接受加班。'],
    ['这是你负责的吗？', '这是我负责的。'],
    ['下周一可以吗？', '下周一可以。'],
    ['还在职吗？', '还在职。'],
    ['你做过支付系统吗？', '做过支付系统。'],
    ['你好。', '你好。'],
    ['好的。', '好的。'],
    ['谢谢你的时间。', '谢谢您的时间。'],
    ['那今天先到这里。', '好，那今天先到这里。'],
    ['再见。', '再见。'],
  ])('%s is answered: %s', async (question, answer) => {
    const asked = { text: question, beginMs: 1000 };
    // '好的。' lasts from 1000 to 1360 ms, so its answer begins at 1360 or 1660. The same words as an
    // echo, in the next table, begin at 1040 or 1250.
    for (const gapMs of [0, 300]) {
      const answered = { text: answer, beginMs: endOf(asked) + gapMs };
      expect([gapMs, await hear(provider, asked, answered)]).toEqual([gapMs, answer]);
    }
  });

  // An echo may lack its beginning or its end, or have a syllable misheard, as 时 for 十.
  test.each([
    ['听得到吗？', '听得到吗？'],
    ['听得到吗？', '听得到。'],
    ['好的。', '好的。'],
    ['你为什么想换工作？', '你为什么想换工作？'],
    ['你为什么想换工作？', '为什么想换工作'],
    ['如果订单量突然涨了十倍，你会怎么处理？', '如果订单量突然涨了时倍你会怎么处理'],
    ['那怎么保证同一个订单不会重复扣款？', '保证同一个订单不会重复扣款。'],
  ])('%s comes back from the loudspeakers: %s', async (said, heard) => {
    const original = { text: said, beginMs: 1000 };
    // Finds where in the original the echo sets in. '为什么想换工作' lacks one syllable, so with a delay
    // of 40 ms it begins at 1000 + 180 + 40 = 1220. Its first character must occur in the
    // original.
    const missing = syllablesOf(said).findIndex((one) => one[0] === heard[0]);
    for (const delayMs of [40, 250]) {
      const echo = { text: heard, beginMs: 1000 + missing * SYLLABLE_MS + delayMs };
      expect([delayMs, await hear(provider, original, echo)]).toEqual([delayMs, '']);
    }
  });

  // In both rows 你 is syllable 7 of the original and falls there in the echo as well: 3 + 4 in the
  // first row, 7 + 0 in the second. Only the pause before it differs, and with it where a sentence
  // may be cut.
  test.each([
    ['as one sentence of two', '好的，  你为什么离职？', 3],
    ['without the first', '你为什么离职？', 7],
  ])('an echo that is cut elsewhere is known, %s', async (_how, heard, missing) => {
    const original = { text: '好的，     你为什么离职？', beginMs: 1000 };
    for (const delayMs of [40, 250]) {
      const echo = { text: heard, beginMs: 1000 + missing * SYLLABLE_MS + delayMs };
      expect([delayMs, await hear(provider, original, echo)]).toEqual([delayMs, '']);
    }
  });

  test.each([
    ['both sides were away', { atMs: 1500, awayMs: { interviewer: 3000, me: 3000 } }],
    ['only the microphone was', { atMs: 3300, awayMs: { interviewer: 0, me: 3000 } }],
  ])('an echo is known though %s, and the answer stays', async (_how, outage) => {
    const question = { text: '你为什么想换工作？', beginMs: 1000 };
    // Echo and answer are one line, so the speech flag stays on between them. The echo runs from
    // 1100 to 2540 ms: the cut at 1500 falls inside it, the one at 3300 in the blanks before the
    // answer.
    const heard = { text: `${question.text}          因为现在的公司离家太远。`, beginMs: 1100 };
    const answer = await hear(provider, question, heard, outage);
    expect(answer).toBe('因为现在的公司离家太远。');
  });

  test('an answer that begins before the end of its question stays', async () => {
    const question = { text: '听得到吗？', beginMs: 1000 };
    // The question ends at 1720 ms and the answer begins at 1540, during its last syllable.
    // Overlap alone must not make it an echo.
    const answer = { text: '听得到。', beginMs: endOf(question) - SYLLABLE_MS };
    expect(await hear(provider, question, answer)).toBe(answer.text);
  });

  test('an answer that the interviewer repeats stays', async () => {
    const answer = { text: '做了五年。', beginMs: 1000 };
    // Here the microphone comes first, from 1000 to 1720 ms, and the interviewer follows at 1820.
    // An echo can't precede its source.
    const repeated = { text: '做了五年？', beginMs: endOf(answer) + 100 };
    expect(await hear(provider, repeated, answer)).toBe(answer.text);
  });
});
