import type { AreaRoute } from '../frame/routes/areas';

export const routes: AreaRoute[] = [
  {
    path: '/about',
    stands: 'in the layout',
    load: async () => (await import('./about/about-page')).AboutPage,
  },
];
