/*
 * Tests the phrase matching by itself, and then the whole path from a heard sentence to the
 * capture. `interview` builds a trigger on a fake clock and writes each event into `story` with
 * the milliseconds since the start, so one list shows both order and timing. The times in the
 * stories rest on the default countdown of 2000 ms and cooldown of 15,000 ms.
 */
import { expect, test } from 'vitest';
import { defaultPrefsFor, type ScreenshotPrefs } from '#shared/prefs/prefs';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { AutoTrigger } from './auto-trigger';
import { triggeringPhrase } from './trigger-phrases';

const DEFAULTS = { ...defaultPrefsFor('darwin').screenshot, autoCaptureEnabled: true };

// The result is the phrase as the list has it, not as it was heard: capitals come back small, and
// at 'aggressive' a phrase can be given whose words the sentence does not contain in that form. An
// excluded mention does not spoil a later one in the same sentence, as the row with two mentions
// shows.
test.each([
  ['normal', '现在看屏幕', '看屏幕'],
  ['normal', '不要看屏幕', undefined],
  ['normal', ' LOOK AT MY SCREEN please', 'look at my screen'],
  ['normal', '我们看一下这道题吧', '看一下这道题'],
  ['normal', '我共享了屏幕', undefined],
  ['strict', '现在看屏幕', undefined],
  ['strict', '刚才没看屏幕吧，好，看屏幕。', '看屏幕'],
  ['strict', 'Try this problem now', 'this problem'],
  ['strict', 'Was this problematic?', undefined],
  ['aggressive', '我共享了屏幕', '看屏幕'],
  ['aggressive', '题目是这道题', '这道题'],
  ['aggressive', 'One more question', "here's the question"],
  ['aggressive', '我看一下你在这家公司的经历, and this is the end', undefined],
] as const)('at %s, "%s" gives %s', (sensitivity, sentence, phrase) => {
  expect(triggeringPhrase(sentence, { ...DEFAULTS, sensitivity })).toBe(phrase);
});

// An empty phrase would be found in any sentence, so '你 好' must give nothing. The parsed list
// brings in a number that the type would not allow. An excluding phrase wins over a matching one.
test('phrases count without case and blanks, and those that say nothing not at all', () => {
  const prefs = {
    ...DEFAULTS,
    triggerPhrases: ['', ' ', ' LeetCode '],
    excludePhrases: JSON.parse('[" ", 7, " Later"]'),
  };
  const sentences = ['你 好', '打开leetcode', '打开leetcode，later'];
  expect(sentences.map((sentence) => triggeringPhrase(sentence, prefs))).toEqual([
    undefined,
    ' LeetCode ',
    undefined,
  ]);
});

function interview(prefs: Partial<ScreenshotPrefs> = {}, isVisible = true) {
  const clock = new FakeClock();
  const beganMs = clock.now();
  const story: string[] = [];
  const ids: string[] = [];
  const note = (what: string) => void story.push(`${clock.now() - beganMs} ${what}`);
  const trigger = new AutoTrigger({
    clock,
    prefs: () => ({ ...DEFAULTS, ...prefs }),
    isFloatingVisible: () => isVisible,
    notify(name, ...[event]) {
      ids.push((event as { requestId: string }).requestId);
      note(name === 'screenshot:countdown' ? 'card' : 'card gone');
    },
    capture: () => note('capture'),
  });
  trigger.setInterviewActive(true);
  const pointAndWait = (ms: number) => {
    trigger.hear('现在看屏幕');
    return clock.advance(ms);
  };
  return { trigger, story, ids, pointAndWait };
}

test('counts down once, captures, and rests for the cooldown', async () => {
  const { story, pointAndWait } = interview();
  // Heard at 0, 1000, 16,999 and 17,000. The second falls into the countdown. The third comes
  // 14,999 ms after the capture at 2000, one too early; the fourth, at exactly 15,000, starts a
  // new card.
  for (const ms of [1000, 15_999, 1, 0]) await pointAndWait(ms);
  expect(story).toEqual(['0 card', '2000 card gone', '2000 capture', '17000 card']);
});

test('a countdown is cancelled by its own id or by none, and no cooldown follows', async () => {
  const { trigger, story, ids, pointAndWait } = interview();
  await pointAndWait(500);
  // A foreign id changes nothing, so the first card stays until 1000. Each later sentence gets its
  // card at once, since a cancelled countdown leaves no cooldown.
  trigger.cancel('another');
  await pointAndWait(500);
  trigger.cancel(ids[0]);
  await pointAndWait(1999);
  trigger.cancel();
  await pointAndWait(2000);
  expect(story).toEqual([
    ...['0 card', '1000 card gone', '1000 card', '2999 card gone'],
    ...['2999 card', '4999 card gone', '4999 capture'],
  ]);
});

test('the end of the interview stops the countdown, and the next one has no cooldown', async () => {
  const { trigger, story, pointAndWait } = interview();
  await pointAndWait(2000);
  trigger.setInterviewActive(false);
  trigger.setInterviewActive(true);
  await pointAndWait(1000);
  // Stopped at 3000, halfway through the second countdown. The card's end is not told, and the
  // sentence heard afterwards finds the trigger off.
  trigger.setInterviewActive(false);
  await pointAndWait(60_000);
  expect(story).toEqual(['0 card', '2000 card gone', '2000 capture', '2000 card']);
});

test.each([
  [{ countdownMs: -1 }, true, ['0 card gone', '0 capture']],
  [{ autoCaptureEnabled: false }, true, []],
  [{}, false, []],
])('with %j and a window that is visible: %s', async (prefs, isVisible, expected) => {
  const { story, pointAndWait } = interview(prefs, isVisible);
  await pointAndWait(5000);
  expect(story).toEqual(expected);
});
