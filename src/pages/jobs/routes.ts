/*
 * Registers the jobs page, whose code is imported only when loaded.
 */
import type { AreaRoute } from '../frame/routes/areas';

export const routes: AreaRoute[] = [
  {
    path: '/jobs',
    stands: 'in the layout',
    load: async () => (await import('./jobs-page')).JobsPage,
  },
];
