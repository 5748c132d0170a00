/*
 * Lists the feedback components for the main window with the place where each belongs. Each load
 * imports its module only when called, so the list itself doesn't pull in their code.
 */
import type { Host } from '../frame/routes/areas';

export const hosts: Host[] = [
  {
    windows: ['main'],
    place: 'layout',
    load: async () => (await import('./drawer-host')).FeedbackDrawerHost,
  },
  {
    windows: ['main'],
    place: 'sidebar',
    load: async () => (await import('./sidebar-feedback')).SidebarFeedback,
  },
  {
    windows: ['main'],
    place: 'error text',
    load: async () => (await import('./error-screen-feedback')).ErrorScreenHint,
  },
  {
    windows: ['main'],
    place: 'error screen',
    load: async () => (await import('./error-screen-feedback')).ErrorScreenFeedback,
  },
];
