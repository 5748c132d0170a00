/*
 * Registers two scripts on a session for each new document: one runs in the page's own world, the
 * other in the bridge's world. Both carry the same random secret, made anew per call. The commands
 * are sent without waiting, so a caller has to run this before the document loads.
 */
import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { release } from 'node:os';
import type { Session } from '../chromium/connection';
import bridgeWorld from '../page/bridge-world?script';
import { BRIDGE_WORLD, POST_BINDING } from '../page/messages';
import pageWorld from '../page/page-world?script';

/** Puts the bridge into every document that a page or frame will load, ahead of its own code. */
export function installPageScripts(session: Session, preload?: string): void {
  const secret = randomUUID();
  const settings = {
    secret,
    platform: process.platform,
    systemVersion: process.getSystemVersion?.() ?? release(),
  };
  session.tell('Runtime.addBinding', {
    name: POST_BINDING,
    executionContextName: BRIDGE_WORLD,
  });
  // The braces make a block, so the constant doesn't become a global of the page.
  session.tell('Page.addScriptToEvaluateOnNewDocument', {
    source: `{ const STAND_IN_SHELL_SECRET = ${JSON.stringify(secret)};\n${pageWorld}\n}`,
  });
  session.tell('Page.addScriptToEvaluateOnNewDocument', {
    worldName: BRIDGE_WORLD,
    source: `{ const STAND_IN_SHELL_SETTINGS = ${JSON.stringify(settings)};
const STAND_IN_SHELL_PRELOAD = ${preloadFunction(preload)};\n${bridgeWorld}\n}`,
  });
}

function preloadFunction(path: string | undefined): string {
  if (path === undefined) return 'undefined';
  let source: string;
  try {
    source = readFileSync(path, 'utf8');
  } catch (error) {
    // An unreadable preload becomes code that throws, so the failure shows up where the function
    // is called.
    source = `throw new Error(${JSON.stringify(String(error))});`;
  }
  return `function (require, module, exports, process) {\n${source}\n}`;
}
