import { defineConfig } from 'vitest/config';

/** Loading the libraries takes longer than most tests, so many files do it once. */
const sharedProcess = { isolate: false, setupFiles: ['scripts/fresh-modules.ts'] };

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'rules',
          include: [
            'src/shared/**/*.test.ts',
            'scripts/**/*.test.ts',
            'stand-ins/{server,capture}/**/*.test.ts',
          ],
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
          testTimeout: 15_000,
          ...sharedProcess,
          setupFiles: [...sharedProcess.setupFiles, 'src/pages/frame/testing/clean-page.ts'],
        },
      },
      {
        test: {
          name: 'windows',
          include: ['stand-ins/shell/**/*.test.ts', 'e2e/**/*.test.ts'],
          // Each test has an application of its own, so they can share what they load.
          isolate: false,
          testTimeout: 60_000,
          hookTimeout: 60_000,
          expect: { poll: { timeout: 15_000 } },
        },
      },
    ],
  },
});
