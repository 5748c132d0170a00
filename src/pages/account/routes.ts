/*
 * Gives the login address, whose page is imported only when loaded.
 */
import type { AreaRoute } from '../frame/routes/areas';

export const routes: AreaRoute[] = [
  {
    path: '/login',
    stands: 'before the login',
    load: async () => (await import('./login-page')).LoginPage,
  },
];
