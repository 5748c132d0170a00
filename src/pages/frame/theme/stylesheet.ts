import type { ThemeMode } from '#shared/prefs/theme-mode';
import { THEME_PALETTE } from './palette';
import {
  FONT_FAMILIES,
  MONO_FONT_FAMILY,
  MOTION_TOKENS,
  RADIUS_TOKENS,
  THEME_SHADOWS,
} from './tokens';

const STYLE_ELEMENT_ID = 'qv-v2-tokens';

/** The style variable of a token: `lineStrong` is `--qv-line-strong`. */
export function themeVariableName(key: string): string {
  return `--qv-${key.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}`;
}

/** A colour's three channels, for `rgb(var(--qv-gold-rgb) / 0.2)`. */
export function hexToRgbTriplet(hex: string): string {
  return [1, 3, 5].map((start) => Number.parseInt(hex.slice(start, start + 2), 16)).join(' ');
}

function themeCssDeclarations(mode: ThemeMode): string {
  const colours = Object.entries(THEME_PALETTE[mode]).flatMap(([key, colour]) => {
    const name = themeVariableName(key);
    return [`${name}: ${colour};`, `${name}-rgb: ${hexToRgbTriplet(colour)};`];
  });
  return [...colours, ...declarations('shadow', THEME_SHADOWS[mode])].join('\n');
}

/** Every token of both modes. Which ones hold is up to the attributes of the document element. */
function buildThemeStylesheet(): string {
  const dark = `${themeCssDeclarations('dark')}\ncolor-scheme: dark;`;
  const light = `${themeCssDeclarations('light')}\ncolor-scheme: light;`;
  const constant = [
    `--qv-font: ${FONT_FAMILIES.unified};`,
    `--qv-font-mono: ${MONO_FONT_FAMILY};`,
    ...declarations('radius', RADIUS_TOKENS),
    ...declarations('motion', MOTION_TOKENS),
  ].join('\n');
  return [
    rule(':root', `${constant}\n${dark}`),
    rule(':root[data-theme="dark"]', dark),
    rule(':root[data-theme="light"]', light),
    ...Object.entries(FONT_FAMILIES).map(([key, stack]) =>
      rule(`:root[data-font="${key}"]`, `--qv-font: ${stack};`),
    ),
    reducedMotionCss(),
  ].join('\n');
}

/** Puts the stylesheet into the document, once. */
export function injectThemeStylesheet(): void {
  if (document.getElementById(STYLE_ELEMENT_ID)) return;
  const style = document.createElement('style');
  style.id = STYLE_ELEMENT_ID;
  style.textContent = buildThemeStylesheet();
  document.head.append(style);
}

/**
 * A moment rather than none at all: who waits for the end of an animation still hears of it.
 *
 * A duration lets every property move that isn't told not to, also places and sizes. The kit measures
 * a popup in the moment in which it moves it, and would leave it where nobody sees it. Those that
 * unfold are also measured as they are scaled back, so on them nothing may lag at all.
 */
function reducedMotionCss(): string {
  return `@media (prefers-reduced-motion: reduce) {
${rule(
  '*, *::before, *::after',
  `animation-duration: 0.01ms !important;
animation-iteration-count: 1 !important;
transition-duration: 0.01ms !important;
transition-property: opacity, transform !important;`,
)}
${rule('.ant-picker-dropdown, .ant-select-dropdown, .ant-dropdown, .ant-popover, .ant-tooltip', 'transition: none !important;')}
}`;
}

function declarations(family: string, tokens: Readonly<Record<string, string>>): string[] {
  return Object.entries(tokens).map(
    ([key, value]) => `${themeVariableName(`${family}-${key}`)}: ${value};`,
  );
}

function rule(selector: string, body: string): string {
  return `${selector} {\n${body}\n}`;
}
