import type { ThemeMode } from '#shared/prefs/theme-mode';
import { WINDOW_BACKGROUND } from '#shared/prefs/window-theme';

/** What a window shows before any stylesheet or program of its page has loaded. */
export interface FirstFrame {
  background?: string;
  theme?: ThemeMode;
  font?: 'unified';
}

/** The core says in the window's address what kind of window it is, and in which theme it opens. */
export function firstFrameOf(hash: string): FirstFrame {
  const isFloating = hash.includes('/floating');
  if (isFloating || hash.includes('screenshot-overlay')) {
    // These windows are transparent: any colour would flash.
    return { background: 'transparent', ...(isFloating && { theme: 'dark', font: 'unified' }) };
  }
  const theme = /[?&]theme=(dark|light)(?:&|$)/.exec(hash)?.[1] as ThemeMode | undefined;
  return theme ? { theme, background: `var(--qv-bg, ${WINDOW_BACKGROUND[theme]})` } : {};
}

export function paintFirstFrame({ background, theme, font }: FirstFrame): void {
  const { documentElement: root, body } = document;
  if (background) {
    root.style.background = background;
    body.style.background = background;
  }
  if (theme) root.dataset.theme = theme;
  if (font) root.dataset.font = font;
}
