/*
 * Feeds StreamBText numbered results, as a connection would, and checks the partials and sentences
 * it raises. Later results may replace earlier ones, so the tests watch that words already raised
 * as a sentence aren't told twice.
 */
import { expect, test } from 'vitest';
import { listenToSession } from '../testing/told';
import { StreamBText } from './stream-b-text';

/**
 * The connection starts at sample 16,000, which is 1000 ms, so the first result comes at 1500.
 */
function connection() {
  const { told, results, events } = listenToSession();
  const audio = { startSample: 16_000, writtenSamples: 0 };
  const text = new StreamBText('key:', audio, events);
  let sn = 0;
  /** Each result comes half a second after the one before. */
  const say = (words: string, replacesFrom?: number) => {
    audio.writtenSamples += 8000;
    const ws = [...words].map((w) => ({ bg: 10, cw: [{ w }] }));
    text.applyResult({ sn: ++sn, ws, ...(replacesFrom && { pgs: 'rpl', rg: [replacesFrom, sn] }) });
  };
  return { told, results, text, say };
}

test('segments become sentences at their final marks, timed by the audio written', () => {
  const { results, say } = connection();
  say('你好。今天');
  say('天气好');
  say('天气好', 2);
  say('天气很好！”', 2);
  expect(results.map((r) => `${r.sentenceKey} ${r.text} ${r.beginMs}-${r.endMs ?? ''}`)).toEqual([
    'key:0 你好。 1500-1500',
    'key:1 今天 1500-',
    'key:1 今天天气好 1500-',
    'key:1 今天天气很好！” 1500-3000',
  ]);
  // Marks count as words here: the last text has six characters and two marks.
  expect(results.map((result) => result.wordStarts?.length)).toEqual([3, 2, 5, 8]);
});

// The first sentence stays as it was raised, and only what follows its mark in the rewrite is new.
test.each([
  ['adds to', '嗯，你好啊。今天'],
  ['takes from', '好啊。今天'],
  ['keeps the length of', '您号呀。今天'],
])('a rewrite that %s what was raised neither repeats nor swallows words', (_how, rewritten) => {
  const { told, say } = connection();
  say('你好啊。');
  say(rewritten, 1);
  expect(told).toEqual(['«你好啊。»', '今天…']);
});

test('marks alone are no sentence', () => {
  const { told, say, text } = connection();
  say('。');
  say('好。，！');
  text.flushTail(false);
  expect(told).toEqual(['«好。»']);
});

// An abnormal end with no text left falls back on the last partial shown.
test.each([
  ['今天天', false, '«今天天»'],
  ['今天天', true, '«今天天» recovered'],
  ['', false, '«»'],
  ['', true, '«今天» recovered'],
])('an end with %j left, abnormal %s, closes the partial as %s', (left, abnormal, expected) => {
  const { told, say, text } = connection();
  say('今天');
  say(left, 1);
  text.flushTail(abnormal);
  expect(told.at(-1)).toBe(expected);
});

// The starts stay away even when a rewrite brings the text back to one word.
test('after too many words the text goes on without their starts', () => {
  const { results, say } = connection();
  say('字'.repeat(1025));
  say('好', 1);
  expect(results.at(-1)).toMatchObject({ text: '好', wordStarts: undefined });
});
