import { defineConfig } from 'vitest/config';

/** Loading the libraries takes longer than most tests, so many files do it once. */
const sharedProcess = { isolate: false, setupFiles: ['scripts/fresh-modules.ts'] };

const onAPage = {
  environment: 'happy-dom',
  setupFiles: ['scripts/prepare-page-tests.ts'],
  testTimeout: 15_000,
};

/** What these draw or store would be in the way of the next; to load a page takes two seconds. */
const NEED_A_PAGE_EACH = ['src/pages/**/*.test.tsx', 'src/pages/frame/session/*.test.ts'];

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'rules',
          include: ['src/shared/**/*.test.ts', 'stand-ins/{server,capture}/**/*.test.ts'],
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
          ...onAPage,
          name: 'pages',
          include: NEED_A_PAGE_EACH,
          setupFiles: [...onAPage.setupFiles, 'scripts/end-toasts.ts'],
        },
      },
      {
        test: {
          ...onAPage,
          name: 'rules of pages',
          include: ['src/pages/**/*.test.ts'],
          exclude: NEED_A_PAGE_EACH,
          ...sharedProcess,
          setupFiles: [...sharedProcess.setupFiles, ...onAPage.setupFiles],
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
        },
      },
    ],
  },
});
