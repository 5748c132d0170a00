import { BrowserWindow, type IpcMainEvent, type IpcMainInvokeEvent } from 'electron';
import { systemClock } from '../time/system-clock';
import { isAppPageUrl } from './app-page';

/** A page that keeps asking must not fill the log. */
const REJECTION_LOG_PERIOD_MS = 60_000;

/** Whether a message comes from the main frame of a window that shows our own page. */
export function isTrustedSender(event: IpcMainEvent | IpcMainInvokeEvent): boolean {
  const { sender, senderFrame: frame } = event;
  if (!frame || sender.isDestroyed() || frame !== sender.mainFrame) return false;
  return BrowserWindow.fromWebContents(sender) !== null && isAppPageUrl(frame.url);
}

const lastLoggedMs = new Map<string, number>();

export function logRejection(name: string, nowMs = systemClock.now()): void {
  const last = lastLoggedMs.get(name);
  if (last !== undefined && nowMs - last < REJECTION_LOG_PERIOD_MS) return;
  lastLoggedMs.set(name, nowMs);
  console.warn(`[ipc] rejected untrusted sender on ${name}`);
}
