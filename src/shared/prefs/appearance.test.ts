/*
 * Checks how stored appearance settings are repaired for each platform, and how the floating
 * window's transparency and theme follow from platform, environment and settings. Platform and
 * environment are plain arguments, so no case depends on the machine that runs it.
 */
import { expect, test } from 'vitest';
import { DEFAULT_APPEARANCE, normalizeAppearance } from './appearance';
import { floatingTransparencyMode, windowOpacityFor } from './floating-transparency';
import { resolveFloatingThemeMode } from './theme-mode';

test('without anything stored, each platform has its own appearance', () => {
  expect(normalizeAppearance(undefined, 'darwin')).toEqual(DEFAULT_APPEARANCE);
  expect(normalizeAppearance('dark', 'win32')).toEqual({
    ...DEFAULT_APPEARANCE,
    backgroundOpacity: 1,
    win32Opaque: true,
  });
});

// A lone `opacity` is taken as the background's. On Windows, values such as 0.92 and 0.95 become 1
// as long as `win32Opaque` is not stored, while 0.9 stays. With it, 0.92 is kept and 0.5 is raised
// to 0.85; on macOS 0.3 is raised to 0.4.
test.each([
  ['darwin', { opacity: 0.7 }, 0.7],
  ['darwin', { backgroundOpacity: 0.3 }, 0.4],
  ['darwin', { backgroundOpacity: 0.92 }, 0.92],
  ['win32', { backgroundOpacity: 0.92 }, 1],
  ['win32', { opacity: 0.95 }, 1],
  ['win32', { opacity: 0.9 }, 0.9],
  ['win32', { backgroundOpacity: 0.92, win32Opaque: true }, 0.92],
  ['win32', { backgroundOpacity: 0.5, win32Opaque: true }, 0.85],
  ['win32', { backgroundOpacity: Number.NaN, win32Opaque: true }, 1],
])('on %s, %j lets the background through at %d', (platform, stored, opacity) => {
  expect(normalizeAppearance(stored, platform).backgroundOpacity).toBe(opacity);
});

test('the move to an opaque background on Windows happens once', () => {
  const moved = normalizeAppearance({ backgroundOpacity: 0.92 }, 'win32');
  // Spreading `moved` matters: 0.92 stored alone would be turned into 1 again, as in the table
  // above.
  const chosen = { ...moved, backgroundOpacity: 0.92 };
  expect(normalizeAppearance(chosen, 'win32').backgroundOpacity).toBe(0.92);
});

test('what is out of range or unknown is brought back, and other fields go', () => {
  // Numbers are rounded or pulled to the nearest limit, so 14.6 becomes 15 and 0.2 becomes 0.45.
  // Unknown choices such as `auto` and a text where a boolean belongs give way to the defaults.
  const stored = {
    fontSize: 14.6,
    brightness: 0.2,
    lineHeight: 3,
    appTheme: 'auto',
    floatingTheme: 'app',
    fontFamily: 'Serif',
    alwaysOnTop: 'no',
    reduceTransparency: true,
    win32Opaque: true,
    glow: 1,
  };
  expect(normalizeAppearance(stored, 'darwin')).toEqual({
    ...DEFAULT_APPEARANCE,
    fontSize: 15,
    brightness: 0.45,
    lineHeight: 2,
    floatingTheme: 'app',
    reduceTransparency: true,
  });
});

// Only the exact text `1` turns transparency on for Linux, and the window opacity variable beats
// it even on macOS.
test.each([
  ['darwin', {}, 'background'],
  ['win32', {}, 'window'],
  ['linux', { QUORVEL_FLOATING_TRANSPARENT: '1' }, 'background'],
  ['linux', { QUORVEL_FLOATING_TRANSPARENT: 'true' }, 'window'],
  ['darwin', { QUORVEL_FLOATING_WINDOW_OPACITY: '1', QUORVEL_FLOATING_TRANSPARENT: '1' }, 'window'],
])('on %s with %j the floating window lets through its %s', (platform, env, mode) => {
  expect(floatingTransparencyMode(platform, env)).toBe(mode);
});

test('a window that paints its own background stays whole itself', () => {
  expect(windowOpacityFor('background', 0.5)).toBe(1);
  // The window's own opacity has a floor too: 0.3 is raised to 0.4.
  expect(windowOpacityFor('window', 0.3)).toBe(0.4);
});

test('the floating window can follow the application, which can follow the system', () => {
  const following = { floatingTheme: 'app', appTheme: 'system' } as const;
  expect(resolveFloatingThemeMode(following, true)).toBe('dark');
  expect(resolveFloatingThemeMode(following, false)).toBe('light');
  // A theme set on the floating window itself wins over both the application and the system.
  expect(resolveFloatingThemeMode({ ...following, floatingTheme: 'dark' }, false)).toBe('dark');
});
