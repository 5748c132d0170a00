import type * as Fs from 'node:fs';

/**
 * Plays a virus scanner on Windows. It looks at each new file, which can be neither renamed nor removed
 * for the first few tries: for none, unless a test says how many.
 */
export function scanned(fs: typeof Fs, scanner: { holdsForTries: number }): Partial<typeof Fs> {
  const tries = new Map<string, number>();
  function touch(path: Fs.PathLike): void {
    const file = fs.statSync(path, { throwIfNoEntry: false, bigint: true });
    if (!file?.isFile()) return;
    // Another file may come to the same place.
    const name = [path, file.ino, file.birthtimeNs].join(' ');
    const tried = tries.get(name) ?? 0;
    tries.set(name, tried + 1);
    if (tried < scanner.holdsForTries) throw Object.assign(new Error('EBUSY'), { code: 'EBUSY' });
  }
  return {
    ...fs,
    renameSync(from, to) {
      touch(from);
      fs.renameSync(from, to);
    },
    rmSync(path, options) {
      touch(path);
      fs.rmSync(path, options);
    },
  };
}
