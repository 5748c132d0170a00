import {
  defaultShortcutAccelerators,
  formatAcceleratorForDisplay,
  type ShortcutAction,
} from '#shared/prefs/accelerator';
import { onMac } from '../../frame/bridge';
import { usePreferencesStore } from '../../frame/stores/preferences-store';

/** Names the keys of an action as they are printed on the keyboard. */
export function useShortcutNames(): (action: ShortcutAction) => string {
  const shortcuts = usePreferencesStore((preferences) => preferences.shortcuts);
  const mac = onMac();
  return (action) =>
    formatAcceleratorForDisplay(shortcuts[action] || defaultShortcutAccelerators(mac)[action], mac);
}
