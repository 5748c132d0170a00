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

function isKey(name: string): boolean {
  return (
    NAMED_KEYS.has(name) ||
    /^f([1-9]|1\d|2[0-4])$/.test(name) ||
    /^num\d$/.test(name) ||
    /^[\x21-\x7e]$/.test(name)
  );
}
