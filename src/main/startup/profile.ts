import { mkdirSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { app } from 'electron';

/**
 * Development would otherwise share settings, session and the one-instance lock with an installed
 * release. Comes before anything asks for the folder.
 */
export function chooseProfile(): void {
  if (app.isPackaged) return;
  const folder = `${app.getPath('userData')}-development`;
  mkdirSync(folder, { recursive: true });
  app.setPath('userData', folder);
}

/**
 * The pages lie on the disk anyway. What they load besides, such as pictures of somebody's screen,
 * must not stay there. Counts only before the shell is ready.
 */
export function loadWithoutCache(): void {
  app.commandLine.appendSwitch('disable-http-cache');
}

/** Earlier releases had a cache. The shell leaves it lying, and can't clear what it doesn't use. */
export function removeOldCache(): Promise<void> {
  return rm(join(app.getPath('userData'), 'Cache'), { recursive: true, force: true });
}
