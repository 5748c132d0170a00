/*
 * Writes the two texts by which installed copies find a release: YAML for macOS, JSON for Windows.
 * Both choose artifacts by the ending of the name and hash the bytes they are handed, so neither
 * reads the disk. macOS gets bare file names, Windows full addresses.
 */
import { createHash } from 'node:crypto';

const digest = ({ bytes }, kind) => createHash(kind).update(bytes).digest();
/**
 * Throws when nothing matches, so callers can take the first entry unchecked.
 */
function endingIn({ artifacts }, ending) {
  const [first, ...more] = artifacts.filter(({ name }) => name.endsWith(ending));
  if (!first) throw new Error(`The release has no ${ending} file`);
  return [first, ...more];
}
/** `latest-mac.yml`. The update client picks the archive for its processor by the name. */
export function macFeed(release) {
  const files = endingIn(release, '.zip').flatMap((archive) => [
    `  - url: ${archive.name}`,
    `    sha512: ${digest(archive, 'sha512').toString('base64')}`,
    `    size: ${archive.bytes.length}`,
  ]);
  // Indenting by two spaces keeps a colon or # in the notes plain text; empty notes drop the key.
  const notes = release.releaseNotes.trim();
  return [
    `version: ${release.version}`,
    'files:',
    ...files,
    `releaseDate: '${release.releaseDate}'`,
    ...(notes ? ['releaseNotes: |', ...notes.split('\n').map((line) => `  ${line}`)] : []),
    '',
  ].join('\n');
}
/** `win-latest.json`. An installed copy is sent to the installer, a portable one to the archive. */
export function windowsFeed(release) {
  const { version, releaseNotes, releaseDate, updateFeedUrl } = release;
  const describe = (ending) => {
    const [file] = endingIn(release, ending);
    return {
      url: `${updateFeedUrl.replace(/\/+$/, '')}/${encodeURIComponent(file.name)}`,
      size: file.bytes.length,
      sha256: digest(file, 'sha256').toString('hex'),
    };
  };
  // The archive's size and sha256 land beside downloadUrl at the top level, while the installer
  // keeps its own object.
  const { url: downloadUrl, ...archive } = describe('.zip');
  const installer = describe('.exe');
  const manifest = { version, downloadUrl, ...archive, installer, releaseNotes, releaseDate };
  return `${JSON.stringify(manifest, undefined, 2)}\n`;
}
