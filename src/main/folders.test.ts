import { readdirSync, readFileSync } from 'node:fs';
import { join, posix } from 'node:path';
import { expect, test } from 'vitest';

const IMPORTS = /(?:from|import)\s*\(?\s*'(\.[^']+)'/g;

/** The folders of the core that others know only by their `index`. */
const BEHIND_THEIR_INDEX = [
  'audio',
  'exports',
  'inference',
  'interview',
  'knowledge',
  'practice',
  'questions',
  'recognition',
  'schedule',
  'screenshot',
  'statistics',
  'updates',
];

interface Import {
  file: string;
  imported: string;
}

const folderOf = (path: string): string => path.split('/')[0] ?? '';

/** What the files in the folders of the core, or of the pages, import from other folders. */
function readImports(side: 'main' | 'pages'): Import[] {
  const root = join(import.meta.dirname, '..', side);
  const paths = readdirSync(root, { encoding: 'utf8', recursive: true });
  return paths
    .map((path) => path.replaceAll('\\', '/'))
    .filter((path) => /\/.+(?<!\.test)\.tsx?$/.test(path))
    .flatMap((file) => {
      const imports = readFileSync(join(root, file), 'utf8').matchAll(IMPORTS);
      return [...imports].map(([, path = '']) => ({
        file,
        imported: posix.join(file, '..', path),
      }));
    })
    .filter(({ file, imported }) => folderOf(file) !== folderOf(imported));
}

const isPastIndex = ({ imported }: Import): boolean => imported !== `${folderOf(imported)}/index`;

test('the folders of the core import each other in no ring', () => {
  const ring = new Map<string, Set<string>>();
  for (const { file, imported } of readImports('main')) {
    if (file.includes('/testing/')) continue;
    const others = ring.get(folderOf(file)) ?? new Set();
    ring.set(folderOf(file), others.add(folderOf(imported)));
  }
  expect(ring.size).toBeGreaterThan(20);
  // What imports nothing of the rest, or isn't imported by it, is no part of a ring.
  const isOutside = ([folder, imported]: [string, Set<string>]): boolean =>
    [...imported].every((other) => !ring.has(other)) ||
    [...ring.values()].every((others) => !others.has(folder));
  for (let next = [...ring].find(isOutside); next; next = [...ring].find(isOutside)) {
    ring.delete(next[0]);
  }
  expect([...ring.keys()]).toEqual([]);
});

test('of the folders behind their index, the rest of the core imports nothing else', () => {
  const imports = readImports('main').filter(({ imported }) =>
    BEHIND_THEIR_INDEX.includes(folderOf(imported)),
  );
  expect(imports.filter(isPastIndex)).toEqual([]);
});

test('of another area the pages import only the index, and their frame imports none', () => {
  const imports = readImports('pages').filter(
    ({ imported }) => !['frame', '..'].includes(folderOf(imported)),
  );
  const isForbidden = (one: Import) => folderOf(one.file) === 'frame' || isPastIndex(one);
  expect(imports.filter(isForbidden)).toEqual([]);
});
