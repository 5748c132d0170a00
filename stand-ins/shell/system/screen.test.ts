/*
 * Gives takeUp two screens as the browser describes them, the primary one second and to the right,
 * and reads the displays back.
 */
import { expect, test } from 'vitest';
import { screen } from './screen';

test('the real displays come with the primary one first, and without the desktop’s panel', () => {
  // The panel takes the upper 30 pixels: availTop 30 and availHeight 738 make up the height of
  // 768, and the work area must start below it.
  const display = { top: 0, height: 768, availTop: 30, availHeight: 738, devicePixelRatio: 1 };
  const more = { orientation: { angle: 0, type: 'landscapePrimary' }, colorDepth: 24 } as const;
  const rest = { ...more, isExtended: true, isInternal: false, label: '', id: '60' };
  const beside = { left: 0, width: 1366, availLeft: 0, availWidth: 1366, isPrimary: false };
  const primary = { left: 1366, width: 1024, availLeft: 1366, availWidth: 1024, isPrimary: true };

  screen.takeUp([
    { ...display, ...rest, ...beside },
    { ...display, ...rest, ...primary },
  ]);

  expect(screen.getPrimaryDisplay()).toMatchObject({
    bounds: { x: 1366, y: 0, width: 1024, height: 768 },
    workArea: { x: 1366, y: 30, width: 1024, height: 738 },
  });
  expect(screen.getAllDisplays()).toHaveLength(2);
});
