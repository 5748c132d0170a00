/*
 * Adds the library's route; its page is imported only when `load` runs.
 */
import type { AreaRoute } from '../frame/routes/areas';

export const routes: AreaRoute[] = [
  {
    path: '/resume',
    stands: 'in the layout',
    load: async () => (await import('./resume-page')).ResumePage,
  },
];
