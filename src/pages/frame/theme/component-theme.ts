/*
 * Translates the palette of a theme mode into settings for the antd kit, once for the main
 * window's pages and once for the smaller floating window. Both start from the same tokens and
 * component settings and then add or replace what differs, mainly sizes and background levels.
 * Small helpers turn a palette into the settings of one kind of control, so a colour decision is
 * made once for both windows. Throughout, gold marks the primary action and the blue listen colour
 * marks focus, choice and links.
 */
import { type MappingAlgorithm, type ThemeConfig, theme } from 'antd';
import type { ThemeMode } from '#shared/prefs/theme-mode';
import { type Palette, THEME_PALETTE } from './palette';
import { THEME_SHADOWS } from './tokens';

/**
 * The browser resolves this variable where the text is drawn, so the stylesheet has to define it
 * wherever the kit puts its elements.
 */
const FONT = 'var(--qv-font)';
/**
 * Any radius above half the height gives fully round ends: 20 pixels would do for a control of 40,
 * and the browser trims the rest.
 */
const PILL = 999;

/** Shows on the light page as well as on its cards, which no colour of the palette does. */
const LIGHT_TRACK = '#E9EEF9';

/** Two hexadecimal digits after a colour make it translucent. */
const FOCUS_RING_ALPHA = '33';
/**
 * Hexadecimal 26 is 38 of 255, about 15 percent. This works by appending to the colour, so the
 * palette has to hold colours of six hexadecimal digits; a short form or a CSS variable would
 * yield an invalid value.
 */
const CHOSEN_OPTION_ALPHA = '26';
/**
 * Hexadecimal B8 is 184 of 255, so about 72 percent of the veil covers the page.
 */
const VEIL_ALPHA = 'B8';

/** The main window's pages: room to read, and controls that are easy to hit. */
export function appComponentTheme(mode: ThemeMode): ThemeConfig {
  // The shared parts are spread first, so what follows them wins. A component named again replaces
  // its shared entry as a whole, without merging the two.
  const colour = THEME_PALETTE[mode];
  return {
    algorithm: ALGORITHMS[mode],
    token: {
      ...sharedTokens(mode),
      colorLink: colour.listen,
      colorLinkHover: colour.listenText,
      colorLinkActive: colour.listenText,
      colorBgBase: colour.bg,
      colorBgLayout: colour.bg,
      colorBgContainer: colour.surface,
      colorTextTertiary: colour.subtle,
      borderRadius: 12,
      fontSize: 14,
    },
    components: {
      ...sharedComponents(colour),
      Button: { ...buttons(colour), controlHeight: 40, controlHeightSM: 30, fontWeight: 600 },
      Input: inputs(colour, 40),
      InputNumber: inputs(colour, 40),
      Select: selects(colour, 40),
      DatePicker: datePickers(colour, 40),
      Radio: {
        ...choices(colour),
        buttonSolidCheckedBg: colour.listen,
        buttonSolidCheckedHoverBg: colour.listen,
        buttonSolidCheckedActiveBg: colour.listen,
        buttonSolidCheckedColor: colour.surface,
      },
      Segmented: segments(mode, 40),
      Tabs: { ...tabs(colour), titleFontSize: 15 },
      Menu: { itemSelectedBg: colour.raised, itemSelectedColor: colour.textStrong },
      Modal: { ...dialogs(colour), borderRadiusLG: 22, titleFontSize: 18, fontWeightStrong: 700 },
      Table: {
        headerBg: colour.raised,
        rowHoverBg: colour.raised,
        borderColor: colour.line,
      },
      Avatar: { colorTextPlaceholder: colour.accentSoft, colorTextLightSolid: colour.listenText },
    },
  };
}

/** The floating window: the same face at a size that leaves the meeting visible. */
export function floatingComponentTheme(mode: ThemeMode): ThemeConfig {
  // Backgrounds sit one level higher than on the main pages: the window itself takes the surface
  // colour and its containers the raised one. Slider is named again to change its hover colour,
  // and must repeat the shared slider settings because the new entry replaces the old one. No link
  // colour is set here, so the algorithm has to find one.
  const colour = THEME_PALETTE[mode];
  return {
    algorithm: ALGORITHMS[mode],
    token: {
      ...sharedTokens(mode),
      colorBgBase: colour.surface,
      colorBgContainer: colour.raised,
      borderRadius: 8,
      fontSize: 13,
    },
    components: {
      ...sharedComponents(colour),
      Button: { ...buttons(colour), controlHeight: 30 },
      Input: inputs(colour, 30),
      InputNumber: inputs(colour, 30),
      Select: selects(colour, 30),
      DatePicker: datePickers(colour, 30),
      Slider: { ...sliders(colour), railHoverBg: colour.lineStrong },
      Radio: {
        ...choices(colour),
        buttonBg: colour.raised,
        buttonColor: colour.muted,
      },
      Tabs: { ...tabs(colour), titleFontSize: 12 },
      Segmented: segments(mode, 30),
      Modal: dialogs(colour),
    },
  };
}

/** The kit dulls colours for dark pages. Ours are made for them already. */
const darkAlgorithm: MappingAlgorithm = (seed, derived) => {
  // The seed's own colours are spread after the kit's result, so they overwrite the dulled ones. A
  // theme without a link colour, like the floating window's, gets the info colour for it.
  const { colorPrimary, colorSuccess, colorWarning, colorError, colorInfo } = seed;
  const exact = { colorPrimary, colorSuccess, colorWarning, colorError, colorInfo };
  const colorLink = seed.colorLink || colorInfo;
  return { ...theme.darkAlgorithm(seed, derived), ...exact, colorLink };
};

/**
 * The theme functions above read this when they are called, so it may stand below them. The dark
 * algorithm is read while this record is being built and has to be defined before it.
 */
const ALGORITHMS: Record<ThemeMode, MappingAlgorithm> = {
  dark: darkAlgorithm,
  light: theme.defaultAlgorithm,
};

/**
 * Tokens that both windows agree on. The order counts: the shades of gold also contain a border
 * colour for the primary, and the blue one for the focus ring has to come after them to win. The
 * warning uses the text variant of gold, in its shades as well as in its base colour.
 */
function sharedTokens(mode: ThemeMode) {
  const colour = THEME_PALETTE[mode];
  return {
    colorPrimary: colour.gold,
    colorInfo: colour.listen,
    colorSuccess: colour.success,
    colorWarning: colour.goldText,
    colorError: colour.danger,
    ...shades('Primary', colour.gold),
    ...shades('Success', colour.success),
    ...shades('Warning', colour.goldText),
    ...shades('Error', colour.danger),
    ...shades('Info', colour.listen),
    // The kit draws the ring around what has the focus in this one.
    colorPrimaryBorder: colour.listen,
    colorBgElevated: colour.surface,
    colorText: colour.text,
    colorTextSecondary: colour.muted,
    colorTextPlaceholder: colour.subtle,
    colorBorder: colour.line,
    colorBorderSecondary: colour.line,
    colorBgContainerDisabled: colour.raised,
    colorBorderDisabled: colour.line,
    colorTextDisabled: colour.idle,
    colorTextHeading: colour.textStrong,
    colorTextDescription: colour.muted,
    colorTextQuaternary: colour.idle,
    colorIcon: colour.muted,
    colorIconHover: colour.textStrong,
    colorSplit: colour.line,
    // What is chosen in a menu or a calendar is blue: gold is the next step.
    controlItemBgActive: `${colour.listen}${CHOSEN_OPTION_ALPHA}`,
    controlItemBgActiveHover: `${colour.listen}${FOCUS_RING_ALPHA}`,
    controlItemBgHover: colour.raised,
    fontFamily: FONT,
    // Behind a dialog the page steps back into its own colour.
    colorBgMask: `${colour.bg}${VEIL_ALPHA}`,
    boxShadow: THEME_SHADOWS[mode].md,
    boxShadowSecondary: THEME_SHADOWS[mode].md,
  };
}

/** What the kit shows around and under a colour with a meaning. */
const shades = (name: string, colour: string) => ({
  [`color${name}Hover`]: `color-mix(in srgb, ${colour} 85%, white)`,
  [`color${name}Active`]: `color-mix(in srgb, ${colour} 90%, black)`,
  [`color${name}Bg`]: `${colour}17`,
  [`color${name}BgHover`]: `${colour}29`,
  [`color${name}Border`]: `${colour}66`,
  [`color${name}BorderHover`]: `${colour}99`,
});

/**
 * Several entries set the primary colour again, for one component alone. Without that, switches,
 * page numbers and spinners would inherit gold from the shared tokens. Checkboxes get the same
 * treatment through the choices helper.
 */
const sharedComponents = (colour: Palette) => ({
  Slider: sliders(colour),
  Switch: { colorPrimary: colour.listen, colorPrimaryHover: colour.listen },
  Checkbox: { ...choices(colour), borderRadiusSM: 5 },
  Pagination: { colorPrimary: colour.listen, colorPrimaryHover: colour.listen },
  Progress: { defaultColor: colour.listen, remainingColor: colour.line },
  Tag: { defaultBg: colour.raised, defaultColor: colour.text },
  Message: { contentPadding: '9px 16px' },
  Spin: { colorPrimary: colour.listen },
  Dropdown: { paddingBlock: 7, colorPrimary: colour.listenText },
});

/**
 * The fill of a primary button isn't set here, so it stays the gold of the tokens, and the primary
 * colour below is that of the text on it. The radius is repeated for each size because the kit
 * keeps a separate one for large and small buttons. Heights are left to the caller, as the two
 * windows differ in them.
 */
const buttons = (colour: Palette) => ({
  borderRadius: PILL,
  borderRadiusLG: PILL,
  borderRadiusSM: PILL,
  primaryColor: colour.onGold,
  dangerColor: colour.onDanger,
  defaultBorderColor: colour.lineStrong,
  defaultHoverBg: colour.raised,
  defaultHoverColor: colour.textStrong,
  defaultHoverBorderColor: colour.lineStrong,
  defaultActiveColor: colour.textStrong,
  defaultActiveBorderColor: colour.listen,
  paddingInlineSM: 12,
  primaryShadow: 'none',
  defaultShadow: 'none',
  dangerShadow: 'none',
});

/** An empty box has to be seen, and its tick as well. */
const choices = (colour: Palette) => ({
  colorPrimary: colour.listen,
  colorPrimaryHover: colour.listen,
  colorBorder: colour.idle,
  colorWhite: colour.surface,
});

/**
 * The background is the same at rest, under the pointer and while typing, so the border and a ring
 * of 2 pixels alone show the state. The height is 40 on the main pages and 30 in the floating
 * window.
 */
const inputs = (colour: Palette, controlHeight: number) => ({
  controlHeight,
  colorBorder: colour.lineStrong,
  colorBgContainer: colour.bg,
  activeBg: colour.bg,
  hoverBg: colour.bg,
  hoverBorderColor: colour.listen,
  activeBorderColor: colour.listen,
  activeShadow: `0 0 0 2px ${colour.listen}${FOCUS_RING_ALPHA}`,
});

/**
 * The counterpart of the inputs under the names that the kit's select understands. The ring and
 * the chosen option use the same blue, at about 20 and 15 percent.
 */
const selects = (colour: Palette, controlHeight: number) => ({
  controlHeight,
  colorBorder: colour.lineStrong,
  selectorBg: colour.bg,
  hoverBorderColor: colour.listen,
  activeBorderColor: colour.listen,
  activeOutlineColor: `${colour.listen}${FOCUS_RING_ALPHA}`,
  optionSelectedBg: `${colour.listen}${CHOSEN_OPTION_ALPHA}`,
  optionSelectedColor: colour.textStrong,
});

/**
 * The field looks like any other input. The two extra colours are for the calendar, where a chosen
 * day is filled with blue and its text takes the surface colour to stand out.
 */
const datePickers = (colour: Palette, controlHeight: number) => ({
  ...inputs(colour, controlHeight),
  colorPrimary: colour.listen,
  colorTextLightSolid: colour.surface,
});

/**
 * Takes the mode and not just the palette, because the track and the chosen segment swap their
 * levels. On a light page the chosen one has the surface colour on a special track; on a dark page
 * it is raised above the page's background. The small height is three quarters of the normal one:
 * 30 for 40, and 22.5 for 30.
 */
function segments(mode: ThemeMode, controlHeight: number) {
  const colour = THEME_PALETTE[mode];
  return {
    controlHeight,
    controlHeightSM: controlHeight * 0.75,
    controlPaddingHorizontal: 15,
    borderRadius: PILL,
    borderRadiusLG: PILL,
    borderRadiusSM: PILL,
    borderRadiusXS: PILL,
    trackPadding: 3,
    trackBg: mode === 'light' ? LIGHT_TRACK : colour.bg,
    itemColor: colour.muted,
    itemHoverBg: 'transparent',
    itemActiveBg: 'transparent',
    itemSelectedBg: mode === 'light' ? colour.surface : colour.raised,
    itemSelectedColor: colour.textStrong,
  };
}

/**
 * Pointing at the slider changes nothing about its rail or track here. The floating window
 * replaces the hover colour of the rail with a stronger line.
 */
const sliders = (colour: Palette) => ({
  railBg: colour.line,
  railHoverBg: colour.line,
  trackBg: colour.listen,
  trackHoverBg: colour.listen,
  handleColor: colour.listen,
  handleActiveColor: colour.listen,
});

/**
 * The bar under the chosen tab is gold, while the labels differ in the strength of the text colour
 * alone. Font sizes come from the caller.
 */
const tabs = (colour: Palette) => ({
  inkBarColor: colour.gold,
  itemSelectedColor: colour.textStrong,
  itemActiveColor: colour.textStrong,
  itemHoverColor: colour.text,
  itemColor: colour.muted,
});

/**
 * Header and content share one colour, so no seam shows between them. The main pages add a larger
 * radius and title, and the floating window takes these settings as they are.
 */
const dialogs = (colour: Palette) => ({
  contentBg: colour.surface,
  headerBg: colour.surface,
  titleColor: colour.textStrong,
});
