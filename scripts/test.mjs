/**
 * Everything that has to hold before a change may land: types, style, tests, and the whole
 * application used as a person uses it. Installs what is missing first.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { availableParallelism } from 'node:os';
import { installBrowser, installPackages, root } from './machine.mjs';

const cores = availableParallelism();

/**
 * An application keeps more than one core busy while it draws, and hardly one while it listens. Two
 * of them would leave a small machine idle for much of the time.
 */
const APPLICATIONS_AT_ONCE = Math.max(3, Math.floor(cores * 0.75));

const bin = (script) => `${root}/node_modules/${script}`;

installPackages();
installBrowser();

await step('style', [bin('@biomejs/biome/bin/biome'), 'ci', '--error-on-warnings', '.']);
// The compiler uses one core only, so the tests run beside it.
const passed = await Promise.all([
  passes('types', [bin('typescript/bin/tsc'), '-b']),
  // On all cores: the runner would spare one, and so leave a small machine waiting half the time.
  passes('tests', tests('!windows*', cores)),
]);
if (passed.includes(false)) process.exit(1);
await step('build', ['scripts/build.mjs']);
await step('the whole application', tests('windows*', APPLICATIONS_AT_ONCE));

function tests(project, workers) {
  return [bin('vitest/vitest.mjs'), 'run', `--maxWorkers=${workers}`, '--project', project];
}

async function step(name, args) {
  if (!(await passes(name, args))) process.exit(1);
}

async function passes(name, args) {
  console.log(`\n— ${name}`);
  const beganMs = performance.now();
  const [code] = await once(spawn(process.execPath, args, { cwd: root, stdio: 'inherit' }), 'exit');
  const seconds = Math.round((performance.now() - beganMs) / 1000);
  console.log(`— ${name}: ${code === 0 ? 'passed' : 'FAILED'} after ${seconds} s`);
  return code === 0;
}
