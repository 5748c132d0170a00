import { strict } from '../strict';
import { normalizeAccelerator } from './accelerator';

/** What the core registered, as it wrote the shortcut and in the one common form. */
const registered = new Map<string, { written: string; act: () => void }>();
/** Shortcuts that another program holds. */
const taken = new Set<string>();

const normalize = (text: string) => normalizeAccelerator(text, process.platform);

export const globalShortcut = strict('globalShortcut', {
  register(written: string, act: () => void): boolean {
    const shortcut = normalize(written);
    if (taken.has(shortcut) || registered.has(shortcut)) return false;
    registered.set(shortcut, { written, act });
    return true;
  },
  isRegistered: (written: string): boolean => registered.has(normalize(written)),
  unregister: (written: string): void => void registered.delete(normalize(written)),
  unregisterAll: (): void => registered.clear(),
});

export const shortcutControls = {
  listShortcuts: (): string[] => [...registered.values()].map(({ written }) => written),
  /** Presses the keys wherever the person is. Tells whether the application listened. */
  pressShortcut(keys: string): boolean {
    const shortcut = registered.get(normalize(keys));
    shortcut?.act();
    return shortcut !== undefined;
  },
  /** Another program takes the shortcut before the application asks for it. */
  takeShortcut: (keys: string): void => void taken.add(normalize(keys)),
  releaseShortcut: (keys: string): void => void taken.delete(normalize(keys)),
};
