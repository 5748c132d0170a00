/*
 * Plays recognition against fake sockets and a fake clock to pin down how long words are still due
 * after somebody stops speaking, and what happens when they are given up. Each test begins with
 * two seconds of speech on a ready connection, then steers the last socket and compares what is
 * owed, heard or told.
 */
import { expect, test } from 'vitest';
import type { SttProvider } from '#shared/recognition/credentials';
import { PlayedRecognition } from '../testing/played-recognition';

/** Somebody has spoken for two seconds, and has just stopped. */
async function spoken(provider: SttProvider = 'stream-a') {
  const run = new PlayedRecognition();
  run.provider = provider;
  await run.ready();
  run.controller.setSpeechActive('me', true);
  run.speak(0, 2000);
  return run;
}

// At 900 ms the first 1000 ms are not over. The partial then keeps words due through 3000 ms of
// waiting, and its final sentence leaves 500 ms, which have just run out at the last check.
test('words are due until the last sentence has ended', async () => {
  const run = await spoken();
  const due: boolean[] = [];
  const note = () => due.push(run.controller.owesWords);
  note();
  run.controller.setSpeechActive('me', false);
  await run.wait(900);
  note();
  run.sockets.last.partial(1, '快了一', 0);
  await run.wait(3000);
  note();
  run.sockets.last.sentence(1, '快了一半。', 0, 2000);
  await run.wait(500);
  note();
  expect(due).toEqual([true, true, true, false]);
});

// For 8 s the unheard backlog keeps words due. The new connection starts another 1000 ms, of which
// 900 pass, and then the open second sentence takes over.
test('through a lost connection they are due until all is heard again', async () => {
  const run = await spoken();
  run.sockets.last.partial(1, '我想', 0);
  run.controller.setSpeechActive('me', false);
  run.sockets.last.cut();
  await run.wait(8000);
  expect(run.controller.owesWords).toBe(true);
  run.sockets.last.accept();
  await run.wait(900);
  expect(run.controller.owesWords).toBe(true);
  run.sockets.last.sentence(1, '我想换工作。', 0, 1900);
  run.sockets.last.partial(2, '因为', 1950);
  await run.wait(1000);
  expect(run.controller.owesWords).toBe(true);
  run.sockets.last.sentence(2, '因为远。', 1950, 2000);
  await run.wait(500);
  expect(run.controller.owesWords).toBe(false);
});

// The 3000 ms are longer than any deadline of the lane, so only the unfinished line can keep words
// due here. They end with the stream, without a further wait.
test('where stream-b repeats a cut line itself, they are due until it has done so', async () => {
  const run = await spoken('stream-b');
  run.sockets.last.segment(1, '我想', 1500);
  run.controller.setSpeechActive('me', false);
  run.sockets.last.cut();
  run.sockets.last.accept();
  await run.wait(3000);
  expect(run.controller.owesWords).toBe(true);
  run.sockets.last.endStream();
  expect(run.controller.owesWords).toBe(false);
});

// The partial is raised at once, the late result of the old socket is ignored, and the first two
// seconds are not sent again.
test('words that are given up never come, and the next are heard by a new connection', async () => {
  const run = await spoken();
  run.sockets.last.partial(1, '快了一', 0);
  const late = run.sockets.last;
  run.controller.giveUpWords();
  late.sentence(1, '快了一半。', 0, 2000);
  run.speak(3000, 4000);
  await run.accept();
  expect(run.sockets.last.heard).toEqual(['3000-4000']);
  run.sockets.last.sentence(1, '下一题。', 0, 900);
  expect(run.told.filter((told) => told.startsWith('«'))).toEqual([
    '«快了一» recovered',
    '«下一题。»',
  ]);
});

// No slot is active while the line is opening, so giving up must not start another connection: the
// number of sockets stays the same, and only the new speech is heard.
test('a line that is being opened again is left to it, without what waited for it', async () => {
  const run = await spoken();
  run.sockets.last.cut();
  await run.wait(500);
  const opening = run.sockets.all.length;
  run.controller.giveUpWords();
  run.controller.setSpeechActive('me', false);
  run.speak(3000, 4000);
  await run.accept();
  expect([run.sockets.all.length, run.sockets.last.heard]).toEqual([opening, ['3000-4000']]);
});
