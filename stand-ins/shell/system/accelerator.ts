const MODIFIERS: Record<string, string> = {
  command: 'meta',
  cmd: 'meta',
  super: 'meta',
  meta: 'meta',
  control: 'control',
  ctrl: 'control',
  alt: 'alt',
  option: 'alt',
  altgr: 'altgr',
  shift: 'shift',
};

const NAMED_KEYS = new Set(
  `plus space tab capslock numlock scrolllock backspace delete insert return enter up down left
   right home end pageup pagedown escape esc volumeup volumedown volumemute medianexttrack
   mediaprevioustrack mediastop mediaplaypause printscreen numdec numadd numsub nummult numdiv`.split(
    /\s+/,
  ),
);

/**
 * One form for all ways to write the same shortcut. The real shell refuses a key that it doesn't
 * know by an error, and so does this.
 */
export function normalizeAccelerator(text: string, platform: NodeJS.Platform): string {
  const modifiers = new Set<string>();
  let key = '';
  for (const part of text.toLowerCase().split('+')) {
    const modifier = /^(commandorcontrol|cmdorctrl)$/.test(part)
      ? platform === 'darwin'
        ? 'meta'
        : 'control'
      : MODIFIERS[part];
    if (modifier) modifiers.add(modifier);
    else if (key === '' && isKey(part)) key = part;
    else throw new TypeError(`Error processing argument at index 0, conversion failure: ${text}`);
  }
  if (!key) throw new TypeError(`The shortcut has no key: ${text}`);
  return [...[...modifiers].sort(), key].join('+');
}

export interface KeyPress {
  alt: boolean;
  control: boolean;
  meta: boolean;
  shift: boolean;
  /** The place on the keyboard. */
  code: string;
  key: string;
}

/** A key is registered by the sign that it gives without Shift. */
const WITHOUT_SHIFT: Record<string, string> = { '+': '=', '?': '/', ' ': 'space' };

/** A press in the form of what is registered. */
export function acceleratorOf({ code, key, ...held }: KeyPress): string {
  const modifiers = (['alt', 'control', 'meta', 'shift'] as const).filter((name) => held[name]);
  // Option and AltGr make other signs of letters and digits, so these go by their place.
  const name = /^(Key|Digit)/.test(code) ? code.slice(-1) : key.replace('Arrow', '');
  return [...modifiers, WITHOUT_SHIFT[name] ?? name.toLowerCase()].join('+');
}

function isKey(name: string): boolean {
  return (
    NAMED_KEYS.has(name) ||
    /^f([1-9]|1\d|2[0-4])$/.test(name) ||
    /^num\d$/.test(name) ||
    /^[\x21-\x7e]$/.test(name)
  );
}
