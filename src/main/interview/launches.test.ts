import { expect, test, vi } from 'vitest';
import { ID, playInterviews } from './testing/played-interview';

vi.mock('electron', () => ({}));

const IDLE = { active: false, starting: false, interviewId: null, practiceActive: false };
const key = (number: number) => `abcdef00-0000-4000-8000-${String(number).padStart(12, '0')}`;

test('a start takes the slot at once, and begins to listen only when the page is there', async () => {
  const { start, hold, launches, news, clock } = playInterviews();
  const loadPage = hold('page');
  const started = start();
  expect(launches.state()).toEqual({ ...IDLE, active: true, starting: true, interviewId: ID });
  await clock.advance(0);
  expect(news()).toEqual([
    'preview stopped',
    'active',
    'main minimized',
    'screenshots on',
    'floating opened',
  ]);

  expect(await start({ interviewId: key(2) })).toBe(false);
  await loadPage();
  expect(await started).toBe(true);
  expect(news()).toEqual(['capture started', 'beat', 'interview:context-changed']);
  expect(launches.state()).toEqual({ ...IDLE, active: true, interviewId: ID });
});

const GIVEN_BACK = ['screenshots off', 'inactive', 'main in front'];
const GIVEN_UP = ['capture stopped', 'report, if any', 'floating closed', ...GIVEN_BACK];

test.each([
  ['binding', GIVEN_BACK],
  ['page', ['screenshots on', 'floating opened', ...GIVEN_UP]],
  ['capture', ['screenshots on', 'floating opened', 'capture started', ...GIVEN_UP]],
] as const)('a start whose %s fails leaves nothing in the way', async (what, expected) => {
  const { start, fail, mend, launches, news, clock } = playInterviews();
  fail(what);
  expect(await start()).toBe(false);
  expect(news().slice(3)).toEqual(expected);

  mend();
  expect(await start()).toBe(true);
  // The window of the failed start has closed only now.
  await clock.advance(100);
  expect(launches.state().active).toBe(true);
});

test('why a start couldn’t listen is known until the next one, also once capture runs anew', async () => {
  const { start, fail, launches, world } = playInterviews();
  const noOutput = {
    kind: 'output',
    code: 'OUTPUT_CAPTURE_FAILED',
    message: '收不到声音',
  } as const;
  world.captureError = noOutput;
  fail('capture');
  await start();
  world.captureError = null;
  expect(launches.state()).toEqual({ ...IDLE, captureError: noOutput });

  world.captureError = noOutput;
  fail('page');
  await start();
  expect(launches.state()).toEqual(IDLE);
});

test.each(['whose window is closed', 'that the server ends'])(
  'a start %s while capture begins has failed, and its person sees so',
  async (what) => {
    const { start, hold, closeFloatingByHand, slot, world, launches, news, clock } =
      playInterviews();
    const beginCapture = hold('capture');
    const started = start();
    await clock.advance(0);
    world.beatReply = { ended: true };
    if (what === 'whose window is closed') closeFloatingByHand();
    else await slot.current?.correctServer();
    await beginCapture();
    expect([await started, launches.state()]).toEqual([false, IDLE]);
    expect(news().at(-1)).toBe('main in front');
  },
);

test.each(['binding', 'page', 'capture'] as const)(
  'signing out while a start waits for its %s ends the start, also after an earlier sign-out',
  async (what) => {
    const { start, hold, slot, launches, news, clock } = playInterviews();
    slot.signedOut();
    const goOn = hold(what);
    const started = start();
    await clock.advance(0);
    slot.signedOut();
    expect(news()).toContain('main in front');
    await clock.advance(0);
    news();
    await goOn();
    expect([await started, launches.state(), news()]).toEqual([false, IDLE, []]);
  },
);

test('each sign-out closes a floating window that was called up without an interview', async () => {
  const { slot, world, clock, news } = playInterviews();
  for (const _time of ['first', 'second']) {
    world.floating = { onClosed() {} };
    slot.signedOut();
    await clock.advance(0);
    expect(news()).toContain('floating closed');
  }
});

test('a running interview refuses the next one and comes forward; so does a practice refuse it', async () => {
  const { start, runFor, ending, world, news } = playInterviews();
  await runFor(1);
  expect(await start()).toBe(false);
  expect(news()).toEqual(['interview_launch_refused: interview-active', 'floating raised']);

  await ending.end({});
  news();
  world.practiceActive = true;
  expect([await start(), news()]).toEqual([false, []]);
});

test('an interview whose window closes is ended, and the next launch hears of it once', async () => {
  const { runFor, closeFloatingByHand, launches, news } = playInterviews();
  await runFor(7);
  closeFloatingByHand();
  expect(news()).toEqual([
    'interview_stale_cleared: floating-closed',
    'capture stopped',
    'report, if any',
    'end recorded 7 s',
    'screenshots off',
    'inactive',
    'main restored',
  ]);
  expect([launches.prepare(), launches.prepare()]).toEqual([
    { active: false, cleared: true },
    { active: false },
  ]);
});

test('an end that is stuck for 15 s makes room for the next start', async () => {
  const { runFor, start, hold, ending, clock, news } = playInterviews();
  await runFor(7);
  const stopAtLast = hold('stop');
  const ended = ending.end({});
  await clock.advance(14_999);
  expect(await start()).toBe(false);
  await clock.advance(1);
  expect(await start({ interviewId: key(2) })).toBe(true);
  expect(news()).toEqual(
    expect.arrayContaining(['interview_stale_cleared: end-stuck', 'end recorded 7 s']),
  );

  await stopAtLast();
  expect([await ended, news()]).toEqual([{ duration: 0 }, []]);
});

test('the window of a stuck end first hands over its answers, and is nobody else’s', async () => {
  const { runFor, start, hold, slot, ending, clock, news } = playInterviews();
  await runFor(7);
  hold('stop');
  void ending.end({});
  await clock.advance(15_000);
  const handOver = hold('hand-over');
  news();
  const starts = [start({ interviewId: key(2) })];
  await clock.advance(0);
  slot.signedOut();
  starts.push(start({ interviewId: key(3) }), start({ interviewId: key(4) }));
  await clock.advance(0);
  expect(news().filter((line) => /floating|rounds/.test(line))).toEqual([]);

  await handOver();
  // The first has lost its login, and the second is there before the third.
  expect(await Promise.all(starts)).toEqual([false, true, false]);
  expect(news().filter((line) => /floating|rounds/.test(line))).toEqual([
    'unsaved rounds kept',
    'floating closed',
    'floating opened',
  ]);
});

test('a blocked creation never starts; keys are blocked only while nothing runs, and only 256', async () => {
  const { start, launches } = playInterviews();
  const blocked = Array.from({ length: 257 }, (_, number) => launches.block(key(number)));
  expect(blocked.lastIndexOf(true)).toBe(255);
  expect(launches.block(key(0).toUpperCase())).toBe(true);

  expect(await start({ launchRequestKey: key(1).toUpperCase() })).toBe(false);
  expect(await start({ launchRequestKey: key(256) })).toBe(true);
  expect(launches.block(key(0))).toBe(false);
});
