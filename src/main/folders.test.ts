import { readdirSync, readFileSync } from 'node:fs';
import { join, normalize } from 'node:path';
import { expect, test } from 'vitest';

const IMPORTS = /(?:from|import)\s*\(?\s*'(\.[^']+)'/g;

const folderOf = (path: string): string => path.split(/[\\/]/)[0] ?? '';

/** The folders of the core, each with those that it imports. */
function readFolders(): Map<string, Set<string>> {
  const folders = new Map<string, Set<string>>();
  for (const file of readdirSync(import.meta.dirname, { encoding: 'utf8', recursive: true })) {
    if (!/[\\/].+(?<!\.test)\.ts$/.test(file) || /[\\/]testing[\\/]/.test(file)) continue;
    const folder = folderOf(file);
    const imported = folders.get(folder) ?? new Set();
    folders.set(folder, imported);
    const text = readFileSync(join(import.meta.dirname, file), 'utf8');
    for (const [, path = ''] of text.matchAll(IMPORTS)) {
      const other = folderOf(normalize(join(file, '..', path)));
      if (other !== folder) imported.add(other);
    }
  }
  return folders;
}

test('the folders of the core import each other in no ring', () => {
  const ring = readFolders();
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
