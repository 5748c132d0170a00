import { accessSync } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';

/** The pages' entry document in a packaged build. */
export const entryPagePath = (): string => join(app.getAppPath(), 'dist/renderer/index.html');

/** A window without its page never shows itself, and the process would run on unseen. */
export function demandEntryPage(): void {
  if (app.isPackaged) accessSync(entryPagePath());
}
