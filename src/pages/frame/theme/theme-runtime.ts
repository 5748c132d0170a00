import { useLayoutEffect, useSyncExternalStore } from 'react';
import {
  resolveFloatingThemeMode,
  resolveThemeMode,
  type ThemeMode,
} from '#shared/prefs/theme-mode';
import { usePreferencesStore } from '../stores/preferences-store';
import { injectThemeStylesheet } from './stylesheet';

/** The floating window has a theme and a font of its own; every other page is the application's. */
type ThemeSurface = 'app' | 'floating';

const SYSTEM_DARK_QUERY = '(prefers-color-scheme: dark)';

/** The theme mode of a page; keeps the document in it while the page lives. */
export function useThemeRuntime(surface: ThemeSurface): ThemeMode {
  const appearance = usePreferencesStore((preferences) => preferences.appearance);
  const systemIsDark = useSystemIsDark();
  const mode =
    surface === 'app'
      ? resolveThemeMode(appearance.appTheme, systemIsDark)
      : resolveFloatingThemeMode(appearance, systemIsDark);
  const font = surface === 'app' ? appearance.appFontFamily : appearance.fontFamily;

  useLayoutEffect(() => {
    injectThemeStylesheet();
    const { dataset } = document.documentElement;
    dataset.theme = mode;
    dataset.font = font;
  }, [mode, font]);

  return mode;
}

export function useSystemIsDark(): boolean {
  return useSyncExternalStore(followSystem, isSystemDark);
}

function isSystemDark(): boolean {
  return window.matchMedia(SYSTEM_DARK_QUERY).matches;
}

function followSystem(onChange: () => void): () => void {
  const query = window.matchMedia(SYSTEM_DARK_QUERY);
  query.addEventListener('change', onChange);
  return () => query.removeEventListener('change', onChange);
}
