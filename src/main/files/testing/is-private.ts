import { statSync } from 'node:fs';

/**
 * Whether nobody but the user can read what lies there. Files on Windows have no such mark: what
 * keeps others out there is the folder of the user's profile.
 */
export function isPrivate(path: string): boolean {
  return process.platform === 'win32' || (statSync(path).mode & 0o077) === 0;
}
