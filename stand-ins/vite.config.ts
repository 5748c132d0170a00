import { readdirSync, readFileSync } from 'node:fs';
import { dirname, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { type BuildEnvironmentOptions, build, defineConfig, type Plugin } from 'vite';

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url));

const entries = {
  'shell/index': here('shell/index.ts'),
  'shell/loader': here('shell/loader.ts'),
  'shell/launch': here('shell/launch.ts'),
  'shell/viewer': here('shell/viewer/viewer.ts'),
  'shell/utility-host': here('shell/utility/utility-host.ts'),
  'server/index': here('server/index.ts'),
};

/** Builds a module on its own into one file, and gives its text. */
async function bundle(options: BuildEnvironmentOptions): Promise<string> {
  const result = await build({
    configFile: false,
    logLevel: 'error',
    build: { write: false, minify: false, ...options },
  });
  const [output] = [result].flat();
  if (!output || !('output' in output)) throw new Error('A bundle of the stand-ins came out empty');
  return output.output[0].code;
}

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
      const entry = id.replace('?script', '.ts');
      const script = await bundle({ lib: { entry, formats: ['iife'], name: 'standInShell' } });
      return `export default ${JSON.stringify(script)};`;
    },
  };
}

/** The core loads the audio module as it does a native one, with `require`. */
function captureModule(): Plugin {
  return {
    name: 'capture-module',
    async generateBundle() {
      const source = await bundle({
        ssr: here('capture/index.ts'),
        target: 'node20',
        rolldownOptions: { output: { format: 'cjs' } },
      });
      this.emitFile({ type: 'asset', fileName: 'capture/index.cjs', source });
    },
  };
}

/** The sound files lie in the build as they do here. */
function sounds(): Plugin {
  return {
    name: 'sounds',
    generateBundle() {
      for (const folder of ['capture/interview', 'capture/practice', 'server/speech']) {
        for (const name of readdirSync(here(folder))) {
          const fileName = `${folder}/${name}`;
          this.emitFile({ type: 'asset', fileName, source: readFileSync(here(fileName)) });
        }
      }
    },
  };
}

export default defineConfig({
  root: here('.'),
  logLevel: 'warn',
  plugins: [pageScripts(), captureModule(), sounds()],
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
