/*
 * Maps `/knowledge` to its page, whose module is imported only on `load`.
 */
import type { AreaRoute } from '../frame/routes/areas';

export const routes: AreaRoute[] = [
  {
    path: '/knowledge',
    stands: 'in the layout',
    load: async () => (await import('./workspace/knowledge-page')).KnowledgeRoute,
  },
];
