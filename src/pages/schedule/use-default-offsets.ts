import { usePreferencesStore } from '../frame/stores/preferences-store';

/** The reminders of a round that has none of its own. */
export function useDefaultOffsets(): number[] {
  return usePreferencesStore(({ reminders }) => reminders.defaultOffsets);
}
