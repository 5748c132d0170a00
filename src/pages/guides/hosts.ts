import type { Host } from '../frame/routes/areas';

export const hosts: Host[] = [
  {
    windows: ['main', 'floating'],
    place: 'around the pages',
    load: async () => (await import('./guide-provider')).GuideProvider,
  },
];
