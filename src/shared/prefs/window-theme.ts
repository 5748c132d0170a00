import type { AppTheme } from '#shared/prefs/appearance';
import { resolveThemeMode, type ThemeMode } from '#shared/prefs/theme-mode';

/**
 * The colours that windows have before their pages paint anything. The pages' first frame uses
 * the same ones, so that nothing flashes while a window opens.
 */
type Backgrounds = Readonly<Record<ThemeMode, string>>;

export const WINDOW_BACKGROUND: Backgrounds = { dark: '#222746', light: '#F2F5FC' };
const FLOATING_WINDOW_BACKGROUND: Backgrounds = { dark: '#222746', light: '#FAFBFF' };
const V5_WINDOW_BACKGROUND: Backgrounds = { dark: '#151216', light: '#F6EEE4' };

export function mainWindowTheme(appTheme: AppTheme, systemIsDark: boolean): ThemeMode {
  return resolveThemeMode(appTheme, systemIsDark);
}

export function mainWindowBackground(mode: ThemeMode, v5Build = false): string {
  return (v5Build ? V5_WINDOW_BACKGROUND : WINDOW_BACKGROUND)[mode];
}

export function floatingWindowBackground(mode: ThemeMode, v5Build = false): string {
  return (v5Build ? V5_WINDOW_BACKGROUND : FLOATING_WINDOW_BACKGROUND)[mode];
}
