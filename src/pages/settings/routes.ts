import type { AreaRoute } from '../frame/routes/areas';

export const routes: AreaRoute[] = [
  {
    path: '/settings',
    stands: 'in the layout',
    load: async () => (await import('./settings-page')).SettingsPage,
  },
];
