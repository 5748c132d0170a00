import type { PrefsSections } from '#shared/prefs/prefs';
import { usePreferencesStore } from '../frame/stores/preferences-store';

/** One section of the preferences, and the way to change some of its fields. */
export function usePreferences<Name extends keyof PrefsSections>(name: Name) {
  const section = usePreferencesStore((preferences) => preferences[name]);
  const change = (fields: Partial<PrefsSections[Name]>) =>
    usePreferencesStore.getState().update({ [name]: fields });
  return [section, change] as const;
}
