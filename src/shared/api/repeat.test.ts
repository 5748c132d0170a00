/*
 * Plays scripted server answers to the three senders on a fake clock, and checks what comes out
 * and after how many seconds. `played` turns a list of fates into a request function; `outcomeOf`
 * runs the work to its end and reduces it to a pair such as ['done', 4].
 */
import { expect, test } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { ApiFailure } from './failure';
import { sendDeletion, sendOnce, sendUntilAnswered } from './repeat';

/** What comes of a request: a reply, or a failure, after so many seconds. */
type Fate = readonly [what: 'done' | 'none' | 'network' | 'timeout' | number, seconds?: number];

/** Meets one fate after the other, the last one for ever, and says so in its diary. */
function played(clock: FakeClock, diary: string[], name: string, ...fates: readonly Fate[]) {
  const startMs = clock.now();
  let next = 0;
  return async () => {
    diary.push(`${(clock.now() - startMs) / 1000} ${name}`);
    const [what, seconds = 0] = fates[Math.min(next++, fates.length - 1)] as Fate;
    if (seconds > 0) await new Promise<void>((end) => clock.setTimeout(end, seconds * 1000));
    if (typeof what === 'number') throw new ApiFailure({ status: what, body: undefined });
    if (what === 'network' || what === 'timeout') throw new ApiFailure(what);
    // 'none' resolves with undefined, which `sendOnce` takes for a write that wasn't done.
    return what === 'done' ? 'done' : undefined;
  };
}

async function outcomeOf(clock: FakeClock, work: Promise<unknown>): Promise<unknown[]> {
  const startMs = clock.now();
  // Attached before the clock moves, so that the time is read when the work settles and not after
  // the whole advance.
  const outcome = work.then(
    () => ['done', (clock.now() - startMs) / 1000],
    (error: ApiFailure) => [error.status ?? error.kind, (clock.now() - startMs) / 1000],
  );
  // Must outlast the slowest case, which takes 70 seconds; otherwise the outcome would stay
  // pending.
  await clock.advance(300_000);
  return outcome;
}

/**
 * Four failed tries with a pause of one second after each put the fifth at second 4.
 */
const RESTART: Fate[] = [['network'], [503], [502], [503]];

// With 503 for ever, tries start at seconds 0 to 8, and the one at 8 has used up the 8000 ms, so
// its error is thrown. The limit is looked at only after a failure: a reply after 50 seconds still
// counts, while a timeout after 60 leaves no second try.
test.each<[string, Fate[], ...outcome: unknown[]]>([
  ['outlasts a restart', [...RESTART, ['done']], 'done', 4],
  ['is given up when nothing comes back', [['network'], [503]], 503, 8],
  ['is told at once of a fault of the server', [[500], ['done']], 500, 0],
  ['may take its time', [['done', 50]], 'done', 50],
  ['is sent once on a silent line', [['timeout', 60]], 'timeout', 60],
  ['is called off by a refusal', [['network'], [409]], 409, 1],
])('a write that may be repeated %s', async (_, fates, ...outcome) => {
  const clock = new FakeClock();
  const send = played(clock, [], 'send', ...fates);
  expect(await outcomeOf(clock, sendUntilAnswered(clock, send))).toEqual(outcome);
});

test.each<[string, Fate[], ...outcome: unknown[]]>([
  ['is lost in a restart is done', [...RESTART, [404]], 'done', 4],
  ['goes to the browser’s own second try is done', [[503], [404]], 'done', 1],
  ['says that it failed has failed', [[500], [404]], 500, 0],
])('a deletion whose reply %s', async (_, fates, ...outcome) => {
  const clock = new FakeClock();
  const send = played(clock, [], 'delete', ...fates);
  expect(await outcomeOf(clock, sendDeletion(clock, send))).toEqual(outcome);
});

// On the silent line the write takes 60 seconds and the look is cut off after 10, which makes 70;
// the error thrown is still that of the write.
test.each<[string, Fate[], Fate[], ...outcome: unknown[]]>([
  ['is found after a restart', [['network']], [[503], [503], ['done']], 'done', 2],
  ['is found after the browser’s own second try', [[503]], [['done']], 'done', 0],
  ['is not found, and has failed', [['network']], [['none']], 'network', 0],
  ['keeps nobody for long on a silent line', [['timeout', 60]], [['timeout', 60]], 'timeout', 70],
  ['is refused', [[409]], [['done']], 409, 0],
])('a write that must happen once %s', async (_, sent, looked, ...outcome) => {
  const clock = new FakeClock();
  const diary: string[] = [];
  const send = played(clock, diary, 'send', ...sent);
  const look = played(clock, diary, 'look', ...looked);
  expect(await outcomeOf(clock, sendOnce(clock, send, look))).toEqual(outcome);
  // Whatever the look finds, the write itself goes out once, at second 0.
  expect(diary.filter((line) => line.endsWith('send'))).toEqual(['0 send']);
});
