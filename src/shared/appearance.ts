/** How the windows look: the `appearance` section of the preferences. */

export type AppTheme = 'system' | 'dark' | 'light';
export type FloatingTheme = 'app' | 'dark' | 'light';
export type FontFamily = 'unified' | 'system' | 'serif';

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
  reduceTransparency: boolean;
  /** Windows only: the move to an opaque background has been made for this file. */
  win32Opaque?: boolean;
}
