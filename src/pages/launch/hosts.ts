/*
 * Lists what the main window takes from this area: a strip in the title bar and two parts in the
 * layout, each imported when its `load` is called.
 */
import type { Host } from '../frame/routes/areas';

export const hosts: Host[] = [
  {
    windows: ['main'],
    place: 'title bar',
    load: async () => (await import('./privacy/main-window-privacy-strip')).MainWindowPrivacyStrip,
  },
  {
    windows: ['main'],
    place: 'layout',
    load: async () => (await import('./privacy/relaunch-hints')).ScreenRelaunchBanner,
  },
  {
    windows: ['main'],
    place: 'layout',
    load: async () => (await import('./relaunch-resume')).RelaunchResume,
  },
];
