import { expect, test, vi } from 'vitest';
import { ID, playInterviews } from './testing/played-interview';

// Vitest hoists this above the imports, so modules that import electron load without a running
// Electron.
vi.mock('electron', () => ({}));

const ROUND = { roundNum: 3, question: '为什么？', answer: '因为', sourceType: 'voice' } as const;

test('the end waits for the last words, and is on disk before anybody hears of it', async () => {
  const { runFor, hold, ending, slot, clock, news } = playInterviews();
  await runFor(42);
  const forwardLastWords = hold('stop');
  const drained = ending.drain(ID);
  // Longer than the 3000 ms barrier timeout, yet nothing fails: the barrier is sent, and its time
  // starts, only once the held stop is through.
  await clock.advance(5000);
  slot.current?.pause();
  slot.current?.takenOver({ byDeviceClass: 'web' });
  expect(news()).toEqual(['capture stopped keepQASaveAuth']);

  await forwardLastWords();
  expect(await drained).toBe(true);
  await ending.saveRounds(ID, [ROUND]);
  // Both calls share one flight, so the first request's review decides the notice and the second
  // adds nothing. The earlier drain already passed the barrier, hence a single one below.
  const ends = await Promise.all([ending.end({ review: true }), ending.end({})]);
  await clock.advance(60_000);
  expect(ends).toEqual([{ duration: 42 }, { duration: 42 }]);
  expect(news()).toEqual([
    'barrier',
    'saved 3',
    'report',
    'end recorded 42 s, with notice',
    'screenshots off',
    'inactive',
    'floating closed',
    'main told {"review":true}',
  ]);
  expect([await ending.end({}), clock.waiting]).toEqual([{ duration: 0 }, 0]);
});

test.each([
  [{ takenOver: true, review: true }, '{"home":true}'],
  [{ review: true, again: true }, '{"review":true}'],
  [{ again: true }, '{"again":true}'],
  [{}, '{}'],
])('an end with %j tells the main window %s', async (request, notice) => {
  const { runFor, ending, news } = playInterviews();
  await runFor(1);
  await ending.end(request);
  expect(news().at(-1)).toBe(`main told ${notice}`);
});

test('a barrier that is not acknowledged in time fails the end; the next try sends a new one', async () => {
  const { runFor, ending, world, barriers, clock, news } = playInterviews();
  await runFor(5);
  world.pageAcknowledges = false;
  // The expectation is attached before the clock moves, so the rejection has a handler when it
  // comes.
  const failed = expect(ending.end({})).rejects.toThrow('STT_DRAIN_PENDING');
  await clock.advance(3000);
  await failed;

  const ended = ending.end({});
  await clock.advance(0);
  const [first, second] = barriers;
  if (!first || !second) throw new Error('Two barriers were due');
  // The first barrier has the same generation as the second, since a retry keeps its drain; only
  // the token tells them apart, 1 against 2.
  const echoes = [
    first,
    { ...second, generation: second.generation + 1 },
    { ...second, interviewId: 'another' },
    second,
  ];
  expect(echoes.map((echo) => ending.acknowledge(echo))).toEqual([false, false, false, true]);
  expect(await ended).toEqual({ duration: 5 });
  expect(news().slice(0, 4)).toEqual([
    'capture stopped keepQASaveAuth',
    'barrier',
    'barrier',
    'report',
  ]);
});

test('an interview runs on when its rounds can’t be saved; those that come with its end are on disk before it', async () => {
  const { runFor, fail, ending, clock, world, news } = playInterviews();
  await runFor(5);
  await expect(ending.drain('another')).rejects.toThrow('STT_DRAIN_PENDING');
  await expect(ending.saveRounds('another', [ROUND])).rejects.toThrow('QA_SAVE_PENDING');
  fail('save');
  await expect(ending.saveRounds(ID, [ROUND])).rejects.toThrow('refused');
  await clock.advance(1000);
  expect(world.shownTime).toBe('00:00:06');
  // These rounds go to the disk and not through the failing save, so the end still succeeds, at 5
  // + 1 = 6 seconds.
  await ending.end({ inflight: [ROUND] });
  const written = news().filter((line) => /^(kept|end)/.test(line));
  expect(written).toEqual(['kept 3', 'end recorded 6 s, with notice']);
});

test('signing out during the end records the end once, and nobody is sent anywhere', async () => {
  const { runFor, ending, slot, world, clock, news } = playInterviews();
  await runFor(5);
  world.pageAcknowledges = false;
  const ended = ending.end({ review: true });
  await clock.advance(1000);
  slot.signedOut();
  // The sign-out empties the slot 1000 ms into the barrier wait, so this end reports nothing
  // ended, while the 5 seconds were recorded by the sign-out itself.
  expect(await ended).toEqual({ duration: 0 });
  expect(news().filter((line) => /^(end|main|report)/.test(line))).toEqual([
    'end recorded 5 s',
    'main restored',
  ]);
});

test('an end that overtakes the start leaves the slot free', async () => {
  const { start, hold, ending, launches, clock } = playInterviews();
  const beginCapture = hold('capture');
  const started = start();
  await clock.advance(0);
  await ending.end({});
  await beginCapture();
  expect(await started).toBe(false);
  expect(launches.state()).toMatchObject({ active: false, starting: false });
});
