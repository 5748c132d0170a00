import { readFileSync } from 'node:fs';
import { app } from 'electron';
import { entryPagePath } from './entry-page';

let known: boolean | undefined;

/** Whether this build's pages wear the v5 interface, so that windows open in its colours. */
export function uiV5Build(): boolean {
  known ??= app.isPackaged ? isPackagedUiV5() : process.env.QUORVEL_UI_V5 === '1';
  return known;
}

/** Dormant: the mark that a v5 build would set on its pages' root element. No build sets it. */
export function indexHtmlIsUiV5(html: string): boolean {
  return /<html\s(?:[^>]*\s)?data-ui-v5(?=[\s=/>])/i.test(html);
}

function isPackagedUiV5(): boolean {
  try {
    return indexHtmlIsUiV5(readFileSync(entryPagePath(), 'utf8'));
  } catch {
    return false;
  }
}
