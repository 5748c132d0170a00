import type { Host } from '../frame/routes/areas';

export const hosts: Host[] = [
  {
    windows: ['main'],
    place: 'beside the pages',
    load: async () => (await import('./reminders/reminder-host')).ScheduleReminderHost,
  },
];
