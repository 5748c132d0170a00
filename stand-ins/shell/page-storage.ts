import { readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { takeTurns } from '#shared/base/in-turn';
import { pageTargets } from './browser';
import { settings, standInFile } from './run';

/*
 * What pages from files have stored dies with the core in the real shell, unless it was written: that
 * happens when the core asks for it, and otherwise so seldom that nobody may count on it. Chromium
 * outlives a killed core here and writes everything. So for tests a copy is kept of what would be on
 * the disk by now, and a start that finds one goes back to it: an orderly end takes the copy away.
 */

const copyPath = (): string => standInFile('page-storage.json');
const inTurn = takeTurns();

let taken: Promise<void> | undefined;

/** Has to be done before the first page of the application may load. */
export function takeUpPageStorage(): Promise<void> {
  taken ??= copyStorage(writtenStorage());
  return taken;
}

export function writePageStorage(): void {
  if (!taken) return;
  copyStorage().catch(() => {
    // The application has ended meanwhile, and with that everything is written.
  });
}

/** A second launch ends without having taken up anything. */
export function endPageStorage(): void {
  if (taken) rmSync(copyPath(), { force: true });
}

function writtenStorage(): string | undefined {
  try {
    return readFileSync(copyPath(), 'utf8');
  } catch {
    return undefined;
  }
}

/** A page that has just come sees what has reached the browser, and not what others have in hand. */
function copyStorage(replacement?: string): Promise<void> {
  return inTurn(async () => {
    if (!settings.debuggable) return;
    const ignore = (): void => {};
    const page = await pageTargets().open({ partition: '', prepare: ignore, closed: ignore });
    try {
      const anyFile = pathToFileURL(join(settings.appDir, 'package.json')).href;
      await page.session.send('Page.navigate', { url: anyFile });
      const { result } = await page.session.send('Runtime.evaluate', {
        expression: `(${readStorage})(${replacement})`,
      });
      writeFileSync(`${copyPath()}.part`, result.value);
      renameSync(`${copyPath()}.part`, copyPath());
    } finally {
      page.close();
    }
  });
}

/** Runs in the page. */
function readStorage(replacement?: Record<string, string>): string {
  if (replacement) {
    localStorage.clear();
    Object.assign(localStorage, replacement);
  }
  return JSON.stringify(localStorage);
}

export const pageStorageControls = {
  /** What a start would find if the core were killed now. */
  writtenPageStorage: (): Record<string, string> => JSON.parse(writtenStorage() ?? '{}'),
};
