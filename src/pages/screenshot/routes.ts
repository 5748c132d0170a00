import type { AreaRoute } from '../frame/routes/areas';

export const routes: AreaRoute[] = [
  {
    path: '/screenshot-overlay',
    stands: 'in its own window',
    load: async () => (await import('./screenshot-overlay')).ScreenshotOverlay,
  },
];
