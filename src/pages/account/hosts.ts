/*
 * Names two components for the main window, each with its place and a dynamic import that waits
 * for load.
 */
import type { Host } from '../frame/routes/areas';

export const hosts: Host[] = [
  {
    windows: ['main'],
    place: 'beside the pages',
    load: async () => (await import('./captcha/captcha-modal-host')).CaptchaModalHost,
  },
  {
    windows: ['main'],
    place: 'sidebar foot',
    load: async () => (await import('./sidebar-account')).SidebarAccount,
  },
];
