/*
 * Checks when `watchLine` declares a line dead, using an emitter that answers pings until 10 s on
 * a fake clock.
 */
import { EventEmitter } from 'node:events';
import { expect, test } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { watchLine } from './line-watch';

/** A line that dies after 10 s, with a provider that says `answer` to each ping before that. */
async function diesAt(answer: 'pong' | 'message' | undefined, first = answer) {
  const clock = new FakeClock(0);
  const deaths: number[] = [];
  let pings = 0;
  const line = Object.assign(new EventEmitter(), {
    ping() {
      // `first` answers only the first ping, so a line can pong once and then just send messages.
      const says = pings++ === 0 ? first : answer;
      if (says && clock.now() < 10_000) clock.setTimeout(() => line.emit(says), 100);
    },
  });
  watchLine(line, clock, () => {
    deaths.push(clock.now());
    // A death closes the line, which must end the watch.
    line.emit('close');
  });
  await clock.advance(70_000);
  line.emit('close');
  // After a close no timer may be left, whether the line was declared dead or not.
  expect(clock.waiting).toBe(0);
  return deaths;
}

test.each([
  ['answers pings', 'pong', 'pong', [18_000]],
  ['answered one, and then spoke', 'message', 'pong', [18_000]],
  ['has never answered one', 'message', 'message', []],
  ['never said anything', undefined, undefined, []],
] as const)('a dead line to a provider that %s', async (_who, answer, first, expected) => {
  expect(await diesAt(answer, first)).toEqual(expected);
});
