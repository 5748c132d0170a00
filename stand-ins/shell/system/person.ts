import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import { resolve } from 'node:path';
import { BrowserWindow } from '../windows/browser-window';
import type { DialogAnswer, DialogState } from './dialog';

/**
 * On a machine with a display somebody may sit in front of the windows. The system's boxes aren't
 * drawn here, so a page's plain ones ask instead.
 */
export async function askPerson(dialog: DialogState): Promise<DialogAnswer> {
  const owner = dialog.windowId === null ? null : BrowserWindow.fromId(dialog.windowId);
  const window =
    owner ?? BrowserWindow.getFocusedWindow() ?? BrowserWindow.getAllWindows().find(isVisible);
  if (!window) return 'cancel';
  const question = [dialog.title, dialog.message, dialog.detail].filter(Boolean).join('\n\n');
  const isMessage = dialog.kind === 'message';
  const choices = dialog.buttons.map((label, index) => `${index + 1}  ${label}`).join('\n');
  const text = isMessage ? `${question}\n\n${choices}` : `${question || dialog.kind}: path?`;
  const proposal = isMessage ? '1' : dialog.defaultPath && fromHome(dialog.defaultPath);
  const ask = (call: string) => window.webContents.executeJavaScript(call);
  const reply = await ask(`prompt(${JSON.stringify(text)}, ${JSON.stringify(proposal)})`);
  if (typeof reply !== 'string' || reply === '') return 'cancel';
  if (isMessage) return dialog.buttons[Number(reply) - 1] ?? 'cancel';
  const path = fromHome(reply);
  if (dialog.kind !== 'save' || !existsSync(path)) return [path];
  const replaces = await ask(`confirm(${JSON.stringify(`${path} exists. Replace it?`)})`);
  return replaces ? [path] : askPerson(dialog);
}

/** People write "~/Documents/a.pdf", and a name alone isn't meant for the folder of this program. */
const fromHome = (path: string) => resolve(homedir(), path.replace(/^~(?=[\\/]|$)/, '.'));

const isVisible = (window: BrowserWindow) => window.isVisible();

/** Opens an address or a file with the program that the system has for it. */
export function openForPerson(target: string): void {
  const openers: Partial<Record<NodeJS.Platform, string>> = { darwin: 'open', win32: 'explorer' };
  const child = spawn(openers[process.platform] ?? 'xdg-open', [target], {
    detached: true,
    stdio: 'ignore',
  });
  child.on('error', (error) => console.error(`Nothing opens ${target}: ${error.message}`));
  child.unref();
}
