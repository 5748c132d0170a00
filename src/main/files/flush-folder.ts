import { closeSync, fsyncSync, openSync } from 'node:fs';

/** A rename survives a power cut only once its folder is flushed too. */
export function flushFolder(path: string): void {
  try {
    const folder = openSync(path, 'r');
    try {
      fsyncSync(folder);
    } finally {
      closeSync(folder);
    }
  } catch {
    // Windows doesn't let a folder be opened for this.
  }
}
