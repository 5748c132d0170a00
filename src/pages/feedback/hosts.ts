import type { Host } from '../frame/routes/areas';

export const hosts: Host[] = [
  {
    windows: ['main'],
    place: 'layout',
    load: async () => (await import('./drawer-host')).FeedbackDrawerHost,
  },
];
