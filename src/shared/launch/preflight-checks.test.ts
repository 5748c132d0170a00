/*
 * Runs the server and account checks of a launch against a simulated clock and compares what they
 * told the page with an expected story. `play` feeds scripted attempts to a check, and both
 * callbacks write into one array, so the order of reports and row updates is tested together with
 * the times. Reports stand in parentheses and come before the row they belong to.
 */
import { expect, test } from 'vitest';
import { sleep } from '#shared/time/clock';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { checkAccount, checkServer, type PreflightOptions } from './preflight-checks';

/** When an attempt ends, in seconds, and how: with an answer, a status, or a broken connection. */
type Attempt = [seconds: number, end: 'ok' | 'cut' | number];

/** Plays the attempts in order, and tells what the row said and what was reported, and when. */
async function play(
  attempts: Attempt[],
  check: (task: () => Promise<null>, options: PreflightOptions) => unknown = checkServer,
): Promise<string[]> {
  const clock = new FakeClock(0);
  const story: string[] = [];
  const waiting = [...attempts];
  const task = async (): Promise<null> => {
    // An unplanned extra call gets an immediate answer, so a retry that shouldn't happen would
    // show up as additional lines in the story.
    const [seconds, end] = waiting.shift() ?? [0, 'ok'];
    // Counted from the call: a second attempt of 9 s that begins at 5 s would answer at 14 s,
    // after a first one of 12 s.
    await sleep(clock, seconds * 1000);
    if (end === 'ok') return null;
    throw end === 'cut' ? new Error('cut') : { status: end };
  };
  check(task, {
    clock,
    // The clock starts at 0, so its time is also the time since the check began.
    onRow: ({ status, detail }) => story.push(`${clock.now() / 1000} s ${status}: ${detail}`),
    onReport: ({ result, duration }) => story.push(`(${result} ${duration})`),
  });
  // Far enough for the longest script: attempts of 60 s that begin at 0 s and 5 s end at 60 s and
  // 65 s.
  await clock.advance(100_000);
  return story;
}

const RETRYING = 'checking: 网络有点慢，正在重试…';
const SLOW = '10 s slow: 网络有点慢，可以开始；面试中回答可能会晚一点出来';

test.each<[string, Attempt[], string[]]>([
  ['a quick answer', [[0.3, 'ok']], ['(pass under-1s)', '0.3 s pass: 连接正常']],
  [
    'a refusal, which is not asked again',
    [[1, 503]],
    ['(fail-http 1-3s)', '1 s fail: 服务暂不可用'],
  ],
  ['an expired login', [[3, 401]], ['(fail-auth 3-5s)', '3 s fail: 登录已失效，请重新登录']],
  [
    'a first attempt that overtakes the second',
    [
      [6, 'ok'],
      [50, 'ok'],
    ],
    [`5 s ${RETRYING}`, '(pass-after-retry 5-10s)', '6 s pass: 连接正常'],
  ],
  [
    'no connection, twice',
    [
      [0, 'cut'],
      [0, 'cut'],
    ],
    [`0 s ${RETRYING}`, '(fail-network under-1s)', '0 s fail: 无法连接服务器'],
  ],
  [
    'a status, which says more than the cut after it',
    [
      [8, 'cut'],
      [1, 502],
    ],
    [`5 s ${RETRYING}`, '(fail-http 5-10s)', '8 s fail: 服务暂不可用'],
  ],
  [
    'answers after both waits',
    [
      [12, 'ok'],
      [9, 'ok'],
    ],
    [`5 s ${RETRYING}`, '(slow over-10s)', SLOW, '(late-pass over-10s)', '12 s pass: 连接正常'],
  ],
  [
    'failures after both waits',
    [
      [60, 'cut'],
      [60, 500],
    ],
    [`5 s ${RETRYING}`, '(slow over-10s)', SLOW],
  ],
])('the server row after %s', async (_what, attempts, story) => {
  expect(await play(attempts)).toEqual(story);
});

test('a slow account row names who is known here, and fails when nobody comes back', async () => {
  const story = await play(
    [
      [12, 'ok'],
      [60, 'cut'],
    ],
    (task, options) => checkAccount(task, { nickname: '林知夏' }, options),
  );
  // Skips the retry row and the report of "slow". The task then resolves to null, which for an
  // account means that nobody is logged in.
  expect(story.slice(2)).toEqual([
    '10 s slow: 林知夏（网络有点慢，连上后自动更新）',
    '(late-pass over-10s)',
    '12 s fail: 未登录',
  ]);
});
