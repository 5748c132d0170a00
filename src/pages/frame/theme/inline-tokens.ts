import { type PaletteKey, THEME_PALETTE } from './palette';
import { themeVariableName } from './stylesheet';
import { THEME_SHADOWS } from './tokens';

/**
 * The theme's values for what is styled without a stylesheet: a component's `style`, or a property
 * that takes a colour. Everything follows the theme by itself.
 */

/** The second colour holds while the document has no theme yet. */
const colour = (key: PaletteKey): string =>
  `var(${themeVariableName(key)}, ${THEME_PALETTE.dark[key]})`;

const tint = (key: PaletteKey, percent: number): string =>
  `color-mix(in srgb, ${colour(key)} ${percent}%, transparent)`;

const SHADOW = `var(--qv-shadow-sm, ${THEME_SHADOWS.dark.sm})`;

const SHARED = {
  primary: colour('gold'),
  primaryHover: `color-mix(in srgb, ${colour('gold')} 85%, white)`,
  background: colour('bg'),
  cardBackground: colour('surface'),
  textPrimary: colour('text'),
  textSecondary: colour('muted'),
  border: colour('line'),
  success: colour('success'),
  warning: colour('goldText'),
  error: colour('danger'),
};

export const THEME_COLORS = {
  ...SHARED,
  wechat: '#07C160',
  alipay: '#1677FF',
  successBackground: tint('success', 12),
  warningBackground: tint('gold', 12),
  errorBackground: tint('danger', 12),
  primaryLight: tint('gold', 6),
  scoreHigh: colour('success'),
  scoreMiddle: colour('goldText'),
  scoreLow: colour('danger'),
  cardShadow: SHADOW,
};

const FONT = 'var(--qv-font, "PingFang SC", "Microsoft YaHei", sans-serif)';

const FONT_STACKS = {
  heading: FONT,
  body: FONT,
  caption: FONT,
  floating: '-apple-system, "Segoe UI", "PingFang SC", "Microsoft YaHei", sans-serif',
  mono: 'var(--qv-font-mono, monospace)',
};

/** Dormant: no dialog is styled with them. */
export const MODAL_TOKENS = {
  ...SHARED,
  textTertiary: colour('subtle'),
  divider: colour('line'),
  countdownDanger: colour('danger'),
  backdrop: tint('bg', 72),
  bodyFont: FONT_STACKS.body,
  headingFont: FONT_STACKS.heading,
  shadow: SHADOW,
};
