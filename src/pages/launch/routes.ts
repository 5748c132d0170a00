import type { AreaRoute } from '../frame/routes/areas';

export const routes: AreaRoute[] = [
  {
    path: '/interview-config',
    stands: 'in the layout',
    load: async () => (await import('./launch-page')).InterviewLaunchRoute,
  },
];
