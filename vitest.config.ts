import { defineConfig } from 'vitest/config';
import { PATIENCE_MS } from './e2e/patience.ts';
import { ListenersFirst } from './scripts/test-order.ts';

/** Limits only end what hangs: no test waits for one, so a busy machine gets all the time it needs. */
const patient = {
  testTimeout: 60_000,
  hookTimeout: 60_000,
  expect: { poll: { timeout: 15_000 } },
  setupFiles: ['scripts/patient-waits.ts'],
};

/** Loading the libraries takes longer than most tests, so many files do it once. */
const sharedProcess = {
  ...patient,
  isolate: false,
  setupFiles: [...patient.setupFiles, 'scripts/fresh-modules.ts'],
};

/** Newer runtimes have a page storage of their own, which would hide the page's. */
const NO_STORAGE = '--no-experimental-webstorage';

const withWindows = {
  // Each test has an application of its own, so they can share what they load.
  isolate: false,
  setupFiles: patient.setupFiles,
  testTimeout: 4 * PATIENCE_MS,
  hookTimeout: 2 * PATIENCE_MS,
  expect: { poll: { timeout: PATIENCE_MS } },
};

/** The browser drops a microphone's sound when a page gets no processor for a whole second. */
const BROWSER_SOUND = 'e2e/without-the-native-module.test.ts';

export default defineConfig({
  test: {
    sequence: { sequencer: ListenersFirst },
    projects: [
      {
        test: {
          name: 'rules',
          include: [
            'src/shared/**/*.test.ts',
            'scripts/**/*.test.ts',
            'stand-ins/{server,capture}/**/*.test.ts',
          ],
          ...patient,
          // They keep no state of their own, so they can share what they load.
          isolate: false,
        },
      },
      {
        test: {
          name: 'core',
          include: ['src/{main,bridge}/**/*.test.ts'],
          ...sharedProcess,
        },
      },
      {
        test: {
          name: 'pages',
          include: ['src/pages/**/*.test.{ts,tsx}'],
          environment: 'happy-dom',
          execArgv: process.allowedNodeEnvironmentFlags.has(NO_STORAGE) ? [NO_STORAGE] : [],
          ...sharedProcess,
          setupFiles: [...sharedProcess.setupFiles, 'src/pages/frame/testing/clean-page.ts'],
        },
      },
      {
        test: {
          name: 'windows',
          include: ['stand-ins/shell/**/*.test.ts', 'e2e/**/*.test.ts'],
          exclude: [BROWSER_SOUND],
          ...withWindows,
        },
      },
      {
        test: {
          name: 'windows, alone',
          include: [BROWSER_SOUND],
          sequence: { groupOrder: 1 },
          ...withWindows,
        },
      },
    ],
  },
});
