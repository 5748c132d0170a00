/*
 * Runs mainWindowCloseAction on a table of platforms and facts. Each row names only what differs
 * from a usual state in which nothing quits and the tray is alive and wanted.
 */
import { expect, test } from 'vitest';
import { mainWindowCloseAction } from './close-policy';

test.each([
  ['win32', {}, 'hide'],
  ['win32', { keepInTray: false }, 'quit'],
  ['linux', { trayAlive: false }, 'quit'],
  ['win32', { quitting: true }, 'allow'],
  ['darwin', { keepInTray: false, trayAlive: false }, 'hide'],
  ['darwin', { quitting: true }, 'allow'],
] as const)('on %s with %o, closing the main window means: %s', (platform, facts, action) => {
  const usual = { platform, quitting: false, keepInTray: true, trayAlive: true };
  expect(mainWindowCloseAction({ ...usual, ...facts })).toBe(action);
});
