/*
 * Registers two components to run beside the pages, importing each one's module only when its
 * `load` is called.
 */
import type { Host } from '../frame/routes/areas';

export const hosts: Host[] = [
  {
    windows: ['main'],
    place: 'beside the pages',
    load: async () => (await import('./history-invalidation')).HistoryInvalidation,
  },
  {
    windows: ['main', 'floating', 'screenshot-overlay', 'reminder-card'],
    place: 'beside the pages',
    load: async () => (await import('./recovery/recovery-store')).KnowledgeRecoverySync,
  },
];
