import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'core',
          include: ['src/{main,bridge,shared}/**/*.test.ts', 'stand-ins/**/*.test.ts'],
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
          name: 'e2e',
          include: ['e2e/**/*.test.ts'],
          testTimeout: 60_000,
          hookTimeout: 60_000,
        },
      },
    ],
  },
});
