/**
 * Names under which our settings store keys and that the desktop shell doesn't know. It wants the
 * character that the key gives without Shift; a Shift that belongs to the combination is written
 * out in any case.
 */
const SHELL_KEYS: Readonly<Record<string, string>> = {
  Comma: ',',
  Period: '.',
  Slash: '/',
  Semicolon: ';',
  Minus: '-',
  Plus: '=',
};

export function toShellAccelerator(stored: string): string {
  return stored
    .split('+')
    .map((part) => SHELL_KEYS[part] ?? part)
    .join('+');
}
