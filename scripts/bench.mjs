/**
 * Measures what has to stay fast, and prints each figure beside its aim.
 *
 *   npm run bench               all of them
 *   npm run bench -- hearing    those with that name
 */
import { join } from 'node:path';
import { buildCore, buildScript, buildStandIns } from './build.mjs';
import { installPackages, root, run } from './machine.mjs';

// Built as the core is, since loaders of sources slow loops down; and beside the recordings.
const outDir = '.cache/stand-ins/bench';

installPackages();
await Promise.all([buildCore(), buildStandIns()]);
await buildScript({ entry: 'scripts/bench/index.ts', outDir, format: 'es', fileName: 'index.js' });
run(process.execPath, [join(root, outDir, 'index.js'), ...process.argv.slice(2)]);
