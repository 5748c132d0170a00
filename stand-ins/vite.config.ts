import { dirname, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build, defineConfig, type Plugin } from 'vite';

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url));

const entries = {
  'shell/index': here('shell/index.ts'),
  'shell/loader': here('shell/loader.ts'),
  'shell/launch': here('shell/launch.ts'),
  'shell/utility-host': here('shell/utility/utility-host.ts'),
  'server/index': here('server/index.ts'),
};

/** Bundles a module imported with `?script` into one script for a page, and gives its text. */
function pageScripts(): Plugin {
  return {
    name: 'page-scripts',
    enforce: 'pre',
    resolveId(source, importer) {
      if (!source.endsWith('?script') || !importer) return;
      return resolve(dirname(importer), source);
    },
    async load(id) {
      if (!id.endsWith('?script')) return;
      const result = await build({
        configFile: false,
        logLevel: 'error',
        build: {
          write: false,
          minify: false,
          lib: { entry: id.replace('?script', '.ts'), formats: ['iife'], name: 'standInShell' },
        },
      });
      const [bundle] = [result].flat();
      if (!bundle || !('output' in bundle)) throw new Error(`No script came of ${id}`);
      return `export default ${JSON.stringify(bundle.output[0].code)};`;
    },
  };
}

export default defineConfig({
  root: here('.'),
  logLevel: 'warn',
  plugins: [pageScripts()],
  build: {
    ssr: true,
    target: 'node20',
    outDir: here('../.cache/stand-ins'),
    // The server keeps its certificates there.
    emptyOutDir: false,
    minify: false,
    sourcemap: true,
    rolldownOptions: {
      input: entries,
      output: { entryFileNames: '[name].js', chunkFileNames: 'chunks/[name].js' },
    },
  },
});
