import { isDeepStrictEqual } from 'node:util';
import type { Page } from 'playwright-core';
import { test as plainTest } from 'vitest';
import { askCore } from './ask-core';
import { launchQuorvel, type Quorvel } from './quorvel';

interface Fixture {
  $file: { start: { quorvel: Quorvel; reset(): Promise<void> } };
  $test: {
    quorvel: Quorvel;
    /** The main window at home, with the seeded person signed in. */
    page: Page;
    /** The main window with nobody signed in. */
    loginPage: Page;
  };
}

/**
 * The tests of a file share one start. Each finds the server, the preferences, the main window's
 * place and its storage as on the first day. Whoever leaves more behind in the core (an interview
 * that runs, a quit) has an application of its own from `startQuorvel`.
 */
export const test = plainTest.extend<Fixture>({
  start: [
    // biome-ignore lint/correctness/noEmptyPattern: the runner reads from it that nothing is needed
    async ({}, use) => {
      const quorvel = await launchQuorvel();
      try {
        await use({ quorvel, reset: await noteFirstDay(quorvel) });
      } finally {
        await quorvel.stop();
      }
    },
    { scope: 'file' },
  ],
  async quorvel({ start }, use) {
    await use(start.quorvel);
    await start.reset();
  },
  page: async ({ quorvel }, use) => use(await quorvel.signIn()),
  loginPage: async ({ quorvel }, use) => use(await quorvel.forgetEverybody()),
});

/** Gives the way back to how things are now. */
async function noteFirstDay(quorvel: Quorvel): Promise<() => Promise<void>> {
  const { server, shell } = quorvel;
  const page = await quorvel.mainWindow();
  // Drawing motion without a graphics card takes a quarter of a page's work. The tests that have an
  // application of their own keep it.
  await page.emulateMedia({ reducedMotion: 'reduce' });
  const prefs = await askCore(page, 'prefs:read');
  const { id, bounds } = await quorvel.windowOf(page);

  return async () => {
    await shell.ask('setSystemDark', false);
    await shell.ask('steerSound', 'reset');
    await shell.ask('moveWindow', id, bounds);
    await page.emulateMedia({ reducedMotion: 'reduce' });
    if (!isDeepStrictEqual(await askCore(page, 'prefs:read'), prefs)) {
      await askCore(page, 'prefs:update', prefs);
    }
    server.steer.reset();
  };
}
