/**
 * Everything that has to hold before a change may land: types, style, tests, and the whole
 * application used as a person uses it. Installs what is missing first.
 *
 *   npm test                             all of it
 *   npm test -- zones e2e/tray.test.ts   only the test files with one of these in their paths
 *   npm test -- e2e/tray -t quits        whatever else the test runner takes may follow
 */
import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { availableParallelism } from 'node:os';
import { installBrowser, installPackages, root, run } from './machine.mjs';

const cores = availableParallelism();

/**
 * An application keeps more than one core busy while it draws, and hardly one while it listens. Two
 * of them would leave a small machine idle for much of the time.
 */
const APPLICATIONS_AT_ONCE = Math.max(3, Math.floor(cores * 0.75));

/** So begin the names of the test projects that use what was built. */
const BUILT = 'windows';

const bin = (script) => `${root}/node_modules/${script}`;
const runner = bin('vitest/vitest.mjs');

const asked = process.argv.slice(2);

installPackages();
installBrowser();

if (asked.length > 0) {
  const files = filesFor(asked);
  if (files.length === 0) {
    console.error(`No test file matches: ${asked.join(' ')}`);
    process.exit(1);
  }
  if (files.some((file) => file.startsWith(`[${BUILT}`))) {
    await step('build', ['scripts/build.mjs']);
  }
  run(process.execPath, [runner, 'run', ...asked]);
  process.exit();
}

await step('style', [bin('@biomejs/biome/bin/biome'), 'ci', '--error-on-warnings', '.']);
await step('types', [bin('typescript/bin/tsc'), '-b']);
// On all cores: the runner would spare one, and so leave a small machine waiting half the time.
await step('tests', tests(`!${BUILT}*`, cores));
await step('build', ['scripts/build.mjs']);
await step('the whole application', tests(`${BUILT}*`, APPLICATIONS_AT_ONCE));

/** The test files that the runner would take, each as `[project] path`. */
function filesFor(args) {
  const { status, stdout } = spawnSync(process.execPath, [runner, 'list', '--filesOnly', ...args], {
    cwd: root,
    encoding: 'utf8',
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  if (status !== 0) process.exit(status ?? 1);
  return stdout.split('\n').filter(Boolean);
}

function tests(project, workers) {
  return [runner, 'run', `--maxWorkers=${workers}`, '--project', project];
}

async function step(name, args) {
  console.log(`\n— ${name}`);
  const beganMs = performance.now();
  const [code] = await once(spawn(process.execPath, args, { cwd: root, stdio: 'inherit' }), 'exit');
  const seconds = Math.round((performance.now() - beganMs) / 1000);
  console.log(`— ${name}: ${code === 0 ? 'passed' : 'FAILED'} after ${seconds} s`);
  if (code !== 0) process.exit(1);
}
