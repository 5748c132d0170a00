import { arrivalEvent, event, mainWindow, ownRule } from '#shared/bridge/rows';
import type {
  OpenRound,
  ReminderCardAction,
  ReminderCardData,
  ReminderSummary,
} from '#shared/schedule/reminder-card';
import type { ReminderSnapshot } from '#shared/schedule/reminder-snapshot';

/** Reminders of rounds, and their cards. */
export const schedule = {
  requests: {
    'reminder:hand-over': mainWindow<[ReminderSnapshot], { ok: boolean }>(),
    'reminder:clear': mainWindow<[], { ok: boolean }>(),
    'reminder:take-summary': mainWindow<[], ReminderSummary | null>(),
    // Only an open card is answered, and only about itself.
    'reminder:card': ownRule<[], ReminderCardData | null>(),
    'reminder:card-action': ownRule<[ReminderCardAction], { ok: boolean }>(),
  },
  messages: {},
  events: {
    'reminder:summary': event<[]>(),
    'reminder:open-entry': arrivalEvent<[OpenRound]>(),
    'reminder:card-changed': event<[ReminderCardData]>(),
  },
};
