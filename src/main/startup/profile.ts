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
