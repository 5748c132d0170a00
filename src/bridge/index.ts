import { contextBridge, ipcRenderer } from 'electron';
import type { AppBridge } from '#shared/bridge/app-bridge';
import { EVENTS, MESSAGES, REQUESTS } from '#shared/bridge/table';

/**
 * Runs in every page before the page's own code, in a context that page code can't reach,
 * and publishes the one object through which pages talk to the core.
 */

const allowed = {
  requests: new Set(Object.keys(REQUESTS)),
  messages: new Set(Object.keys(MESSAGES)),
  events: new Set(Object.keys(EVENTS)),
};

/** The shell puts this before the message of a core's refusal; pages compare the bare message. */
const SHELL_PREFIX = /^Error invoking remote method '[^']*': (?:Error: )?/;

async function invoke(name: string, ...args: unknown[]): Promise<unknown> {
  if (!allowed.requests.has(name)) throw new Error(`IPC invoke blocked: ${name}`);
  try {
    return await ipcRenderer.invoke(name, ...args);
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error);
    throw new Error(message.replace(SHELL_PREFIX, ''));
  }
}

function send(name: string, ...args: unknown[]): void {
  if (allowed.messages.has(name)) ipcRenderer.send(name, ...args);
}

function on(name: string, listener: (...args: unknown[]) => void): () => void {
  if (!allowed.events.has(name)) return () => {};
  const passOn = (_event: unknown, ...args: unknown[]) => listener(...args);
  ipcRenderer.on(name, passOn);
  return () => {
    ipcRenderer.removeListener(name, passOn);
  };
}

function osVersion(): string {
  try {
    return process.getSystemVersion();
  } catch {
    return '';
  }
}

contextBridge.exposeInMainWorld('appBridge', {
  window: {
    minimize: () => send('window:minimize'),
    maximize: () => send('window:maximize'),
    close: () => send('window:close'),
  },
  platform: process.platform,
  osVersion: osVersion(),
  invoke,
  send,
  on,
} as AppBridge);
