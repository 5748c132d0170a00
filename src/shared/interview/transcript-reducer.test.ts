/*
 * Plays short conversations through the reducer and compares the paragraphs that come out, printed
 * one to a line. The helper keeps the model and a clock, so each test is a list of steps whose
 * order and pauses matter. The last two tests leave the reducer aside and check the two parsers of
 * incoming messages.
 */
import { describe, expect, test } from 'vitest';
import type { SttChannel } from '#shared/audio/channel';
import { parseTranscriptDrain } from '#shared/interview/transcript-drain';
import {
  continuedRoundParagraphs,
  EMPTY_TRANSCRIPT,
  paragraphRound,
  paragraphText,
} from '#shared/interview/transcript-model';
import { parseTranscriptEvent } from '#shared/interview/transcript-reader';
import { reduceTranscript, type TranscriptAction } from '#shared/interview/transcript-reducer';

/** Keys say who speaks: "i1" is the interviewer, "m1" the candidate. */
function conversation() {
  let model = EMPTY_TRANSCRIPT;
  let nowMs = 0;
  const speakerOf = (key: string): SttChannel => (key.startsWith('i') ? 'interviewer' : 'me');
  const act = (action: TranscriptAction) => {
    model = reduceTranscript(model, action);
  };
  return {
    act,
    model: () => model,
    begin: (key: string, text: string) =>
      act({ type: 'partial', speaker: speakerOf(key), key, text, atMs: nowMs }),
    // `afterMs` is the pause since the last sentence ended, because the clock then moves on to the
    // end of this one. NaN >= 0 is false, so a sentence carries recognizer times only when a test
    // gives `asrAtMs`.
    say(key: string, text: string, { afterMs = 0, forMs = 2000, asrAtMs = Number.NaN } = {}) {
      const beginMs = nowMs + afterMs;
      nowMs = beginMs + forMs;
      const asr = { session: 's', beginMs: asrAtMs, endMs: asrAtMs + forMs };
      const sentence = { key, text, beginMs, endMs: nowMs, ...(asrAtMs >= 0 && { asr }) };
      act({ type: 'sentence', speaker: speakerOf(key), sentence });
    },
    commit: (key: string, round: number) =>
      act({ type: 'question', key, round, state: 'committed' }),
    // The clock stands still here, so the mark alone has to close the paragraph.
    loseWords: () => act({ type: 'mark', kind: 'gap', seconds: 3, atMs: nowMs }),
    /** A line a paragraph: id, round, text, (asides), …live, and ⚠ for each mark behind it. */
    lines: () =>
      model.paragraphs.map((paragraph) => {
        const round = paragraphRound(paragraph);
        return [
          `#${paragraph.id}`,
          round && `Q${round}`,
          paragraphText(paragraph),
          ...paragraph.asides.map(({ text }) => `(${text})`),
          paragraph.live && `…${paragraph.live.text}`,
          ...model.marks.map((mark) => mark.afterParagraphId === paragraph.id && '⚠'),
        ]
          .filter(Boolean)
          .join(' ');
      }),
  };
}

describe('two sentences of one speaker', () => {
  const long = (length: number) => '字'.repeat(length);
  // The rows sit on both sides of each limit. Without recognizer times, 3000 ms between arrivals
  // count as a pause of 3000 - 1800 = 1200, which splits only after a sentence end; 3300 count as
  // 1500, which always splits. With them, 3200 - 2000 = 1200 is taken as it is. The row with 4301
  // splits although its recognizer times overlap, since the arrival gap is checked first.
  test.each([
    ['i', '先说项目', '再说难点', { afterMs: 3000 }, 1],
    ['i', '先说项目。', '再说难点', { afterMs: 3000 }, 2],
    ['i', '先说项目', '再说难点', { afterMs: 3300 }, 2],
    ['i', '先说项目', '再说难点', { afterMs: 4000, asrAtMs: 3200 }, 1],
    ['i', '先说项目？', '再说难点', { asrAtMs: 3200 }, 2],
    ['i', '先说项目', '再说难点', { asrAtMs: 3500 }, 2],
    ['i', '先说项目', '再说难点', { afterMs: 4301, asrAtMs: 1900 }, 2],
    ['i', long(60), '再', {}, 2],
    ['i', long(50), long(70), {}, 1],
    ['i', long(50), long(71), {}, 2],
    ['m', `${long(299)}。`, long(300), { afterMs: 6000 }, 1],
    ['m', long(300), long(301), {}, 2],
    ['m', '我做过', '三年', { afterMs: 6001 }, 2],
  ])('%#: %s', (who, first, second, timing, paragraphs) => {
    const talk = conversation();
    // The first sentence has recognizer times from 0 to 2000, but they count only if the second
    // has some too.
    talk.say(`${who}1`, first, { asrAtMs: 0 });
    talk.say(`${who}2`, second, timing);
    expect(talk.lines()).toHaveLength(paragraphs);
  });

  // 50 + 70 letters are exactly the 120 that fit; counting the blank would make 121 and split
  // them.
  test('stand a blank apart in English, which counts for no length', () => {
    const talk = conversation();
    const [first, second] = ['a'.repeat(50), 'b'.repeat(70)];
    talk.say('i1', first);
    talk.say('i2', second);
    expect(talk.lines()).toEqual([`#1 ${first} ${second}`]);
  });
});

test('live words keep their paragraph when they turn final, and a late partial changes nothing', () => {
  const talk = conversation();
  talk.say('i1', '请介绍一下自己');
  talk.begin('m1', '我');
  talk.begin('m1', '我叫');
  expect(talk.lines()).toEqual(['#1 请介绍一下自己', '#2 …我叫']);
  talk.say('m1', '我叫林予安。');
  // By now "m1" has a final, so this partial is dropped. The next final with the same key is a
  // correction and replaces the text in place.
  talk.begin('m1', '我叫林');
  talk.say('m1', '我叫林雨安。');
  expect(talk.lines()).toEqual(['#1 请介绍一下自己', '#2 我叫林雨安。']);
});

test('a passing partial of the other side cuts no paragraph, and vanishes when it is retracted', () => {
  const talk = conversation();
  talk.say('i1', '我们团队');
  talk.begin('m1', '我们团');
  talk.say('i2', '有十二个人');
  // The mark takes id 3 and stands behind the live #2. The blank final then removes #2, so the
  // mark moves back to #1 and closes it, and "i3" has to open #4.
  talk.loseWords();
  talk.say('m1', ' ');
  talk.say('i1', '');
  talk.begin('i3', '接着说');
  expect(talk.lines()).toEqual(['#1 我们团队有十二个人 ⚠', '#4 …接着说']);
});

test('a final finds its live words in an earlier paragraph, even a locked one', () => {
  const talk = conversation();
  talk.begin('m1', '主要是');
  talk.say('i1', '你继续讲讲');
  talk.act({ type: 'lock', paragraphId: 1 });
  // Neither the minute that passed nor the lock matters: live words outside the last paragraph
  // turn final where they stand.
  talk.say('m1', '主要是拆包', { afterMs: 60_000 });
  expect(talk.lines()).toEqual(['#1 主要是拆包', '#2 你继续讲讲']);
});

test('a short "嗯" is an aside and never live; a long one is a sentence', () => {
  const talk = conversation();
  talk.say('m1', '我做了五年前端');
  talk.begin('i1', '嗯');
  expect(talk.lines()).toEqual(['#1 我做了五年前端']);
  talk.say('i1', '嗯', { forMs: 800 });
  // At 1300 ms the same word is too long for an aside, so it opens a paragraph.
  talk.say('i2', '嗯', { forMs: 1300 });
  expect(talk.lines()).toEqual(['#1 我做了五年前端 (嗯)', '#2 嗯']);
});

test('a committed question takes its lead-in and leaves earlier and later words', () => {
  const talk = conversation();
  for (const [index, text] of ['甲', '乙', '丙', '丁'].entries()) talk.say(`i${index + 1}`, text);
  talk.begin('i5', '戊');
  talk.loseWords();
  // The lock keeps the first commit from splitting, so #1 stays whole although it now has a round.
  talk.act({ type: 'lock', paragraphId: 1 });
  talk.commit('i1', 3);
  expect(talk.lines()).toEqual(['#1 Q3 甲乙丙丁 …戊 ⚠']);
  talk.act({ type: 'unlock', paragraphId: 1 });
  // The cut falls behind 甲, which belongs to round 3, and behind 丙, which was asked. The new
  // pieces get ids 3 and 4, as the mark already has 2, and the mark moves to the last piece.
  talk.commit('i3', 4);
  expect(talk.lines()).toEqual(['#1 Q3 甲', '#3 Q4 乙丙', '#4 丁 …戊 ⚠']);
  talk.commit('i4', 4);
  expect(talk.lines().slice(2)).toEqual(['#4 Q4 丁', '#5 …戊 ⚠']);
  expect(continuedRoundParagraphs(talk.model().paragraphs)).toEqual(new Set([4]));
});

test('a question that was asked before its final stays where it was read, whatever comes late', () => {
  const talk = conversation();
  talk.say('i1', '时间到了。');
  talk.begin('i2', '难点是什么');
  talk.commit('i2', 1);
  // Unasked, these words would break off after such a pause: 4000 - 1800 = 2200 ms.
  talk.say('i2', '难点是什么？', { afterMs: 4000 });
  // A filler can't replace a question that was asked, but the real correction below can.
  talk.say('i2', '啊？');
  expect(talk.lines()).toEqual(['#1 Q1 时间到了。难点是什么？']);
  talk.say('i2', '难点在哪儿？');
  expect(talk.lines()).toEqual(['#1 Q1 时间到了。难点在哪儿？']);
});

test('an edit replaces the sentences it began with, outlasts their finals and locks for good', () => {
  const talk = conversation();
  talk.say('m1', '甲');
  talk.say('m2', '乙');
  talk.say('m3', '丙');
  talk.act({ type: 'edit', paragraphId: 1, text: '改过', keys: ['m1', 'm2'] });
  // The edited sentence still answers to "m2", so this final finds it and leaves the user's text
  // alone.
  talk.say('m2', '乙乙');
  // Unlocking has no effect after an edit, which is why "m4" starts #2.
  talk.act({ type: 'unlock', paragraphId: 1 });
  talk.say('m4', '丁');
  expect(talk.lines()).toEqual(['#1 改过丙', '#2 丁']);
});

test('events are read down to their known fields, or not at all', () => {
  const sentence = { key: 'k', text: '好', beginMs: 0, endMs: 5 };
  const final = { type: 'sentence', speaker: 'me' };
  const gap = { type: 'mark', kind: 'gap', seconds: 0, atMs: 1 };
  // An unknown field, a `recovered` that isn't true and a malformed `asr` must all be gone from
  // the result.
  const smuggled = { ...sentence, questionRound: 2, recovered: 1, asr: { session: 1 } };
  expect(parseTranscriptEvent({ ...final, sentence: smuggled })).toEqual({ ...final, sentence });
  expect(parseTranscriptEvent(gap)).toEqual(gap);
  const refused = [
    { ...gap, reason: null },
    { ...gap, seconds: -1 },
    { ...final, sentence: { ...sentence, endMs: Number.NaN } },
    { type: 'question', key: 'k', round: 1.5, state: 'committed' },
    { type: 'edit', paragraphId: 1, text: '' },
  ];
  // The parser itself is the filter: an event that it could read would stay in the list and show
  // up in the failure.
  expect(refused.filter(parseTranscriptEvent)).toEqual([]);
});

test('a barrier is handed on as it came', () => {
  // The extra field `more` doesn't hinder the check, and `toBe` demands the same object back.
  const barrier = { type: 'drain', interviewId: 'a', generation: 0, token: 1, more: true };
  expect(parseTranscriptDrain(barrier)).toBe(barrier);
  for (const flaw of [{ token: 0 }, { interviewId: '' }, { generation: 1.5 }])
    expect(parseTranscriptDrain({ ...barrier, ...flaw })).toBeUndefined();
});
