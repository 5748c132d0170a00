import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'rules',
          include: ['src/shared/**/*.test.ts', 'stand-ins/server/**/*.test.ts'],
          // They keep no state of their own, so they can share what they load.
          isolate: false,
        },
      },
      {
        test: {
          name: 'core',
          include: ['src/{main,bridge}/**/*.test.ts'],
        },
      },
      {
        test: {
          name: 'pages',
          environment: 'happy-dom',
          setupFiles: ['scripts/prepare-page-tests.ts'],
          testTimeout: 15_000,
          include: ['src/pages/**/*.test.{ts,tsx}'],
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
