import { expect, test } from 'vitest';
import { Connection } from '#shared/api/connection';
import { FakeClock } from '#shared/time/testing/fake-clock';
import type { ForcedUpdateInfo } from '#shared/updates/update-state';
import { AnnouncementChecker } from './announcement-checker';

/** An hour, and the delay that the run has drawn. */
const PERIOD_MS = 3_660_000;
const PLAIN = 'platform=desktop&version=4.9.0-beta.1';

const force = (minVersion: string, more = {}) => ({ type: 'FORCE_UPDATE', minVersion, ...more });

/** The server gives these replies in turn, a number as a status, and then the last one for good. */
function startChecker(...replies: (object | number)[]) {
  const clock = new FakeClock();
  const asked: string[] = [];
  const demands: ForcedUpdateInfo[] = [];
  const fetch = async (url: string) => {
    asked.push(new URL(url).search.slice(1));
    const reply = replies.length > 1 ? replies.shift() : replies[0];
    return typeof reply === 'number' ? Response.json({}, { status: reply }) : Response.json(reply);
  };
  const checker = new AnnouncementChecker({
    server: new Connection({ base: 'https://quorvel.example/api/v1', fetch, clock }),
    clock,
    platform: 'darwin',
    runningVersion: '4.9.0-beta.1',
    random: () => 0.5,
    isInternalDevice: () => false,
    dispatchForced: async (demand) => void demands.push(demand),
    reportFailure: (error) => expect.unreachable(String(error)),
  });
  checker.start();
  /** Reading a body takes turns of the event loop, which the clock doesn't wait for. */
  const pass = async (ms: number): Promise<void> => {
    await clock.advance(ms);
    for (let turn = 0; turn < 5; turn++) await new Promise(setImmediate);
  };
  return { checker, clock, pass, asked, demands };
}

test('the launch is asked for with the first login state until the server has answered', async () => {
  const { checker, clock, pass, asked } = startChecker(503, []);
  checker.noteLaunchAuthState(true);
  checker.noteLaunchAuthState(false);
  for (const ms of [5000, PERIOD_MS - 5000, PERIOD_MS]) await pass(ms);
  expect(asked).toEqual([
    `${PLAIN}&os=mac&reason=launch&authed=1`,
    `${PLAIN}&os=mac&reason=launch&authed=1`,
    `${PLAIN}&os=mac&reason=poll&authed=0`,
  ]);
  checker.stop();
  expect(clock.waiting).toBe(0);
});

test('a page that never tells the login state holds the launch up for 15 seconds', async () => {
  const { pass, asked } = startChecker([]);
  await pass(19_999);
  expect(asked).toEqual([]);
  for (const ms of [1, PERIOD_MS]) await pass(ms);
  expect(asked).toEqual([`${PLAIN}&os=mac&reason=launch&authed=0`, `${PLAIN}&os=mac&reason=poll`]);
});

test('a server that refuses the extended form gets the plain one, at once and from then on', async () => {
  const { pass, asked, demands } = startChecker(400, [force('5.0.0')]);
  await pass(20_000);
  expect(demands).toHaveLength(1);
  await pass(PERIOD_MS);
  expect(asked.slice(1)).toEqual([PLAIN, PLAIN]);
});

test('the first demand that applies is passed on, each of them once', async () => {
  const list = [
    null,
    { type: 'NOTICE', minVersion: '9.0.0' },
    force('4.9.0-beta.1'),
    force('4.9.0', { title: '有问题', contentMd: '' }),
    force('5.0.0'),
  ];
  const newer = force('5.1.0', { contentMd: '## 原因', ctaText: '现在更新' });
  const { pass, demands } = startChecker({ data: list }, list, { data: {} }, { items: [newer] });
  for (const ms of [20_000, PERIOD_MS, PERIOD_MS, PERIOD_MS]) await pass(ms);
  expect(demands).toMatchObject([
    { version: '4.9.0', reason: '有问题', cta: '立即升级', source: 'announcement' },
    { version: '5.1.0', reason: '## 原因', cta: '现在更新' },
  ]);
});
