/*
 * Checks that audio and sentences survive lost connections: what was not yet recognised is sent
 * again to the next socket, and an interrupted sentence is held until the replay covers it or can
 * no longer do so. Most tests start from the same cut in mid-sentence, set the clock forward while
 * connections are refused or accepted, and compare which milliseconds the last socket heard with
 * what the listener was told. An empty recovered sentence closes a held one whose words have come
 * through the replay; one with text shows that the old partial had to stand.
 */
import { expect, test } from 'vitest';
import { PlayedRecognition } from '../testing/played-recognition';
import { speech } from '../testing/played-sockets';

/** One sentence is done at 1 s; the socket is cut at 2 s, in the middle of the second. */
async function cutInMidSentence(secondBeginMs = 1200) {
  const run = await new PlayedRecognition().ready();
  run.speak(0, 2000);
  run.sockets.last.sentence(1, '你好。', 0, 1000);
  run.sockets.last.partial(2, '我想', secondBeginMs);
  // Forgets what the setup told, so the expected lists begin with the cut. The events are kept.
  run.told.length = 0;
  run.sockets.last.cut();
  return run;
}

test('after a lost session speech appears once, in order', async () => {
  const run = await cutInMidSentence();
  run.speak(2000, 2500);
  await run.accept(500);
  run.speak(2500, 3000);
  run.sockets.last.sentence(1, '嗯。', 0, 200);
  run.sockets.last.sentence(2, '我想换工作。', 200, 1900);

  // The first sentence ended at 1000, so the replay begins there, and times on the new socket
  // count from it: 200 to 1900 means 1200 to 2900, which takes in the held sentence from 1200.
  expect(run.sockets.last.heard).toEqual(['1000-3000']);
  expect(run.told).toEqual(['reconnecting', 'ready', '«嗯。»', '«我想换工作。»', '«» recovered']);
  const keys = run.events.flatMap((event) => ('text' in event ? event.sentenceKey : []));
  // The closing event carries the key of the interrupted partial, the second one seen, so a
  // listener can remove the right line.
  expect(keys.at(-1)).toBe(keys[1]);
  expect(new Set(keys).size).toBe(4);
});

// The replay from 1000 has a sentence done after 500 ms, so the next replay starts at 1500. There,
// 100 to 400 means 1600 to 1900, which covers both held sentences, as each began at 1600.
test('a second loss during the replay joins the first', async () => {
  const run = await cutInMidSentence(1600);
  await run.accept(500);
  run.sockets.last.sentence(1, '嗯。', 0, 500);
  run.sockets.last.partial(2, '我想换', 600);
  run.sockets.last.cut();
  await run.accept(500);
  run.sockets.last.sentence(1, '我想换。', 100, 400);
  expect(run.sockets.last.heard).toEqual(['1500-2000']);
  expect(run.told.slice(-3)).toEqual(['«我想换。»', '«» recovered', '«» recovered']);
  expect(run.controller.usageSummary()).toMatchObject([
    { tasks: 3, reconnects: 2, closes: { abnormal: 2 }, gapSeconds: 0 },
  ]);
});

// The sentence began at 900, but the replay only at 1000. Its beginning cannot be heard again, so
// the old words are kept beside the new ones.
test('a sentence that began before the replay keeps its words', async () => {
  const run = await cutInMidSentence(900);
  await run.accept(500);
  run.sockets.last.sentence(1, '想换工作。', 0, 900);
  expect(run.told.slice(-2)).toEqual(['«想换工作。»', '«我想» recovered']);
});

// The third refusal asks for a failover, which fails for want of a network, and the waiting goes
// on with 4000 and 8000 ms. In all 15.5 s pass, less than the 20 s for which a sentence is held.
test('a sentence waits for the fifth try of a lane whose network is away', async () => {
  const run = await cutInMidSentence();
  run.refusals.push(new Error('no network'));
  for (const afterMs of [500, 1000, 2000, 4000]) await run.refuse(afterMs);
  await run.accept(8000);
  run.sockets.last.sentence(1, '我想换工作。', 200, 900);
  expect(run.told).toEqual(['reconnecting', 'ready', '«我想换工作。»', '«» recovered']);
});

// One millisecond before the limit nothing is told. After it, the held words and the second from
// 1000 to 2000 are given up, while the newer speech still waits for the connection.
test('after 20 s without a session the words are raised, and their audio given up', async () => {
  const run = await cutInMidSentence();
  run.speak(2000, 2500);
  await run.wait(19_999);
  expect(run.told).toEqual(['reconnecting']);
  await run.accept(501);
  expect(run.sockets.last.heard).toEqual(['2000-2500']);
  expect(run.told).toEqual(['reconnecting', '«我想» recovered', 'lost 1 s', 'gap', 'ready']);
});

// The three refusals bring the lane to the other provider. Its session takes the replayed second
// with it, so nothing is left that could cover the held sentence, and its words are raised.
test('a replay that is lost with a session that hands nothing back is a gap', async () => {
  const run = await cutInMidSentence();
  for (const afterMs of [500, 1000, 2000]) await run.refuse(afterMs);
  await run.accept();
  run.told.length = 0;
  run.sockets.last.say({ code: 10_105 });
  expect(run.told).toEqual(['lost 1 s', 'gap', '«我想» recovered', 'reconnecting']);
});

// The lane has already failed over, so repeated refusals lead to no second change of provider,
// only to longer waits of up to 8000 ms. The status at the end is failover again instead of ready.
test('what stream-b gets no line for is heard once there is one again', async () => {
  const run = await new PlayedRecognition().start();
  for (const afterMs of [0, 500, 1000]) await run.refuse(afterMs);
  await run.accept();
  run.told.length = 0;
  run.speak(0, 1000);
  run.sockets.last.segment(1, '我想', 300);
  run.sockets.last.cut();
  run.speak(1000, 2500);
  for (const afterMs of [500, 500, 500]) await run.refuse(afterMs);
  run.speak(2500, 20_000);
  for (const afterMs of [500, 1000, 2000, 4000, 8000]) await run.refuse(afterMs);
  await run.accept(8000);
  expect(run.sockets.last.heard).toEqual(['500-20000']);
  expect(run.told).toEqual(['我想…', '«我想» recovered', 'reconnecting', 'failover']);
});

// The held words are raised, but their audio stays in the queue: 1000 to 2000 is heard together
// with the later 2000 to 4000, and no loss is told.
test('so is a replay among it, and no question is given up with its sentence', async () => {
  const run = await cutInMidSentence();
  for (const afterMs of [500, 1000, 2000]) await run.refuse(afterMs);
  await run.accept();
  run.told.length = 0;
  run.sockets.last.die();
  run.speak(2000, 4000);
  for (const afterMs of [500, 500, 500, 1000, 2000, 4000, 8000]) await run.refuse(afterMs);
  await run.accept(8000);
  expect(run.sockets.last.heard).toEqual(['1000-4000']);
  expect(run.told).toEqual(['«我想» recovered', 'reconnecting', 'failover']);
});

// No audio was sent, so there is nothing to replay, and the partial is raised right at the cut.
test('with nothing to hear again, the last partial is the sentence', async () => {
  const run = await new PlayedRecognition().ready();
  run.sockets.last.partial(1, '我想', 0);
  run.sockets.last.cut();
  expect(run.told).toEqual(['我想…', '«我想» recovered', 'reconnecting']);
});

// The second sentence shows that the first will get no final result, so the first is raised before
// the second appears.
test('a sentence that is recovered without a close comes unchanged, and in its place', async () => {
  const run = await new PlayedRecognition().ready();
  run.sockets.last.partial(1, '一', 0);
  run.sockets.last.partial(2, '二', 0);
  expect(run.told).toEqual(['一…', '«一» recovered', '二…']);
});

// Of 31 s in the queue, 30 are kept. The oldest second goes, and its loss is told before the lane
// is ready.
test('the queue keeps the newest audio, and tells what it lost', async () => {
  const run = await new PlayedRecognition().start();
  run.speak(0, 20_000);
  run.speak(20_000, 31_000);
  await run.accept();
  expect(run.sockets.last.heard).toEqual(['1000-31000']);
  expect(run.told).toEqual(['lost 1 s', 'gap', 'ready']);
});

// Replay and new speech make 30.3 s, so 0.3 s are cut from the front. The replay now begins at
// 1300, after the held sentence began at 1200, which therefore keeps its words.
test('a replay that the queue has to shorten no longer covers its sentence', async () => {
  const run = await cutInMidSentence();
  run.speak(2000, 31_300);
  await run.accept(500);
  run.sockets.last.sentence(1, '换工作。', 0, 900);
  expect(run.told.slice(1)).toEqual([
    'lost 0.3 s',
    'gap',
    'ready',
    '«换工作。»',
    '«我想» recovered',
  ]);
});

// The second socket opens but refuses the flush, and the third must get everything in order,
// including the first 100 ms, which the first socket took but never answered.
test('frames that a socket refuses, one by one or in a flush, all reach the next', async () => {
  const run = await new PlayedRecognition().ready();
  run.speak(0, 100);
  run.sockets.last.isRefusingFrames = true;
  run.speak(100, 200);
  await run.wait(500);
  run.sockets.last.accept();
  run.sockets.last.isRefusingFrames = true;
  await run.accept(500);
  expect(run.sockets.last.heard).toEqual(['0-200']);
  expect(run.controller.usageSummary()).toMatchObject([{ closes: { sendFailed: 2 } }]);
});

// One second spans 16,000 samples, or 16 for each millisecond. The replay starts at 500, so a word
// at 100 lies 600 ms into the capture: 80,000 + 600 × 16 = 89,600.
test('words that are recognised from a replay are traced to their capture', async () => {
  const run = await new PlayedRecognition().ready();
  const origin = { sourceEpoch: 3, beginSample: 80_000, endSample: 96_000 };
  run.controller.send('me', speech(0, 1000), origin);
  run.sockets.last.sentence(1, '好。', 0, 500);
  run.sockets.last.cut();
  await run.accept(500);
  const words = [
    { text: '我', begin_time: 100, end_time: 200 },
    { text: '想', begin_time: 200, end_time: 300 },
  ];
  run.sockets.last.partial(1, '我想', 100, { words });
  expect(run.events.at(-1)).toMatchObject({
    audioSource: [{ origin: { sourceEpoch: 3, beginSample: 89_600, endSample: 92_800 } }],
    wordOnsetSource: [{ origin: { beginSample: 89_600, endSample: 91_200 } }],
  });
});

// The replay starts at 1000 and the held sentence at 1200. A result up to 900 reaches 1900 and
// covers it; one up to 100 ends at 1100, so the old words are raised.
test.each([
  ['covers', 900, ['«我想换。»', '«» recovered']],
  ['ends before', 100, ['«我想换。»', '«我想» recovered']],
])(
  'a stop during a pause waits for a last result that %s the held one',
  async (_how, endMs, told) => {
    const run = await cutInMidSentence();
    await run.accept(500);
    void run.controller.pause();
    const stopped = run.controller.stop();
    run.told.length = 0;
    run.sockets.last.sentence(1, '我想换。', 0, endMs);
    run.sockets.last.event('task-finished', { usage: { duration: 12.3 } });
    // The duration of 12.3 s that the provider reports last is still booked before stop completes,
    // rounded up to 13.
    expect(await stopped).toMatchObject([{ billedSeconds: 13, gapSeconds: 0 }]);
    expect([run.told, run.clock.waiting]).toEqual([told, 0]);
    expect(run.controller.stop()).toBe(stopped);
  },
);

// Speech after the pause is ignored, so only the second from 1000 to 2000 is lost. No timer may be
// left, or the lane would connect while paused.
test('a pause without a session raises what is held, and tells of the queue as lost', async () => {
  const run = await cutInMidSentence();
  await run.controller.pause();
  run.speak(2000, 3000);
  expect(run.told).toEqual(['reconnecting', '«我想» recovered', 'lost 1 s', 'gap']);
  expect(run.clock.waiting).toBe(0);
});

// The last word ended at 1000 of 2230 ms, which leaves 1.23 s unanswered. Such a close counts as
// no reconnect, because the slot was already retiring.
test.each(['stop', 'pause'] as const)(
  'what a provider never answers after a %s is a gap, from the last word on',
  async (end) => {
    const run = await new PlayedRecognition().ready();
    run.speak(0, 2230);
    run.sockets.last.partial(1, '我想', 300, { end_time: 1000 });
    void run.controller[end]();
    await run.wait(5000);
    expect(run.told.slice(1)).toEqual(['«我想» recovered', 'lost 1.23 s', 'gap']);
    expect(run.controller.usageSummary()).toMatchObject([{ gapSeconds: 1.23, reconnects: 0 }]);
  },
);

// The second of zeros is still unanswered at the cut, but only spoken audio counts as lost, so
// neither a loss nor a gap is told.
test('silence is no loss', async () => {
  const run = new PlayedRecognition();
  run.provider = 'stream-b';
  await run.ready();
  run.speak(0, 1000);
  run.sockets.last.segment(1, '好。', 800);
  run.controller.send('me', new Int16Array(16_000));
  await run.wait(1000);
  run.sockets.last.cut();
  expect([run.told, run.sockets.last.isFinishing]).toEqual([['«好。»'], true]);
});

// The older second is heard after the newer one, so order on the socket and order in time differ.
// The sentence belongs to the newer second and must be dated by it, 800 ms before now.
test('words keep their time when what a dead line has taken is heard again behind them', async () => {
  const run = new PlayedRecognition();
  run.provider = 'stream-b';
  await run.ready();
  run.speak(0, 1000);
  await run.wait(7000);
  run.speak(7000, 8000);
  await run.accept();
  run.sockets.at(0).die();
  run.sockets.last.segment(1, '好。', 200);
  const beginMs = run.clock.now() - 800;
  expect(run.sockets.last.heard).toEqual(['7000-8000', '0-1000']);
  expect(run.events.at(-1)).toMatchObject({ text: '好。', spokenTime: { beginMs } });
});

// The second cut comes 19.9 s after the first, just within the limit. Later the limit passes while
// the sentence is still being heard, and both held parts must wait for its end and then close
// empty.
test('a sentence that goes on for longer than 20 s is quoted once, through two losses', async () => {
  const run = await cutInMidSentence();
  await run.accept(500);
  run.sockets.last.partial(1, '我想换', 200);
  await run.wait(19_400);
  run.sockets.last.cut();
  await run.accept(500);
  run.sockets.last.partial(1, '我想换工作', 200);
  await run.wait(20_000);
  run.told.length = 0;
  run.sockets.last.sentence(1, '我想换工作。', 200, 30_000);
  expect(run.sockets.last.heard).toEqual(['1000-2000']);
  expect(run.told).toEqual(['«我想换工作。»', '«» recovered', '«» recovered']);
});

// The longer partial already repeats the held words, so the held sentence must close empty, even
// though more than 20 s have passed by then.
test('a held sentence is quoted once, when stream-b is cut after hearing it again', async () => {
  const run = await cutInMidSentence();
  for (const afterMs of [500, 1000, 2000]) await run.refuse(afterMs);
  await run.accept();
  run.sockets.last.segment(1, '我想换', 700);
  run.sockets.last.cut();
  await run.accept();
  run.sockets.last.endStream();
  await run.wait(20_000);
  run.speak(2000, 3000);
  await run.accept();
  run.sockets.last.segment(1, '好。', 500);
  expect(run.told.slice(-3)).toEqual(['«我想换» recovered', '«好。»', '«» recovered']);
});
