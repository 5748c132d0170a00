import type { Host } from '../frame/routes/areas';

export const hosts: Host[] = [
  {
    windows: ['main'],
    place: 'layout',
    load: async () => (await import('./ambient/ambient-sound-controller')).AmbientSoundController,
  },
  {
    windows: ['main'],
    place: 'beside the pages',
    load: async () =>
      (await import('./privacy/install-stats-consent-dialog')).InstallStatsConsentDialog,
  },
];
