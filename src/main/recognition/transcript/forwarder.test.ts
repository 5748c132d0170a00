/*
 * Plays lane results into a forwarder on a fake clock, and compares the events that it emits. Time
 * moves only when a test advances the clock, so holds and windows can be checked to the
 * millisecond. The candidate's lines are read as short strings, in which «» closes a live line
 * without showing text. Evidence options are passed per test; without them, words and times alone
 * decide what is echo.
 */
import { describe, expect, test } from 'vitest';
import type { AudioSourceSpan } from '#shared/audio/audio-source-ledger';
import type { SttChannel } from '#shared/audio/channel';
import type { LaneSentence } from '#shared/recognition/lane-event';
import type { TranscriptEvent } from '#shared/recognition/transcript-event';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { type SourceEvidenceOptions, TranscriptForwarder } from './forwarder';

/**
 * Eight characters, and the numbers below count on it: at 1600 samples each, the question ends at
 * sample 12,800.
 */
const QUESTION = '你为什么想换工作';

/** Captured audio from sample 0 on. */
const captured = (samples: number): AudioSourceSpan[] => {
  const range = { beginSample: 0, endSample: samples };
  // At 16 samples per millisecond, sample 0 was captured at 9000 ms, and 24,000 samples end at
  // 10,500 ms.
  const origin = { sourceEpoch: 1, ...range, capturedEndMs: 9000 + samples / 16 };
  return [{ ...range, kind: 'captured', origin }];
};

/** A word for each character, 100 ms apart; the last `unknown` have no time. */
const traced = (text: string, unknown = 0): Partial<LaneSentence> => ({
  wordStarts: [...text].map((char, at) => ({
    text: char,
    beginSample: at < text.length - unknown ? at * 1600 : null,
  })),
  wordOnsetSource: captured(text.length * 1600),
  audioSource: captured(24_000),
});

function describeEvent(event: TranscriptEvent): string {
  if (event.type === 'partial') return `${event.key} ${event.text}…`;
  if (event.type === 'sentence') return `${event.sentence.key} «${event.sentence.text}»`;
  // A gap without a reason would end in a space, hence the trim. Other kinds of event become an
  // empty line.
  return event.type === 'mark' ? `gap ${event.seconds} ${event.reason ?? ''}`.trim() : '';
}

function transcript(evidence: SourceEvidenceOptions = {}) {
  const clock = new FakeClock();
  const events: TranscriptEvent[] = [];
  const forwarder = new TranscriptForwarder({ clock, emit: (e) => events.push(e), ...evidence });
  const speaker = (channel: SttChannel) => ({
    begins: (text: string, sentenceKey = '1') =>
      forwarder.handle(channel, { type: 'partial', sentenceKey, text, beginMs: 0 }),
    says: (text: string, more: Partial<LaneSentence> = {}) => {
      // These 1500 ms are where "gap 1.5" comes from, and they match the 24,000 samples of traced
      // audio. Times in `more` are spread later and win.
      const times = { beginMs: 0, endMs: 1500 };
      forwarder.handle(channel, { type: 'sentence', sentenceKey: '1', text, ...times, ...more });
    },
  });
  // The filter works because keys begin with the speaker. Gap lines have no key, so they stay,
  // whichever channel they came from.
  const shown = () => events.map(describeEvent).filter((line) => !line.startsWith('interviewer'));
  return {
    clock,
    events,
    forwarder,
    shown,
    interviewer: speaker('interviewer'),
    me: speaker('me'),
  };
}

test("sentences are timed by their arrival, and carry the provider's times beside", async () => {
  const { clock, events, forwarder, interviewer, me } = transcript();
  await clock.advance(5000);
  const audioSource = captured(24_000);
  // The first sentence gets a span with its capture, and the estimated one a span without it. The
  // recovered one, and the blank one whose key has no slash, get no span.
  interviewer.says(QUESTION, { sentenceKey: 'run.1/a', audioSource });
  interviewer.says('好', { sentenceKey: 'run.2/b', audioSource, sourceTime: 'estimated' });
  me.says('我想', { sentenceKey: 'run.3/c', recovered: true });
  me.says(' ');
  forwarder.handle('me', { type: 'gap', seconds: 1.5 });

  const arrival = { beginMs: 3500, endMs: 5000 };
  const own = { beginMs: 0, endMs: 1500 };
  const capture = { sourceEpoch: 1, beginMs: 9000, endMs: 10_500 };
  expect(events.map((event) => ('sentence' in event ? event.sentence : event))).toEqual([
    {
      key: 'interviewer:run.1/a',
      text: QUESTION,
      ...arrival,
      asr: { session: 'run.1', ...own, capture },
    },
    { key: 'interviewer:run.2/b', text: '好', ...arrival, asr: { session: 'run.2', ...own } },
    { key: 'me:run.3/c', text: '我想', ...arrival, recovered: true },
    { key: 'me:1', text: ' ', ...arrival },
    { type: 'mark', kind: 'gap', seconds: 1.5, atMs: 5000 },
  ]);
  // The candidate's count is 1, although two of their sentences were emitted above.
  expect(forwarder.stats).toEqual({
    sentences: { interviewer: 2, me: 1 },
    echoDropped: 0,
    recovered: 1,
    gapSeconds: 1.5,
  });
});

// Without spoken times only the age of the original counts, and 3000 ms is still inside the
// window. Three characters are too little to be taken for the echo, so the first partial shows in
// both cases. The longer partial and the sentence then each close the line, but only the sentence
// counts as dropped.
test.each([
  [3000, ['me:1 你为什…', 'me:1 «»', 'me:1 «»'], 1],
  [3001, ['me:1 你为什…', 'me:1 你为什么想换…', `me:1 «${QUESTION}。»`], 0],
])("the interviewer's words on the microphone %i ms later", async (laterMs, expected, dropped) => {
  const { clock, forwarder, shown, interviewer, me } = transcript();
  interviewer.says(`${QUESTION}？`);
  await clock.advance(laterMs);
  me.begins('你为什');
  me.begins('你为什么想换');
  me.says(`${QUESTION}。`);
  expect([shown(), forwarder.stats.echoDropped]).toEqual([expected, dropped]);
});

// After 10 s the original is no longer fresh, so the ends must lie within 300 ms of each other.
// 1700 is 200 ms after 1500, and the 1400 ms spoken together exceed the 750 needed: echo. 2400 is
// 900 ms after, so the whole text stays, question included.
test.each([
  ['an echo alone is known', QUESTION, 1700, ''],
  ['an answer in the same breath stays', `${QUESTION}？太远了`, 2400, `${QUESTION}？太远了`],
])('when the microphone is heard late, %s', async (_what, heard, endMs, expected) => {
  const { clock, shown, interviewer, me } = transcript();
  interviewer.says(QUESTION, { spokenTime: { beginMs: 0, endMs: 1500 } });
  await clock.advance(10_000);
  me.says(heard, { spokenTime: { beginMs: 100, endMs } });
  expect(shown()).toEqual([`me:1 «${expected}»`]);
});

test('a line that is showing is closed when the interviewer turns out to have said it', () => {
  const { shown, interviewer, me } = transcript();
  me.begins(QUESTION);
  interviewer.begins('你为');
  interviewer.begins('你为什么想换');
  interviewer.begins(QUESTION);
  // The interviewer's text grows in three steps, but the line is closed just once.
  expect(shown()).toEqual([`me:1 ${QUESTION}…`, 'me:1 «»']);
});

describe('with evidence of where the audio came from', () => {
  // The wait runs from the first version, so the update at 1999 doesn't restart it, and the 5000
  // asked for doesn't prolong it. What shows is the newest text at that moment. The version that
  // comes next is overtaken by its sentence and never shows.
  test('a partial is shown 2 s after its first version, unless its sentence comes first', async () => {
    const { clock, shown, me } = transcript({ pendingPartialMs: 5000 });
    me.begins('我');
    await clock.advance(1999);
    me.begins('我想');
    await clock.advance(1);
    me.begins('我想做');
    me.says('我想做。');
    await clock.advance(2000);
    expect(shown()).toEqual(['me:1 我想…', 'me:1 «我想做。»']);
  });

  // In the first two cases the words match the interviewer's, and the line is closed. An
  // unconfirmed partial leaves no line at all, not even a closing one.
  test.each([
    ['begins a finished sentence', 'says', `${QUESTION}呢`, '你为什', ['me:1 «»']],
    ['grows an open one', 'begins', '你为什', QUESTION, ['me:1 «»']],
    ['is not confirmed', 'says', QUESTION, '不知道', []],
  ] as const)('a staged partial that %s is not shown', async (_why, verb, said, text, expected) => {
    const allowMePartial = () => text !== '不知道';
    const { clock, shown, interviewer, me } = transcript({
      pendingPartialMs: 2000,
      allowMePartial,
    });
    interviewer[verb](said);
    me.begins(text);
    await clock.advance(2000);
    expect(shown()).toEqual(expected);
  });

  // The candidate's sentence is a longer version of what the interviewer is still saying, so only
  // the final text can tell whether it is echo. Its live line is closed at once, and the later
  // partial doesn't reopen it. If no final text comes within 2000 ms, the sentence is given up and
  // its 1.5 s are marked as a gap.
  test.each([
    ['is its echo', QUESTION, 'me:1 «»'],
    ['is something else', '你为什么不喝水呢', `me:1 «${QUESTION}»`],
    ['never comes', undefined, 'gap 1.5'],
  ])("a sentence waits for the interviewer's, which %s", async (_what, final, outcome) => {
    const { clock, shown, interviewer, me } = transcript({ pendingReferenceMs: 2000 });
    interviewer.begins('你为什么');
    me.says(QUESTION);
    me.begins('你为');
    if (final) interviewer.says(final);
    await clock.advance(2000);
    expect(shown()).toEqual(['me:1 «»', outcome]);
  });

  // The hold of the first sentence counts from its first version at 0, so the new text at 1500
  // doesn't extend it, and it becomes a gap at 2000.
  test('an unconfirmed voice is published at its own time once confirmed, or else marked', async () => {
    const confirmed = new Set<string>();
    const { clock, events, forwarder, shown, me } = transcript({
      allowMeSentence: ({ text }) => confirmed.has(text),
    });
    me.says('一', { sentenceKey: '1' });
    await clock.advance(1500);
    me.says('一二', { sentenceKey: '1' });
    me.says('三', { sentenceKey: '2' });
    await clock.advance(500);
    confirmed.add('一二').add('三');
    // This confirmation comes after the gap was marked, so the sentence is not published any more.
    me.says('一二', { sentenceKey: '1' });
    forwarder.flush();
    expect(shown()).toEqual(['me:1 «»', 'me:2 «»', 'gap 1.5 unconfirmed-speaker', 'me:2 «三»']);
    // The second sentence arrived at 1500 and was released by the flush at 2000; it keeps the
    // earlier time.
    expect(events.at(-1)).toMatchObject({ sentence: { endMs: 1500 } });
  });

  // A check that throws counts as no confirmation, so the sentences are held and the error doesn't
  // reach the caller.
  test('what is held is bounded, and dies with the forwarder', () => {
    const { clock, forwarder, shown, me } = transcript({
      allowMeSentence: () => {
        throw new Error('no evidence');
      },
    });
    for (const sentenceKey of '12345678') me.says('好', { sentenceKey });
    me.says('长'.repeat(2001), { sentenceKey: '9', endMs: 9000 });
    forwarder.dispose();
    forwarder.flush();
    // The first eight lines close the eight held sentences. The ninth makes one of them give way
    // as a gap of 1.5 s, and is itself too long to hold, so its 9 s are marked at once. The flush
    // after disposal adds nothing.
    expect(shown().slice(8)).toEqual([
      'gap 1.5 unconfirmed-speaker',
      'me:9 «»',
      'gap 9 unconfirmed-speaker',
    ]);
    expect(clock.waiting).toBe(0);
  });

  // The end of a span tells how many characters it covers, at 1600 samples each. The longest
  // beginning with proven audio is cut, if it has at least six characters without marks; the comma
  // in the reference therefore doesn't matter. After 20 s the reference is still remembered, since
  // it lives for 30.
  test.each<[string, (spans: AudioSourceSpan[]) => boolean, string]>([
    ['all of it', () => true, '我想带团队'],
    ['six characters', ([span]) => (span?.endSample ?? 0) <= 6 * 1600, '工作我想带团队'],
    [
      'five, which are too few',
      ([span]) => (span?.endSample ?? 0) <= 5 * 1600,
      `${QUESTION}我想带团队`,
    ],
  ])('an echoed beginning is cut where the audio proves %s', async (_how, isEcho, kept) => {
    const { clock, shown, interviewer, me } = transcript({ qualifyEchoPrefix: isEcho });
    interviewer.says('你，为什么想换工作？');
    await clock.advance(20_000);
    me.says(`${QUESTION}我想带团队`, traced(`${QUESTION}我想带团队`));
    expect(shown()).toEqual([`me:1 «${kept}»`]);
  });

  test('the voice of a cut sentence is judged by the audio that is left', () => {
    const judged: unknown[] = [];
    const { interviewer, me } = transcript({
      qualifyEchoPrefix: () => true,
      // push returns the new length, so this notes the audio and confirms the voice in one step.
      allowMeSentence: ({ audioSource }) => judged.push(audioSource) > 0,
    });
    interviewer.says(QUESTION);
    me.says(`${QUESTION}我想`, traced(`${QUESTION}我想`));
    // Eight characters are cut, so the rest begins at 8 × 1600 = 12,800 and ends with the sentence
    // at 1500 ms, sample 24,000.
    expect(judged).toMatchObject([[{ beginSample: 12_800, endSample: 24_000 }]]);
  });

  test("a rest that reads as echo but can't be measured is not put under the candidate's name", async () => {
    const { clock, shown, interviewer, me } = transcript({
      qualifyEchoPrefix: () => true,
      quarantineUnknownReferenceMs: 2000,
    });
    interviewer.says(QUESTION);
    // The last character has no onset, so the cut can't pass it and falls after six characters. Of
    // the two that are left, one can't be measured, while the whole text still reads as the
    // question.
    me.says(QUESTION, { ...traced(QUESTION, 1), sourceTime: 'estimated' });
    await clock.advance(2000);
    expect(shown()).toEqual(['me:1 «»', 'gap 1.5 unconfirmed-speaker']);
  });
});
