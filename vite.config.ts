import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';
import { DEV_ORIGIN } from './src/shared/deployment-settings.ts';

/** The pages: built into files for the packaged form, served as they are in development. */
export default defineConfig({
  root: 'src/pages',
  // Packaged pages are loaded from files, so they name their parts relative to themselves.
  base: './',
  plugins: [react()],
  server: {
    host: new URL(DEV_ORIGIN).hostname,
    port: Number(new URL(DEV_ORIGIN).port),
    strictPort: true,
  },
  build: {
    outDir: '../../dist/renderer',
    emptyOutDir: true,
    target: 'chrome138',
    chunkSizeWarningLimit: 4000,
  },
});
