/**
 * Decides from one key press whether it asks for help; Shift isn't among the facts, so a "?" typed
 * with it still counts.
 */
export type HelpVia = 'button' | 'key_f1' | 'key_question';

/** "?" or F1 by itself, unless somebody is writing. */
export function isHelpHotkey(press: {
  key: string;
  isComposing: boolean;
  targetEditable: boolean;
  ctrlKey: boolean;
  metaKey: boolean;
  altKey: boolean;
}): boolean {
  if (press.isComposing || press.targetEditable) return false;
  if (press.ctrlKey || press.metaKey || press.altKey) return false;
  return press.key === '?' || press.key === 'F1';
}
