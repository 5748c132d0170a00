import type { AreaRoute } from '../frame/routes/areas';

export const routes: AreaRoute[] = [
  {
    path: '/onboarding',
    stands: 'behind the login',
    load: async () => (await import('./first-steps/onboarding-page')).OnboardingPage,
  },
];
