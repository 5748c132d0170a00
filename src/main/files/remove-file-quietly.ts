import { rmSync } from 'node:fs';

/** Deletes a file that nobody needs any more; one that can't go now is replaced or found later. */
export function removeFileQuietly(path: string): void {
  try {
    rmSync(path, { force: true });
  } catch {
    // Nothing depends on it.
  }
}
