/*
 * Lists the two pages of the history area, the list and one interview's detail, each imported only
 * when its load runs.
 */
import type { AreaRoute } from '../frame/routes/areas';

export const routes: AreaRoute[] = [
  {
    path: '/history',
    stands: 'in the layout',
    load: async () => (await import('./list/history-list-page')).HistoryListPage,
  },
  {
    path: '/history/:id',
    stands: 'in the layout',
    load: async () => (await import('./detail/history-detail-page')).HistoryDetailPage,
  },
];
