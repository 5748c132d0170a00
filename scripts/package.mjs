/**
 * Makes this system's installers and their update feed in build/release, to be uploaded to the
 * address of the feed. `QUORVEL_API_BASE` and `QUORVEL_UPDATE_FEED` say whom the release asks.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { importSource } from './build.mjs';
import { installPackages, root, run } from './machine.mjs';

/** Large, and of no use to anybody else, so it is fetched here and not installed with the rest. */
const PACKAGER = ['--yes', '--package', 'electron-builder@26.17.0', '--'];
const CONFIGURATION = 'build/installers.json';

// Comes before the sources are imported, as packages may be missing or belong to another lock
// file.
installPackages();
const { installerConfiguration, RELEASE_FOLDER } = await importSource(
  'scripts/installers/configuration.ts',
);
const { macFeed, windowsFeed } = await importSource('scripts/installers/feeds.ts');
const { certificateFrom, releaseNeeds } = await importSource('scripts/installers/readiness.ts');
const { parseReleaseNotes, RELEASE_NOTES_FILE } = await importSource(
  'src/shared/updates/release-notes.ts',
);
const { APP_ID, CALENDAR_UID_DOMAIN, WEBSITE } = await importSource(
  'src/shared/deployment-settings.ts',
);
const { version, devDependencies } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));
/**
 * May still be unset here: the configuration is written and checked all the same, and the list of
 * missing things stops the script later.
 */
const updateFeedUrl = process.env.QUORVEL_UPDATE_FEED ?? '';

const configuration = installerConfiguration({
  shellVersion: devDependencies.electron,
  updateFeedUrl,
  hasNativeModule: existsSync(join(root, 'native/build/Release')),
  certificate: certificateFrom(process.env, process.platform),
});
mkdirSync(join(root, 'build'), { recursive: true });
writeFileSync(join(root, CONFIGURATION), JSON.stringify(configuration, undefined, 2));
// Runs on any system, also where no installers can be made. A configuration that fails the schema
// ends the script here with the check's exit code.
run('npx', [...PACKAGER, 'node', 'scripts/installers/check-configuration.cjs', CONFIGURATION]);
console.log('The configuration of the installers is sound.');

/**
 * Undefined on any other system, such as Linux; the exit below keeps the later uses of it from
 * being reached then.
 */
const system = {
  darwin: { feed: 'latest-mac.yml', write: macFeed },
  win32: { feed: 'win-latest.json', write: windowsFeed },
}[process.platform];
const missing = [
  ...(system ? [] : ['a Mac or a Windows computer to make them on']),
  ...['QUORVEL_API_BASE', 'QUORVEL_UPDATE_FEED'].filter((name) => !process.env[name]),
];
if (missing.length > 0) {
  console.error(`No installers were made. Missing: ${missing.join(', ')}.`);
  process.exit(1);
}

const folder = join(root, RELEASE_FOLDER);
// The feed is made from whatever archives and installers lie in this folder, so one left from an
// earlier release would be announced with the new ones.
rmSync(folder, { recursive: true, force: true });
run(process.execPath, ['scripts/build.mjs']);
// The configuration names a feed address for the update client; "never" keeps the packager from
// publishing by it.
run('npx', [...PACKAGER, 'electron-builder', '--config', CONFIGURATION, '--publish', 'never']);

/**
 * On a Mac this takes the zip archives and leaves the disk images, which the feed doesn't mention.
 * The files are read whole, because the feeds need their digests and sizes.
 */
const artifacts = readdirSync(folder)
  .filter((name) => /\.(zip|exe)$/.test(name))
  .map((name) => ({ name, bytes: readFileSync(join(folder, name)) }));
const notes = parseReleaseNotes(readFileSync(join(root, 'resources', RELEASE_NOTES_FILE), 'utf8'));
/**
 * A version without an entry doesn't stop the release: the feed goes out with empty notes, and
 * releaseNeeds asks for them below.
 */
const releaseNotes = notes.get(version)?.markdown ?? '';
const releaseDate = new Date().toISOString();
// Throws if the packager left no file of a kind that the feed has to name.
writeFileSync(
  join(folder, system.feed),
  system.write({ version, updateFeedUrl, releaseNotes, releaseDate, artifacts }),
);
/**
 * These needs are only reported: the installers stay, and the script still ends as a success. The
 * names of the settings appear in the message as they are written here.
 */
const needs = releaseNeeds({
  platform: process.platform,
  env: process.env,
  version,
  releaseNotes,
  settings: { APP_ID, CALENDAR_UID_DOMAIN, WEBSITE },
});
console.log(
  needs.length === 0
    ? `Upload the installers and ${system.feed} from ${RELEASE_FOLDER} to ${updateFeedUrl}.`
    : [
        `The installers and ${system.feed} are in ${RELEASE_FOLDER}. Before you upload a release to ${updateFeedUrl}, it needs:`,
        ...needs.map((line) => `- ${line}.`),
      ].join('\n'),
);
