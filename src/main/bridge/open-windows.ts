import type { BrowserWindow } from 'electron';
import { Signal } from '#shared/base/signal';

/**
 * Where the core finds its two lasting windows. Their owners note them here, so that whoever only
 * needs to reach a window doesn't depend on the code that makes it.
 */
const open: { main?: BrowserWindow | undefined; floating?: BrowserWindow | undefined } = {};
const mainOpened = new Signal<BrowserWindow>('[main-window] open listener threw:');
const floatingOpened = new Signal<BrowserWindow>('[floating] open listener threw:');

export function getMainWindow(): BrowserWindow | undefined {
  return alive(open.main);
}

export function getFloatingWindow(): BrowserWindow | undefined {
  return alive(open.floating);
}

export function noteMainWindow(window: BrowserWindow | undefined): void {
  open.main = window;
  if (window) mainOpened.raise(window);
}

export function onMainWindowOpened(listener: (window: BrowserWindow) => void): () => void {
  return mainOpened.on(listener);
}

export function noteFloatingWindow(window: BrowserWindow | undefined): void {
  open.floating = window;
  if (window) floatingOpened.raise(window);
}

export function onFloatingWindowOpened(listener: (window: BrowserWindow) => void): () => void {
  return floatingOpened.on(listener);
}

function alive(window: BrowserWindow | undefined): BrowserWindow | undefined {
  return window && !window.isDestroyed() ? window : undefined;
}
