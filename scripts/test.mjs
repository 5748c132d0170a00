/**
 * Everything that has to hold before a change may land: types, style, tests, and the whole
 * application used as a person uses it. Installs what is missing first.
 */
import { availableParallelism } from 'node:os';
import { installBrowser, installPackages, root, run } from './machine.mjs';

const cores = availableParallelism();

/**
 * An application keeps more than one core busy while it draws, and hardly one while it listens. Two
 * of them would leave a small machine idle for much of the time.
 */
const APPLICATIONS_AT_ONCE = Math.max(3, Math.floor(cores * 0.75));

const bin = (script) => `${root}/node_modules/${script}`;

installPackages();
installBrowser();

step('types', [bin('typescript/bin/tsc'), '-b']);
step('style', [bin('@biomejs/biome/bin/biome'), 'ci', '--error-on-warnings', '.']);
// On all cores: the runner would spare one, and so leave a small machine waiting half the time.
step('tests', tests('!windows', cores));
step('build', ['scripts/build.mjs']);
step('the whole application', tests('windows', APPLICATIONS_AT_ONCE));

function tests(project, workers) {
  return [bin('vitest/vitest.mjs'), 'run', `--maxWorkers=${workers}`, '--project', project];
}

function step(name, args) {
  console.log(`\n— ${name}`);
  const beganMs = performance.now();
  run(process.execPath, args);
  console.log(`— ${name}: ${Math.round((performance.now() - beganMs) / 1000)} s`);
}
