import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { SESSION_KEY } from '#shared/session/session-key';
import { type Quorvel, startQuorvel } from './quorvel';
import { HOME, signIn } from './sign-in';

const MINUTE_MS = 60_000;
/** Longer than a token lives. */
const EIGHT_DAYS_MS = 8 * 24 * 60 * MINUTE_MS;

test('two windows whose tokens expire together ask once for new ones, and both stay signed in', async () => {
  const quorvel = await startQuorvel();
  const main = await signedInMainWindow(quorvel);
  await openFloatingWindow(quorvel);

  await sleepAndWakeUp(quorvel, main);

  await expect.poll(() => answers(quorvel, 'POST /auth/refresh')).toEqual([200]);
  await expectBothSignedIn(quorvel, main);
  expect(answers(quorvel, 'POST /auth/refresh')).toEqual([200]);
});

test('a login just made outlives a killed core', async () => {
  const quorvel = await startQuorvel();
  await signIn(await quorvel.mainWindow());
  await quorvel.killOnceWritten(SESSION_KEY);

  const { server, userData } = quorvel;
  const page = await (await startQuorvel({ server, userData })).mainWindow();
  await page.getByText(HOME).waitFor();
});

test('a connection lost during the refresh signs nobody out', async () => {
  const quorvel = await startQuorvel();
  const main = await signedInMainWindow(quorvel);
  await openFloatingWindow(quorvel);
  const refresh = quorvel.server.steer.always('POST /auth/refresh');
  refresh.dropReply();

  await sleepAndWakeUp(quorvel, main);
  await expect.poll(() => answers(quorvel, 'POST /auth/refresh').length).toBeGreaterThan(1);
  refresh.work();

  await expectBothSignedIn(quorvel, main);
});

test('a window that opens once the system has stopped to encrypt is signed in all the same', async () => {
  const quorvel = await startQuorvel();
  const main = await signedInMainWindow(quorvel);
  await quorvel.shell.ask('setEncryptionAvailable', false);
  // The main window is busy, and hands its tokens over a second late.
  await main.evaluate(() => {
    const { postMessage } = BroadcastChannel.prototype;
    BroadcastChannel.prototype.postMessage = function (letter) {
      setTimeout(() => postMessage.call(this, letter), 1000);
    };
  });

  await openFloatingWindow(quorvel);

  await expectBothSignedIn(quorvel, main);
});

/** From here on the time of all windows is the test's. */
async function signedInMainWindow(quorvel: Quorvel): Promise<Page> {
  const main = await quorvel.mainWindow();
  await main.clock.install();
  await main.reload();
  await signIn(main);
  return main;
}

async function openFloatingWindow(quorvel: Quorvel): Promise<void> {
  await quorvel.shell.ask('pressShortcut', 'Control+Alt+H');
  const floating = await quorvel.floatingWindow();
  await floating.reload();
  await floating.getByRole('heading', { level: 1 }).waitFor();
}

/** All windows wake up with what they should have done meanwhile. */
async function sleepAndWakeUp({ server }: Quorvel, { clock }: Page): Promise<void> {
  server.steer.passTime(EIGHT_DAYS_MS);
  await clock.fastForward(EIGHT_DAYS_MS);
}

/** Every minute each window asks who is signed in; what woke up with them is over after a few. */
async function expectBothSignedIn(quorvel: Quorvel, { clock }: Page): Promise<void> {
  const answersWithinAMinute = async () => {
    const before = answers(quorvel, 'GET /user/profile').length;
    const since = () => answers(quorvel, 'GET /user/profile').slice(before);
    await clock.fastForward(MINUTE_MS);
    // On a busy machine the second window may be seconds behind the first.
    for (let look = 0; look < 10; look++) {
      await wait(500);
      if (since().filter(Boolean).length >= 2) break;
    }
    return since();
  };
  await expect.poll(answersWithinAMinute).toEqual([200, 200]);
}

/** How the server has answered such requests so far. */
function answers({ server }: Quorvel, wanted: string): (number | null)[] {
  return server.log.filter(({ request }) => request === wanted).map(({ status }) => status);
}
