/*
 * Lists the routes of the practice area. Each `load` imports its page dynamically, so reading this
 * table doesn't pull in the page modules.
 */
import type { AreaRoute } from '../frame/routes/areas';

export const routes: AreaRoute[] = [
  {
    path: '/practice',
    stands: 'in the layout',
    load: async () => (await import('./setup/setup-page')).PracticeSetupRoute,
  },
  {
    path: '/practice/session/:id',
    stands: 'in the layout',
    load: async () => (await import('./session/session-page')).PracticeSessionRoute,
  },
  {
    path: '/practice/report/:id',
    stands: 'in the layout',
    load: async () => (await import('./report/report-page')).PracticeReportRoute,
  },
];
