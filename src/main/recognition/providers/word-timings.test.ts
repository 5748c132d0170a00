/*
 * Pins down how providers' word times become word starts or an estimated end, and when they give
 * nothing because words and text disagree. `timed` builds the input and `written` flattens the
 * result, so each case is one row.
 */
import { expect, test } from 'vitest';
import type { WordStart } from '#shared/recognition/lane-event';
import { inferPartialEndMs, parseStreamAWordStarts } from './stream-a-words';
import { sliceStreamBWordStarts } from './stream-b-word-starts';

/** From "Hello 0 300, world 400 800". */
const timed = (words: string) =>
  words.split(', ').map((word) => {
    const [text, begin, end] = word.split(' ');
    return { text, begin_time: Number(begin), end_time: Number(end) };
  });
const written = (starts: WordStart[] | undefined) =>
  starts?.map(({ text, beginSample }) => `${text}@${beginSample}`).join(' ');

test.each([
  [1200, 'hello 0 300', 1200],
  [0, 'hello 0 300, World 400 800', 800],
  [0, 'Hello 0 300, word 400 800', undefined],
  [0, 'Hello 0 300', undefined],
  [0, 'Hello 0 500, world 400 800', undefined],
])('"Hello, world." with the end %i and the words %s ends at %s', (end, words, expected) => {
  expect(inferPartialEndMs('Hello, world.', 0, end, timed(words))).toBe(expected);
});

// Times become samples at 16 for each millisecond: 1400 gives 22400. In the second row the text
// ends at 1700, before 世界 does at 1800, so nothing comes back.
test.each([
  ['你好，世界.', null, '你好@16000 ，@null 世界@22400 .@null'],
  ['你好，世界', 1700, undefined],
  ['你好啊世界', null, undefined],
  ['你好，世界和平', null, undefined],
])("stream-a's words of %s, which ends at %s", (text, end, expected) => {
  const words = timed('你好 1000 1300, 世界 1400 1800');
  expect(written(parseStreamAWordStarts(text, 1000, end, words))).toBe(expected);
});

// An offset must lie inside the written audio: 天气 begins 50 × 10 × 16 = 8000 samples in, so with
// 8000 written its start is null. The last row begins inside 今天, and a split word voids the whole
// result.
test.each([
  ['今天天气', '今天天气', 32_000, '今天@17600 天气@24000'],
  ['今天天气', '今天天气', 8000, '今天@17600 天气@null'],
  ['今天', '今天天气', 32_000, '今天@17600'],
  ['天天气', '天天气', 32_000, undefined],
])("stream-b's words of %s at the head of %s", (text, tail, writtenSamples, expected) => {
  const words = [
    { text: '好。', bg: 0 },
    { text: '今天', bg: 10 },
    { text: '天气', bg: 50 },
  ];
  expect(written(sliceStreamBWordStarts(words, text, tail, 16_000, writtenSamples))).toBe(expected);
});
