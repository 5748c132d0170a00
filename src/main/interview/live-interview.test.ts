import { expect, test, vi } from 'vitest';
import { formatTime } from './live-interview';
import { playInterviews } from './testing/played-interview';

vi.mock('electron', () => ({}));

const STOPPED = 'capture stopped keepQASaveAuth keepReportAuth';

test('time is written as hours, minutes and seconds', () => {
  expect([59, 3725, 360_000].map(formatTime)).toEqual(['00:00:59', '01:02:05', '100:00:00']);
});

test('a pause stops the clock, and recognition goes on with the press that ends it', async () => {
  const { runFor, slot, clock, hold, world, news } = playInterviews();
  await runFor(5);
  slot.current?.pause();
  expect(news()).toEqual(['beat paused', 'recognition paused', 'interview:state paused']);
  world.shownTime = '';
  await clock.advance(10_000);
  expect(world.shownTime).toBe('00:00:05');

  hold('beat');
  slot.current?.resume();
  expect(news()).toEqual(['interview:state active', 'beat', 'recognition resumed']);
  await clock.advance(2000);
  expect(world.shownTime).toBe('00:00:07');
});

test.each([0, 1000, 2999])(
  'a pause that is taken back after %i ms is none from then on',
  async (ms) => {
    const { runFor, slot, clock, hold, news } = playInterviews();
    await runFor(5);
    hold('beat');
    slot.current?.pause();
    await clock.advance(ms);
    news();
    slot.current?.resume();
    expect(news()).toEqual(['interview:state active', 'recognition resumed']);
    slot.current?.pause();
    await clock.advance(20_000);
    expect(news()).not.toContain('recognition resumed');
  },
);

test('a pause during the start comes to nothing, and the page hears so', async () => {
  const { start, hold, slot, clock, news } = playInterviews();
  hold('capture');
  void start();
  await clock.advance(0);
  news();
  slot.current?.pause();
  slot.current?.takenOver({ byDeviceClass: 'web' });
  expect(news()).toEqual(['interview:state active']);
});

test('after a sleep the server hears of a gap, and is corrected when recognition is refused for it', async () => {
  const { runFor, slot, news } = playInterviews();
  await runFor(5);
  slot.current?.wake();
  await slot.current?.correctServer();
  expect(news()).toEqual(['beat paused', 'beat']);

  slot.current?.pause();
  news();
  await slot.current?.correctServer();
  expect(news()).toEqual([]);
});

test('an interview that the server has ended expires once, and is ended with the time it had then', async () => {
  const { runFor, slot, clock, world, ending, news } = playInterviews();
  await runFor(5);
  world.beatReply = { ended: true };
  await clock.advance(60_000);
  slot.current?.takenOver({ byDeviceClass: 'web' });
  slot.current?.pause();
  slot.current?.resume();
  expect(news()).toEqual([
    'beat',
    'interview:expired ended',
    STOPPED,
    'interview:state expired',
    'interview:state expired',
  ]);
  expect(await ending.end({})).toEqual({ duration: 15 });
});

test.each([
  ['running', []],
  ['paused', ['interview:state paused']],
  ['taken over', ['interview:expired taken-over mobile']],
  ['ending', ['interview:context-changed', 'quit:end-interview']],
])('a page that comes anew to an interview that is %s is told so', async (state, expected) => {
  const { runFor, slot, world, news } = playInterviews();
  await runFor(65);
  if (state === 'paused') slot.current?.pause();
  if (state === 'taken over') slot.current?.takenOver({ byDeviceClass: 'mobile' });
  if (state === 'ending') slot.current?.beginEnding();
  news();
  world.shownTime = '';
  slot.current?.retell();
  expect([news(), world.shownTime]).toEqual([expected, '00:01:05']);
});

test('an expired login is announced once, and tears the interview down with only its end and unsaved answers kept', async () => {
  const { runFor, live, clock, news } = playInterviews();
  await runFor(5);
  live.notifyAuthExpired('SESSION_REPLACED');
  live.notifyAuthExpired();
  expect([news(), live.authToken]).toEqual([
    ['interview:login-expired SESSION_REPLACED'],
    undefined,
  ]);
  await clock.advance(60_000);
  expect(news()).toEqual([
    'capture stopped',
    'end recorded 5 s',
    'screenshots off',
    'inactive',
    'main restored',
    'unsaved rounds kept',
    'floating closed',
  ]);
  expect(clock.waiting).toBe(0);
});

test('a heartbeat that is refused for its login tears the interview down too', async () => {
  const { runFor, world, clock, slot, news } = playInterviews();
  await runFor(5);
  world.beatReply = { unauthorized: true, errorCode: 'SESSION_REPLACED' };
  await clock.advance(10_000);
  expect([news().slice(0, 2), slot.current]).toEqual([
    ['beat', 'interview:login-expired SESSION_REPLACED'],
    undefined,
  ]);
});
