import { clamp } from '#shared/base/clamp';
import { fieldsOf } from '#shared/base/is-record';

/** How the windows look: the `appearance` section of the preferences. */

export const APP_THEMES = ['system', 'dark', 'light'] as const;
const FLOATING_THEMES = ['app', 'dark', 'light'] as const;
export const FONT_FAMILIES = ['unified', 'system', 'serif'] as const;

export type AppTheme = (typeof APP_THEMES)[number];
export type FloatingTheme = (typeof FLOATING_THEMES)[number];
export type FontFamily = (typeof FONT_FAMILIES)[number];

export interface Appearance {
  /** The older single opacity; kept as the fallback source of `backgroundOpacity`. */
  opacity: number;
  fontSize: number;
  alwaysOnTop: boolean;
  appTheme: AppTheme;
  floatingTheme: FloatingTheme;
  backgroundOpacity: number;
  brightness: number;
  fontFamily: FontFamily;
  lineHeight: number;
  appFontFamily: FontFamily;
  /** Dormant: only kept as it is stored. */
  reduceTransparency: boolean;
  /** Windows only: the move to an opaque background has been made for this file. */
  win32Opaque?: boolean;
}

export interface Range {
  readonly min: number;
  readonly max: number;
}

export const APPEARANCE_LIMITS = {
  fontSize: { min: 13, max: 20 },
  backgroundOpacity: { min: 0.4, max: 1 },
  brightness: { min: 0.45, max: 1 },
  lineHeight: { min: 1.4, max: 2 },
} as const satisfies Record<string, Range>;

/** There the whole window turns see-through, its text included, so less of that is bearable. */
const WIN32_BACKGROUND_OPACITY_LIMITS: Range = { min: 0.85, max: 1 };

export const DEFAULT_APPEARANCE: Readonly<Appearance> = {
  opacity: 0.95,
  fontSize: 15,
  alwaysOnTop: true,
  appTheme: 'system',
  floatingTheme: 'dark',
  backgroundOpacity: 0.92,
  brightness: 1,
  fontFamily: 'unified',
  lineHeight: 1.65,
  appFontFamily: 'unified',
  reduceTransparency: false,
};

export function backgroundOpacityLimits(platform?: string): Range {
  return platform === 'win32'
    ? WIN32_BACKGROUND_OPACITY_LIMITS
    : APPEARANCE_LIMITS.backgroundOpacity;
}

export function defaultAppearanceFor(platform?: string): Appearance {
  return platform === 'win32'
    ? { ...DEFAULT_APPEARANCE, backgroundOpacity: 1, win32Opaque: true }
    : { ...DEFAULT_APPEARANCE };
}

/** A whole appearance out of whatever was stored or merged. */
export function normalizeAppearance(raw: unknown, platform?: string): Appearance {
  const stored = fieldsOf(raw);
  const defaults = defaultAppearanceFor(platform);
  const { fontSize, brightness, lineHeight } = APPEARANCE_LIMITS;
  return {
    opacity: finite(stored.opacity) ?? defaults.opacity,
    fontSize: Math.round(keepWithin(finite(stored.fontSize) ?? defaults.fontSize, fontSize)),
    alwaysOnTop: booleanOr(stored.alwaysOnTop, defaults.alwaysOnTop),
    appTheme: oneOf(APP_THEMES, stored.appTheme) ?? defaults.appTheme,
    floatingTheme: oneOf(FLOATING_THEMES, stored.floatingTheme) ?? defaults.floatingTheme,
    backgroundOpacity: backgroundOpacityOf(stored, platform),
    brightness: keepWithin(finite(stored.brightness) ?? defaults.brightness, brightness),
    fontFamily: oneOf(FONT_FAMILIES, stored.fontFamily) ?? defaults.fontFamily,
    lineHeight: keepWithin(finite(stored.lineHeight) ?? defaults.lineHeight, lineHeight),
    appFontFamily: oneOf(FONT_FAMILIES, stored.appFontFamily) ?? defaults.appFontFamily,
    reduceTransparency: booleanOr(stored.reduceTransparency, defaults.reduceTransparency),
    ...(platform === 'win32' && { win32Opaque: true }),
  };
}

function backgroundOpacityOf(stored: Record<string, unknown>, platform?: string): number {
  const background = finite(stored.backgroundOpacity);
  const single = finite(stored.opacity);
  // Windows began with the other systems' defaults, under which text was hard to read. Whoever
  // still has them never chose them; afterwards `win32Opaque` keeps a chosen 0.92 as it is.
  const onOldDefault =
    background === undefined
      ? single === DEFAULT_APPEARANCE.opacity
      : background === DEFAULT_APPEARANCE.backgroundOpacity;
  if (platform === 'win32' && stored.win32Opaque !== true && onOldDefault) return 1;

  const opacity = background ?? single ?? defaultAppearanceFor(platform).backgroundOpacity;
  return keepWithin(opacity, backgroundOpacityLimits(platform));
}

function finite(value: unknown): number | undefined {
  return typeof value === 'number' && Number.isFinite(value) ? value : undefined;
}

function booleanOr(value: unknown, otherwise: boolean): boolean {
  return typeof value === 'boolean' ? value : otherwise;
}

function oneOf<T extends string>(allowed: readonly T[], value: unknown): T | undefined {
  return allowed.find((candidate) => candidate === value);
}

export function keepWithin(value: number, { min, max }: Range): number {
  return clamp(value, min, max);
}
