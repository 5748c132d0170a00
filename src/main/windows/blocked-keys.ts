/** As much of a key press as the rules look at. */
export interface KeyPress {
  readonly key: string;
  /** The key's place on the keyboard, whatever letter it gives. */
  readonly code: string;
  readonly control: boolean;
  readonly meta: boolean;
  readonly shift: boolean;
  readonly alt: boolean;
}

/** A combination that a browser knows and an application must not. What isn't named may be any. */
interface BlockedKey {
  readonly key: string;
  /** Held with the Command key or the Control key. */
  readonly command?: true;
  readonly shift?: boolean;
  readonly alt?: boolean;
  readonly onlyPackaged?: true;
}

const ALONE = { command: true, shift: false, alt: false } as const;

const BLOCKED_KEYS: readonly BlockedKey[] = [
  // Developer tools
  { key: 'F12' },
  { key: 'i', command: true, shift: true },
  { key: 'i', command: true, alt: true },
  { key: 'j', command: true, alt: true },
  // Reload, which development lives on
  { key: 'r', ...ALONE, onlyPackaged: true },
  // Find, print, find again
  { key: 'f', ...ALONE },
  { key: 'p', ...ALONE },
  { key: 'g', ...ALONE },
  { key: 'g', command: true, shift: true },
  // Zoom back to normal, back, forward, address bar
  { key: '0', ...ALONE },
  { key: '[', ...ALONE },
  { key: ']', ...ALONE },
  { key: 'l', ...ALONE },
  // Page source
  { key: 'u', ...ALONE },
  { key: 'u', command: true, alt: true },
];

export function isBlockedKey(press: KeyPress, packaged: boolean): boolean {
  const keys = keysOf(press);
  if (!packaged && (keys.includes('F12') || (press.control && press.shift && keys.includes('i')))) {
    return false;
  }
  return BLOCKED_KEYS.some(
    (blocked) =>
      keys.includes(blocked.key) &&
      (!blocked.command || press.control || press.meta) &&
      (blocked.shift ?? press.shift) === press.shift &&
      (blocked.alt ?? press.alt) === press.alt &&
      (packaged || !blocked.onlyPackaged),
  );
}

/** Shift only changes a letter's case, but on a Mac Alt makes another sign of it. */
function keysOf({ key, code, alt }: KeyPress): string[] {
  const typed = key.length === 1 ? key.toLowerCase() : key;
  const place = /^Key([A-Z])$/.exec(code)?.[1];
  return alt && place ? [typed, place.toLowerCase()] : [typed];
}
