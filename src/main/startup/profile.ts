import { mkdirSync } from 'node:fs';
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
