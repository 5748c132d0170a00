/*
 * Runs `TurnEndDriver` on a fake clock and checks after how much silence it declares an answer
 * over. `listen` builds the driver, ticks it and returns `speak`, which plays one stretch of
 * speech followed by its recognised text. The tests then advance the clock and compare the
 * recorded ends, so each expected number follows from the tick grid and the limits in the turn
 * rules.
 */
import { expect, test } from 'vitest';
import { every } from '#shared/time/clock';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { TURN_TICK_MS, TurnEndDriver } from './turn-end-driver';

const ANSWER =
  '我先量了时间花在哪里，发现六成在等接口，所以把接口拆成两段，上线以后又对比了一周，确认首屏快了一半。';

function listen(prob: () => Promise<number | null>) {
  const clock = new FakeClock(0);
  const ends: number[] = [];
  const switches: string[] = [];
  let silentSinceMs = 0;
  const driver = new TurnEndDriver({
    clock,
    askTurnProb: prob,
    applyListening: (on) => switches.push(`${on ? 'on' : 'off'} at ${clock.now()}`),
    // Records the time since `speak` last stopped, or since 0 if it was never called.
    onTurnEnd: () => ends.push(clock.now() - silentSinceMs),
  });
  every(clock, TURN_TICK_MS, () => driver.tick());
  async function speak(ms: number, text: string): Promise<void> {
    driver.speech(true);
    await clock.advance(ms);
    driver.speech(false);
    silentSinceMs = clock.now();
    // Cuts after each "。" and keeps the mark, so the driver gets whole sentences one by one, as a
    // recogniser would send them.
    for (const sentence of text.split(/(?<=。)/)) driver.sentence(sentence);
  }
  /** `ends` holds the silence after which each turn has ended. */
  return { clock, driver, speak, ends, switches };
}

// Ticks fall on multiples of 250. Speech that stops at 2100 reaches 2500 ms of silence by the tick
// at 4750, hence 2650, and 6000 ms by the one at 8250, hence 6150. A model that fails counts as
// null, which ends the turn like a high probability.
test.for<[string, speechMs: number, string, () => Promise<number>, endsAfterMs: number[]]>([
  ['sounds finished', 2100, ANSWER, async () => 0.7, [2650]],
  ['sounds unfinished', 2100, ANSWER, async () => 0.3, [6150]],
  ['can’t be judged', 2100, ANSWER, () => Promise.reject(new Error('no model')), [2650]],
  ['is too brief', 1400, ANSWER, async () => 0.7, []],
  ['is all fillers', 2100, '嗯嗯，那个，好的 OK ummm hello', async () => 0.7, []],
  [
    'only asks for time',
    2100,
    '稍等，我先组织一下语言。One moment, please. Let me think about my last project.',
    async () => 0.7,
    [],
  ],
  ['only promises more', 2100, '好的，我想再补充两点。行，那我展开说一下。', async () => 0.7, []],
  ['only names what more is about', 2100, '好，我再具体说说那次事故。', async () => 0.7, []],
  ['promises more and thinks', 2100, '好的，我再补充两点，让我想想。', async () => 0.7, []],
  ['keeps its promise in a few words', 2100, '我再补充一点，我会英语。', async () => 0.7, [2650]],
  ['keeps it a breath later', 2100, '我再补充一点。我会英语。', async () => 0.7, [2650]],
  ['tells of talking to others', 2100, '跟家属再解释一下。', async () => 0.7, [2650]],
  ['tells of adding something', 2100, '货架空了就补充一点。', async () => 0.7, [2650]],
  ['keeps its promise at once', 2100, '我再补充两点，一个是新人培训。', async () => 0.7, [2650]],
  ['begins with thinking', 2100, 'Let me think about it。我们先清缓存', async () => 0.7, [2650]],
])('the end of an answer that %s', async ([, speechMs, text, prob, expected]) => {
  const { clock, speak, ends } = listen(prob);
  await speak(speechMs, text);
  // Far beyond the 6000 ms that end even an unfinished answer, so an empty list means that the
  // words or the speech never counted as one.
  await clock.advance(20_000);
  expect(ends).toEqual(expected);
});

test('a verdict on a silence that speech has ended counts for nothing', async () => {
  const verdicts: ((prob: number) => void)[] = [];
  const { clock, speak, ends } = listen(() => new Promise((resolve) => verdicts.push(resolve)));
  await speak(2000, ANSWER);
  await clock.advance(3000);
  await speak(250, '');
  await clock.advance(3000);
  // Asked at 4500, before the speech at 5000 raised the epoch, so its answer is dropped.
  verdicts[0]?.(0.9);
  await clock.advance(1000);
  expect([verdicts.length, ends]).toEqual([2, []]);

  // Asked at 7750 about the silence that began at 5250. Given at 9250, it ends the turn after 4000
  // ms.
  verdicts[1]?.(0.9);
  await clock.advance(0);
  expect(ends).toEqual([4000]);
});

test.for<[string, words: string, beginAnew: (driver: TurnEndDriver) => void]>([
  ['calls the countdown off with a few slow words', '就这些。', (driver) => driver.reset(ANSWER)],
  ['is asked for more in mid-sentence', ANSWER, (driver) => driver.setListening(true)],
])('who %s gets another countdown after it', async ([, words, beginAnew]) => {
  const { clock, driver, speak, ends } = listen(async () => 0.7);
  await speak(2000, ANSWER);
  await clock.advance(3000);
  // Not awaited yet: the speech must already be running when `beginAnew` resets the driver, which
  // then counts it from the reset.
  const goingOn = speak(4000, words);
  beginAnew(driver);
  await goingOn;
  await clock.advance(3000);
  expect(ends).toEqual([2500, 2500]);
});

test('an answer that was finished before a reset ends with the pause after it', async () => {
  const { clock, driver, ends } = listen(async () => 0.7);
  driver.reset('嗯，那个');
  await clock.advance(10_000);
  driver.reset(ANSWER);
  await clock.advance(10_000);
  // `speak` never ran, so this is clock time: the second reset at 10000 plus 2500 of silence.
  expect(ends).toEqual([12_500]);
});

test('nothing is heard while the question is read, nor in its echo', async () => {
  const { clock, driver, speak, ends, switches } = listen(async () => 0.7);
  driver.setListening(false);
  await speak(2000, ANSWER);
  driver.setListening(true);
  // Over at 2150, while the 200 ms guard still keeps the driver deaf until 2200.
  await speak(150, ANSWER);
  await clock.advance(10_000);
  expect([ends, switches]).toEqual([[], ['off at 0', 'on at 2200']]);
});
