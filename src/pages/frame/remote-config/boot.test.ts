/*
 * Checks how long startBoot holds back the first screen and how often it asks the server. A fake
 * clock drives the whole run: playServer replaces the store's two refresh functions with ones that
 * log each call, and boot notes when the screen was ready. playServer has to come before boot,
 * which asks at once.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { useAuthStore } from '../session/auth-store';
import { startBoot } from './boot';
import { useRemoteConfigStore } from './remote-config-store';

const GLOBAL = { auth: { wechatLogin: true } };
const ACCOUNT = { jobTarget: { visible: true } };

let clock: FakeClock;
/** How long people have looked at the first screen. */
let readyAfterMs: number | undefined;
/**
 * The kinds of configuration asked for, in order.
 */
let asked: string[];

/** A server that gives the configuration with this attempt, each answer after a while. */
function playServer({ answersAttempt = 1, afterMs = 0 } = {}): void {
  const answer = async (what: string, config: object): Promise<void> => {
    asked.push(what);
    // Counted for each kind after the push, so the first call is attempt 1.
    const attempt = asked.filter((other) => other === what).length;
    await new Promise<void>((resolve) => void clock.setTimeout(resolve, afterMs));
    // An attempt that comes too early still resolves but leaves the store as it was, so startBoot
    // finds it must go on waiting.
    if (attempt >= answersAttempt) useRemoteConfigStore.setState(config);
  };
  useRemoteConfigStore.setState({
    refreshGlobal: () => answer('global', { global: GLOBAL }),
    refreshAccount: () => answer('account', { account: ACCOUNT }),
  });
}

async function boot(): Promise<() => void> {
  const startedMs = clock.now();
  const stop = startBoot(clock, () => {
    readyAfterMs ??= clock.now() - startedMs;
  });
  // Well past the limit of three seconds, so the screen is ready by then even without an answer.
  await clock.advance(10_000);
  return stop;
}

beforeEach(() => {
  clock = new FakeClock();
  readyAfterMs = undefined;
  asked = [];
  // The stores outlive a test: a configuration left over could end the next wait too soon.
  useRemoteConfigStore.setState({ global: undefined, account: undefined });
  useAuthStore.setState({ isLoggedIn: false });
});

describe('the first screen waits', () => {
  test('until the server has said what it allows, to everybody and to the user', async () => {
    useAuthStore.setState({ isLoggedIn: true });
    playServer({ afterMs: 400 });
    await boot();
    // Both are asked side by side, so two answers of 400 ms take 400 and not 800.
    expect([readyAfterMs, asked]).toEqual([400, ['global', 'account']]);
  });

  test('for a server that needs another try', async () => {
    playServer({ answersAttempt: 3 });
    await boot();
    // Three tries at 0, 250 and 500 ms: two gaps make up the wait.
    expect([readyAfterMs, asked.length]).toEqual([500, 3]);
  });

  test('no longer than three seconds, for answers that say nothing and for none', async () => {
    playServer({ answersAttempt: 99 });
    await boot();
    // The fourth try is the last, yet the screen waits on until the time limit.
    expect([readyAfterMs, asked.length]).toEqual([3000, 4]);

    // Only the first time is kept, so it has to be cleared before a second boot.
    readyAfterMs = undefined;
    playServer({ afterMs: 60_000 });
    await boot();
    expect(readyAfterMs).toBe(3000);
  });
});

test('a gate that has gone leaves nothing behind', async () => {
  playServer({ answersAttempt: 99 });
  // Stopped at once, when the first request is already out: hence one call, and no timer left.
  startBoot(clock, () => expect.unreachable())();
  await clock.advance(10_000);
  expect([clock.waiting, asked.length]).toEqual([0, 1]);
});
