import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { type Quorvel, startQuorvel } from './quorvel';
import { HOME, signIn } from './sign-in';

const MINUTE_MS = 60_000;
/** Longer than a token lives. */
const EIGHT_DAYS_MS = 8 * 24 * 60 * MINUTE_MS;

test('two windows whose tokens expire together ask once for new ones, and both stay signed in', async () => {
  const quorvel = await startQuorvel();
  const windows = await signedInWindows(quorvel);

  await sleepAndWakeUp(quorvel, windows);

  await expect.poll(() => answers(quorvel, 'POST /auth/refresh')).toEqual([200]);
  await expectSignedIn(quorvel, windows);
  expect(answers(quorvel, 'POST /auth/refresh')).toEqual([200]);
});

test('a connection lost during the refresh signs nobody out', async () => {
  const quorvel = await startQuorvel();
  const windows = await signedInWindows(quorvel);
  const refresh = quorvel.server.steer.always('POST /auth/refresh');
  refresh.dropReply();

  await sleepAndWakeUp(quorvel, windows);
  await expect.poll(() => answers(quorvel, 'POST /auth/refresh').length).toBeGreaterThan(1);
  refresh.work();

  await expectSignedIn(quorvel, windows);
});

test('a window that opens once the system has stopped to encrypt is signed in all the same', async () => {
  const quorvel = await startQuorvel();
  const main = await quorvel.mainWindow();
  await signIn(main);
  await quorvel.shell.ask('setEncryptionAvailable', false);

  await expectSignedIn(quorvel, [await openFloating(quorvel)]);
});

/** The main window and the floating window. Their time is the test's. */
async function signedInWindows(quorvel: Quorvel): Promise<Page[]> {
  const main = await quorvel.mainWindow();
  await signIn(main);
  await main.clock.install();
  await main.reload();
  await main.getByText(HOME).waitFor();
  return [main, await openFloating(quorvel)];
}

async function openFloating(quorvel: Quorvel): Promise<Page> {
  await quorvel.shell.ask('pressShortcut', 'Control+Alt+H');
  const floating = await quorvel.floatingWindow();
  await floating.clock.install();
  await floating.reload();
  await floating.getByRole('heading').waitFor();
  return floating;
}

async function sleepAndWakeUp({ server }: Quorvel, windows: readonly Page[]): Promise<void> {
  server.steer.passTime(EIGHT_DAYS_MS);
  await Promise.all(windows.map((page) => page.clock.fastForward(EIGHT_DAYS_MS)));
}

/** Each window looks after its session every minute, and gets the answer of a signed-in user. */
async function expectSignedIn(quorvel: Quorvel, windows: readonly Page[]): Promise<void> {
  for (const page of windows) {
    const before = answers(quorvel, 'GET /user/profile').length;
    await page.clock.fastForward(MINUTE_MS);
    await expect
      .poll(() => answers(quorvel, 'GET /user/profile').slice(before).at(-1), { timeout: 5000 })
      .toBe(200);
  }
}

/** How the server has answered such requests so far. */
function answers({ server }: Quorvel, wanted: string): (number | null)[] {
  return server.log.filter(({ request }) => request === wanted).map(({ status }) => status);
}
