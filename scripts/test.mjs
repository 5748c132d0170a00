/**
 * Everything that has to hold before a change may land: types, style, tests, and the whole
 * application used as a person uses it. Installs what is missing first.
 */
import { installBrowser, installPackages, root, run } from './machine.mjs';

installPackages();
installBrowser();

const bin = (script) => `${root}/node_modules/${script}`;
const node = process.execPath;

step('types');
run(node, [bin('typescript/bin/tsc'), '-b']);

step('style');
run(node, [bin('@biomejs/biome/bin/biome'), 'ci', '--error-on-warnings', '.']);

step('tests');
runTests('!windows');

step('build');
run(node, ['scripts/build.mjs']);

step('the whole application');
runTests('windows');

/** On all cores: the runner would spare one, and so leave a small machine waiting half the time. */
function runTests(project) {
  run(node, [bin('vitest/vitest.mjs'), 'run', '--maxWorkers=100%', '--project', project]);
}

function step(name) {
  console.log(`\n— ${name}`);
}
