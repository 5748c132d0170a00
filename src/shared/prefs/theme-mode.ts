import type { Appearance, AppTheme } from '#shared/prefs/appearance';

/** What a theme comes down to once the system has been asked. */
export type ThemeMode = 'dark' | 'light';

export function resolveThemeMode(preference: AppTheme, systemIsDark: boolean): ThemeMode {
  if (preference !== 'system') return preference;
  return systemIsDark ? 'dark' : 'light';
}

export function resolveFloatingThemeMode(
  appearance: Pick<Appearance, 'appTheme' | 'floatingTheme'>,
  systemIsDark: boolean,
): ThemeMode {
  return appearance.floatingTheme === 'app'
    ? resolveThemeMode(appearance.appTheme, systemIsDark)
    : appearance.floatingTheme;
}
