import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { build, defineConfig, type Plugin, type Rolldown } from 'vite';
import { DEV_ORIGIN } from './src/shared/deployment-settings.ts';

const FIRST_FRAME = 'boot.js';

/**
 * Paints the window before the pages' program loads. That takes a classic script, which the build
 * would leave alone, and a file of its own, since the content policy admits no inline ones.
 */
function firstFrameScript(): Plugin {
  const make = async (): Promise<string> => {
    const result = await build({
      configFile: false,
      logLevel: 'warn',
      build: {
        write: false,
        lib: {
          entry: fileURLToPath(new URL('src/pages/boot.ts', import.meta.url)),
          formats: ['iife'],
          name: 'boot',
        },
      },
    });
    const [{ output }] = result as Rolldown.RolldownOutput[];
    return output[0].code;
  };
  return {
    name: 'first-frame-script',
    transformIndexHtml: (_html, { path }) =>
      path !== '/index.html'
        ? []
        : [{ tag: 'script', attrs: { src: `./${FIRST_FRAME}` }, injectTo: 'body-prepend' }],
    configureServer(server) {
      server.middlewares.use(`/${FIRST_FRAME}`, async (_request, response, next) => {
        try {
          response.setHeader('Content-Type', 'text/javascript').end(await make());
        } catch (error) {
          next(error);
        }
      });
    },
    async generateBundle() {
      this.emitFile({ type: 'asset', fileName: FIRST_FRAME, source: await make() });
    },
  };
}

const ADDRESS = {
  host: new URL(DEV_ORIGIN).hostname,
  port: Number(new URL(DEV_ORIGIN).port),
  strictPort: true,
};

/** The pages: built into files, or served as they are while somebody works on them. */
export default defineConfig({
  root: 'src/pages',
  // Packaged pages are loaded from files, so they name their parts relative to themselves.
  base: './',
  plugins: [react(), firstFrameScript()],
  server: ADDRESS,
  preview: ADDRESS,
  build: {
    outDir: '../../dist/renderer',
    emptyOutDir: true,
    target: 'chrome138',
    chunkSizeWarningLimit: 4000,
    license: { fileName: 'licences.md' },
    rolldownOptions: {
      input: ['src/pages/index.html', 'src/pages/sound/index.html'].map((page) =>
        fileURLToPath(new URL(page, import.meta.url)),
      ),
    },
  },
});
