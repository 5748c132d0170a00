/*
 * Runs the theme hook against a stubbed system colour scheme and the preferences store, then
 * checks the palette's text colours by arithmetic alone. The hook tests share one document, so
 * attributes and the style element outlast the test that caused them. Each puts its stub and
 * preferences in place before it renders, since the first render already reads both.
 */
import { act, renderHook } from '@testing-library/react';
import { beforeEach, describe, expect, test } from 'vitest';
import { usePreferencesStore } from '../stores/preferences-store';
import { FakeCore } from '../testing/fake-core';
import { type Palette, type PaletteKey, THEME_PALETTE } from './palette';
import { hexToRgbTriplet } from './stylesheet';
import { useThemeRuntime } from './theme-runtime';

/** The system's colour scheme, as a person switches it. */
function playSystem() {
  // One object answers every `matchMedia` call. The hook asks once to listen and again to read, so
  // with a fresh object each time the event would reach no listener.
  const query = Object.assign(new EventTarget(), { matches: false, media: '', onchange: null });
  window.matchMedia = () => query as unknown as MediaQueryList;
  return (dark: boolean): void => {
    // The value changes before the event goes out: React reads it again on the event, and an
    // unchanged one would bring no new render.
    query.matches = dark;
    act(() => void query.dispatchEvent(new Event('change')));
  };
}

const choose = (appearance: object): void =>
  act(() => usePreferencesStore.getState().applyRemote({ appearance }));

const { dataset } = document.documentElement;

beforeEach(() => void new FakeCore());

describe('the theme of a page', () => {
  test('follows the system for as long as the user leaves it to that', () => {
    const switchSystem = playSystem();
    choose({ appTheme: 'system', floatingTheme: 'app' });
    const app = renderHook(() => useThemeRuntime('app')).result;
    const floating = renderHook(() => useThemeRuntime('floating')).result;
    // `current` is replaced at each render, so its value is noted at each step.
    const seen = [[app.current, floating.current]];

    switchSystem(true);
    seen.push([app.current, floating.current]);
    choose({ appTheme: 'light', floatingTheme: 'dark' });
    seen.push([app.current, floating.current]);

    expect(seen).toEqual([
      ['light', 'light'],
      ['dark', 'dark'],
      ['light', 'dark'],
    ]);
  });

  test('marks the document, each kind of window with its own font', () => {
    playSystem();
    choose({ appTheme: 'dark', appFontFamily: 'serif', fontFamily: 'system' });
    const page = renderHook(() => useThemeRuntime('app'));
    // The copy turns the live `dataset` into a plain object, and the comparison also fails on an
    // attribute too many.
    expect({ ...dataset }).toEqual({ theme: 'dark', font: 'serif' });
    // Unmounting leaves the attributes in place, so the next font shows that the floating page
    // overwrites them.
    page.unmount();

    renderHook(() => useThemeRuntime('floating'));
    expect(dataset.font).toBe('system');
    expect(document.querySelectorAll('style#qv-v2-tokens')).toHaveLength(1);
  });
});

test('a translucent colour has the channels of its solid one', () => {
  // F5, B3 and 50 are 245, 179 and 80; the last two digits are never read.
  expect(hexToRgbTriplet('#F5B35055')).toBe('245 179 80');
});

/** What stands on what. WCAG AA asks for 4.5 to 1 between text and its background. */
const TEXT_ON: readonly [text: PaletteKey, ...backgrounds: PaletteKey[]][] = [
  ['text', 'bg', 'surface', 'raised', 'sky1', 'sky2'],
  ['textStrong', 'bg', 'surface', 'raised', 'sky1', 'sky2'],
  ['muted', 'bg', 'surface', 'raised', 'sky1', 'sky2'],
  ['subtle', 'bg', 'surface'],
  ['listenText', 'bg', 'surface', 'accentSoft'],
  ['goldText', 'bg', 'surface'],
  ['danger', 'bg', 'surface'],
  ['success', 'bg', 'surface'],
  ['onGold', 'gold'],
  ['onDanger', 'danger'],
];

test.each(['dark', 'light'] as const)('all text of the %s theme can be read', (mode) => {
  const palette = THEME_PALETTE[mode];
  // Gathers the names of all pairs that fall short, so a failure lists every one of them at once.
  const faint = TEXT_ON.flatMap(([text, ...backgrounds]) =>
    backgrounds
      .filter((background) => contrast(palette, text, background) < 4.5)
      .map((background) => `${text} on ${background}`),
  );
  expect(faint).toEqual([]);
});

function contrast(palette: Palette, one: PaletteKey, other: PaletteKey): number {
  // Sorted by luminance, so it doesn't matter which of the two is the text.
  const [dark = 0, bright = 0] = [luminance(palette[one]), luminance(palette[other])].sort(
    (a, b) => a - b,
  );
  // Runs from 1 for equal colours to 21 for black on white: 1.05 / 0.05.
  return (bright + 0.05) / (dark + 0.05);
}

/** Relative luminance as WCAG defines it. */
function luminance(colour: string): number {
  const [red = 0, green = 0, blue = 0] = hexToRgbTriplet(colour)
    .split(' ')
    .map((channel) => Number(channel) / 255)
    .map((part) => (part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4));
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}
