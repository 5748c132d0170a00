/** Checks a configuration by the packager's own schema. `npx` runs it, with the packager on PATH. */
const { readFileSync } = require('node:fs');
const { delimiter, dirname } = require('node:path');

const paths = process.env.PATH.split(delimiter).map((folder) => dirname(dirname(folder)));
const { validateConfiguration } = require(
  require.resolve('app-builder-lib/out/util/config/config', { paths }),
);

validateConfiguration(JSON.parse(readFileSync(process.argv[2], 'utf8')), {
  isEnabled: false,
}).catch((error) => {
  console.error(error.message);
  process.exit(1);
});
