import { onInterviewStateChange } from '../activity/interview-state';
import { getPrefs } from '../prefs/prefs-bridge';
import { registerGlobalShortcuts, registerMissingShortcuts } from '../shortcuts/index';

/** What another program holds now may be free by the time that it is needed. */
export function registerShortcuts(): void {
  registerGlobalShortcuts(getPrefs().shortcuts);
  onInterviewStateChange((active) => {
    if (active) registerMissingShortcuts(getPrefs().shortcuts);
  });
}
