/*
 * Registers the floating window's page, loading its code on demand.
 */
import type { AreaRoute } from '../frame/routes/areas';

export const routes: AreaRoute[] = [
  {
    path: '/floating',
    stands: 'in its own window',
    load: async () => (await import('./floating-page')).FloatingPage,
  },
];
