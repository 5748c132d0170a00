import type { ThemeMode } from '#shared/prefs/theme-mode';
import { WINDOW_BACKGROUND } from '#shared/prefs/window-theme';

/** The colours of the pages by what they are for. An eight-digit one is translucent. */
const DARK = {
  /** The page. The window has the same colour before its page draws. */
  bg: WINDOW_BACKGROUND.dark,
  /** Cards, panels and dialogs. */
  surface: '#2C325C',
  /** What is selected or stands out of its surface. */
  raised: '#343B6A',
  line: '#3E467A',
  lineStrong: '#4F5892',

  text: '#D9DEEA',
  textStrong: '#FFFFFF',
  muted: '#A7AFCB',
  subtle: '#A0A8C7',

  /** What can be worked with: links, focus, sliders, switches. Information too. */
  listen: '#8FB3FF',
  listenText: '#B1CAFF',
  /** The one thing to do next. */
  gold: '#F5B350',
  goldText: '#F5C97A',
  goldGlow: '#F5B35055',
  onGold: '#3A2606',

  danger: '#F08F8F',
  onDanger: '#222746',
  success: '#5CC98A',
  idle: '#848DB1',

  accent: '#8FB3FF',
  accentSoft: '#323E77',
  /** Marks what a machine has written. */
  lavender: '#BBA9FF',
  lavenderSoft: '#3B3772',
  goldSoft: '#4A3F4F',

  /** The sky above the main window's pages, from its top down. */
  sky1: '#2B3266',
  sky2: '#352E64',
  sky3: '#272C52',
  cloud: '#B9C4FF1A',
  scrim: '#1E2248D1',
  glass: '#222746',
};

export type PaletteKey = keyof typeof DARK;
export type Palette = Readonly<Record<PaletteKey, string>>;

const LIGHT: Palette = {
  bg: WINDOW_BACKGROUND.light,
  surface: '#FAFBFF',
  raised: '#EEF2FB',
  line: '#DFE5F3',
  lineStrong: '#C3CCE3',

  text: '#27304F',
  textStrong: '#1A2140',
  muted: '#5A6485',
  subtle: '#606A8A',

  listen: '#3563CC',
  listenText: '#2E58BF',
  gold: '#F5B350',
  goldText: '#9A5B00',
  goldGlow: '#F5B35044',
  onGold: '#3A2606',

  danger: '#C24141',
  onDanger: '#FFFFFF',
  success: '#1A7A43',
  idle: '#7783A0',

  accent: '#5285EA',
  accentSoft: '#E5EDFF',
  lavender: '#8676E2',
  lavenderSoft: '#ECE7FF',
  goldSoft: '#FFEFD2',

  sky1: '#DDEBFF',
  sky2: '#E9E4FF',
  sky3: '#F6F3FF',
  cloud: '#FFFFFFBF',
  scrim: '#F2F5FC9E',
  glass: '#FAFBFF',
};

export const THEME_PALETTE: Readonly<Record<ThemeMode, Palette>> = { dark: DARK, light: LIGHT };
