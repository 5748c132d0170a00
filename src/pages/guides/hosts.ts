/*
 * Lists the guide components to be wrapped around the app's areas, each imported only when load is
 * called.
 */
import type { Host } from '../frame/routes/areas';

export const hosts: Host[] = [
  {
    windows: ['main', 'floating'],
    place: 'around the pages',
    load: async () => (await import('./guide-provider')).GuideProvider,
  },
  {
    windows: ['main'],
    place: 'around the layout',
    load: async () => (await import('./first-steps/onboarding-gate')).OnboardingGate,
  },
];
