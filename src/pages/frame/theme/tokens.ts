/*
 * Holds the theme's shadows, radii, motion values and fonts as ready CSS strings. The stylesheet
 * builds variable names from the keys, so renaming one here breaks the styles that use it:
 * `edgeGlow` in the motion group becomes `--qv-motion-edge-glow`.
 */
import type { FontFamily } from '#shared/prefs/appearance';
import type { ThemeMode } from '#shared/prefs/theme-mode';

/**
 * The dark `sm` is also the fallback of inline styles while the variable isn't defined.
 */
export const THEME_SHADOWS: Readonly<Record<ThemeMode, { sm: string; md: string }>> = {
  light: {
    sm: '0 10px 30px -14px rgb(72 96 170 / 0.30)',
    md: '0 24px 60px -24px rgb(72 96 170 / 0.28), 0 6px 18px -8px rgb(72 96 170 / 0.14)',
  },
  dark: {
    sm: '0 14px 36px -16px rgb(8 10 40 / 0.60)',
    md: '0 30px 70px -28px rgb(8 10 40 / 0.65), 0 0 0 1px rgb(160 175 255 / 0.06)',
  },
};

/**
 * CSS scales down radii that don't fit, so `pill` gives a box 40px high ends of 20px.
 */
export const RADIUS_TOKENS = {
  xs: '8px',
  sm: '12px',
  md: '16px',
  lg: '22px',
  xl: '28px',
  pill: '999px',
} as const;

export const MOTION_TOKENS = {
  breathe: '2.6s',
  edgeGlow: '600ms',
  tokenStep: '160ms',
  stagger: '50ms',
  spring: '250ms',
  easeOut: 'cubic-bezier(.16,1,.3,1)',
  cloudDrift: '60s',
  skyZoom: '40s',
  float: '6s',
  crossfade: '1200ms',
  slideDwell: '7s',
} as const;

/** Latin letters come from the first font that has them, Chinese ones from the next. */
export const FONT_FAMILIES: Readonly<Record<FontFamily, string>> = {
  unified:
    '"Nunito Variable", Nunito, "Noto Sans SC Variable", "Noto Sans SC", "PingFang SC", "Microsoft YaHei", sans-serif',
  system:
    '-apple-system, "Segoe UI Variable Text", "Segoe UI", "PingFang SC", "Microsoft YaHei", sans-serif',
  serif: '"Noto Serif SC", "Songti SC", SimSun, serif',
};

/**
 * Stands apart from the families above, so the user's choice of font doesn't change it.
 */
export const MONO_FONT_FAMILY =
  '"JetBrains Mono", "SF Mono", Menlo, Consolas, "Cascadia Mono", monospace';
