import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { readManifest, readSettings } from './settings';

/** What this run of the application was started with. */
export const settings = readSettings(process.env, process.argv);
export const manifest = readManifest(settings.appDir);

/** The stand-in's own files lie apart from those that the product writes. */
export function standInFile(name: string): string {
  const folder = join(settings.userDataDir, 'stand-in-shell');
  mkdirSync(folder, { recursive: true });
  return join(folder, name);
}
