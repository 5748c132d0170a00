/*
 * Declares the reminder card's route and imports its module on demand.
 */
import type { AreaRoute } from '../frame/routes/areas';

export const routes: AreaRoute[] = [
  {
    path: '/reminder-card',
    stands: 'in its own window',
    load: async () => (await import('./reminders/reminder-card')).ReminderCard,
  },
];
