/*
 * Flattens the menu bar into titles and their entries, and expects a label with Chinese characters
 * on each one but the separators.
 */
import type { MenuItemConstructorOptions } from 'electron';
import { expect, test } from 'vitest';
import { macApplicationMenu } from './application-menu';

test('nothing in the menu bar of a Mac is left to the shell’s English names', () => {
  const entries = macApplicationMenu().flatMap(({ submenu, ...title }) => [
    title,
    ...((submenu as MenuItemConstructorOptions[] | undefined) ?? []),
  ]);
  // A missing label counts as empty and is caught too.
  const unnamed = entries.filter(
    ({ type, label = '' }) => type !== 'separator' && !/\p{Script=Han}/u.test(label),
  );
  expect(unnamed).toEqual([]);
});
