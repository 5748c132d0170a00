/*
 * Runs `PermissionRequests` and `RelaunchHint` on a real `MediaPermissions` over an imitated Mac,
 * with a clock that the tests advance themselves. `statuses` plays the system's memory: tests set
 * it directly or through `answerPrompt`, which also settles the pending `ask`. Reminders, the
 * timeout and resets land in `seen`, in order. Everything is rebuilt before each test, because
 * `MediaPermissions` remembers what happened to the screen permission.
 */
import { beforeEach, expect, test } from 'vitest';
import type { PermissionKind, PermissionStatus } from '#shared/permissions/permission';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { MediaPermissions } from './media-permissions';
import { PermissionRequests, RelaunchHint } from './permission-requests';

let clock: FakeClock;
/** What the user sees, in order. */
let seen: unknown[];
let statuses: Record<PermissionKind, PermissionStatus>;
/**
 * Assigned when `ask` runs, so a request must have reached the prompt before a test may call it.
 */
let answerPrompt: (status: PermissionStatus) => void;
let permissions: MediaPermissions;

beforeEach(() => {
  clock = new FakeClock(1000);
  seen = [];
  statuses = { screen: 'not-determined', microphone: 'not-determined', camera: 'granted' };
  permissions = new MediaPermissions({
    platform: 'darwin',
    now: () => clock.now(),
    statusOf: (kind) => statuses[kind],
    ask: () =>
      new Promise<void>((resolve) => {
        // The status has to change before the promise resolves, since `request` reads it again
        // once `ask` has settled.
        answerPrompt = (status) => {
          statuses.microphone = status;
          resolve();
        };
      }),
    touchScreens: async () => {},
    openLink: async () => {},
  });
});

/**
 * Instances made within one test share `permissions` and `clock`, so calling this again keeps what
 * was asked before. A `platform` given here reaches `PermissionRequests` only; the
 * `MediaPermissions` below it stays on "darwin".
 */
function requests({ platform = 'darwin', busy = false, bundleId = 'com.quorvel.app' } = {}) {
  return new PermissionRequests({
    platform,
    clock,
    permissions,
    remind: (prompt) => seen.push(prompt),
    giveUpOnPrompt: () => seen.push('prompt not found'),
    isBusy: () => busy,
    bundleId: async () => bundleId || undefined,
    resetMicrophone: async (id) => {
      seen.push(`reset ${id}`);
      return true;
    },
  });
}

// The rows fall before the reminder, between the reminder and giving up, and after both.
test.each([
  [2000, []],
  [5000, [{ kind: 'microphone', tracked: true }]],
  [60_000, [{ kind: 'microphone', tracked: true }, 'prompt not found']],
])('a microphone prompt answered after %d ms', async (afterMs, reminders) => {
  const result = requests().askMicrophone();
  await clock.advance(afterMs);
  answerPrompt('granted');
  expect((await result).granted).toBe(true);
  // Another minute after the answer must add nothing: the watch has to drop its timers once the
  // prompt is settled.
  await clock.advance(60_000);
  expect(seen).toEqual(reminders);
  expect(clock.waiting).toBe(0);
});

test('a microphone that was decided on before brings up no prompt to look for', async () => {
  // "denied" is already a decision, so no watch is started and the minute passes without a
  // reminder. The imitated `ask` still waits for its answer, because `request` calls it whatever
  // the status is.
  statuses.microphone = 'denied';
  const result = requests().askMicrophone();
  await clock.advance(60_000);
  answerPrompt('denied');
  expect((await result).shouldBlock).toBe(true);
  expect(seen).toEqual([]);
});

// The first call finds "not-determined" and reminds, untracked because no answer is awaited; the
// second finds "denied" and stays quiet.
test('only the first request for the screen points at the system prompt', async () => {
  await requests().askScreen();
  statuses.screen = 'denied';
  await requests().askScreen();
  expect(seen).toEqual([{ kind: 'screen', tracked: false }]);
});

test('a status that cannot be read is an answer, not a failure', async () => {
  // The throwing getter makes `MediaPermissions.check` throw. `check` catches that directly, and
  // `askScreen` gets there through its rejected request, so both end in an "unknown" verdict.
  Object.defineProperty(statuses, 'screen', {
    get() {
      throw new Error('the shell is busy');
    },
  });
  expect(requests().check('screen').status).toBe('unknown');
  expect((await requests().askScreen()).status).toBe('unknown');
});

// The first row is both busy and not a Mac, yet expects "not-mac", which pins down the order of
// the checks.
test.each([
  [{ platform: 'win32', busy: true }, 'not-mac'],
  [{ busy: true }, 'interview-active'],
  [{ bundleId: '' }, 'no-bundle-id'],
])('with %j the microphone is not reset: %s', async (facts, reason) => {
  expect(await requests(facts).resetMicrophone()).toEqual({ ok: false, reason });
  expect(seen).toEqual([]);
});

test('after a reset the system asks again', async () => {
  statuses.microphone = 'denied';
  const reply = requests().resetMicrophone();
  // Gives the bundle id and the reset, which are both awaited, time to finish, so that the prompt
  // is up before it is answered.
  await clock.advance(0);
  answerPrompt('granted');
  expect(await reply).toEqual({ ok: true, granted: true });
  // No reminder appears although a prompt was raised: a reset requests the microphone without the
  // watch that `askMicrophone` adds.
  expect(seen).toEqual(['reset com.quorvel.app']);
  expect(await requests().resetMicrophone()).toEqual({ ok: false, reason: 'already-granted' });
});

test('each visit to the screen settings gives one hint at a restart', async () => {
  const hint = new RelaunchHint('darwin', permissions);
  const focus = () => hint.isDue(clock.now());
  expect(focus()).toBe(false);

  await permissions.openPermissionSettings('screen');
  await clock.advance(5000);
  // The visit was recorded at 1000 and the first focus at 6000 uses it up, so the second is
  // silent. Opening the settings again records 6000, a new visit with its own hint.
  expect([focus(), focus()]).toEqual([true, false]);

  await permissions.openPermissionSettings('screen');
  expect([focus(), focus()]).toEqual([true, false]);
});
