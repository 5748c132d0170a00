import type { KeyQuestion } from '../page/messages';
import { needReady } from '../ready';
import { strict } from '../strict';
import { acceleratorOf, normalizeAccelerator } from './accelerator';

/** What the core registered, each shortcut in the one common form. */
const registered = new Map<string, () => void>();
/** Shortcuts that another program holds. */
const taken = new Set<string>();

const normalize = (text: string) => normalizeAccelerator(text, process.platform);
let suspended = false;

export const globalShortcut = strict('globalShortcut', {
  register(accelerator: string, act: () => void): boolean {
    needReady('globalShortcut');
    const shortcut = normalize(accelerator);
    if (suspended || taken.has(shortcut) || registered.has(shortcut)) return false;
    registered.set(shortcut, act);
    return true;
  },
  unregister(accelerator: string): void {
    if (!suspended) registered.delete(normalize(accelerator));
  },
  unregisterAll(): void {
    if (!suspended) registered.clear();
  },
  setSuspended(value: boolean): void {
    suspended = value;
  },
});

/**
 * On a desktop only our own windows hear the keys. They ask here before their page gets one: this
 * tells whether a shortcut has taken it.
 */
export function hearShortcut(press: KeyQuestion): boolean {
  const act = suspended ? undefined : registered.get(acceleratorOf(press));
  if (press.type === 'keyDown' && !press.isAutoRepeat) act?.();
  return act !== undefined;
}

export const shortcutControls = {
  listShortcuts: (): string[] => (suspended ? [] : [...registered.keys()]),
  /** Presses the keys wherever the person is. Tells whether the application listened. */
  pressShortcut(keys: string): boolean {
    const act = suspended ? undefined : registered.get(normalize(keys));
    act?.();
    return act !== undefined;
  },
  /** Another program takes the shortcut before the application asks for it. */
  takeShortcut: (keys: string): void => void taken.add(normalize(keys)),
};
