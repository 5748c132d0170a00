/*
 * Registers home at the root path; its module is imported when load is called.
 */
import type { AreaRoute } from '../frame/routes/areas';

export const routes: AreaRoute[] = [
  { path: '/', stands: 'in the layout', load: async () => (await import('./home-page')).HomePage },
];
