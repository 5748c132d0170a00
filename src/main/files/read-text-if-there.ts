import { readFileSync } from 'node:fs';

/** Nothing when there is no such file. Fails when it is there and can't be read just now. */
export function readTextIfThere(path: string): string | undefined {
  try {
    return readFileSync(path, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    throw error;
  }
}
