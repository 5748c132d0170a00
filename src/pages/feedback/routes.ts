/*
 * Maps /feedback to the plain form, imported only when load is called.
 */
import type { AreaRoute } from '../frame/routes/areas';

export const routes: AreaRoute[] = [
  {
    path: '/feedback',
    stands: 'in the layout',
    load: async () => (await import('./feedback-form-page')).FeedbackFormPage,
  },
];
