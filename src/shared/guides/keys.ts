import type { GuideSurface } from './registry';

export type GuideKeyAction = 'next' | 'back' | 'close';
export type HelpVia = 'button' | 'key_f1' | 'key_question';

interface KeyPress {
  key: string;
  isComposing: boolean;
  targetEditable: boolean;
}

export function guideKeyAction(
  press: KeyPress & { targetButton: boolean },
): GuideKeyAction | undefined {
  if (press.isComposing || press.targetEditable) return undefined;
  switch (press.key) {
    case 'Escape':
      return 'close';
    case 'Enter':
      return press.targetButton ? undefined : 'next';
    case 'ArrowRight':
      return 'next';
    case 'ArrowLeft':
      return 'back';
    default:
      return undefined;
  }
}

/** Whether a key is left to the page: the floating window must stay usable under its guide. */
export function guideYieldsKey(press: {
  surface: GuideSurface;
  /** The key was pressed in the guide's own card. */
  inside: boolean;
  action: GuideKeyAction;
  floatingPopupOpen: boolean;
}): boolean {
  if (press.surface === 'main' || press.inside) return false;
  return press.action !== 'close' || press.floatingPopupOpen;
}

/** "?" or F1 by itself, unless somebody is writing. */
export function isHelpHotkey(
  press: KeyPress & { ctrlKey: boolean; metaKey: boolean; altKey: boolean },
): boolean {
  if (press.isComposing || press.targetEditable) return false;
  if (press.ctrlKey || press.metaKey || press.altKey) return false;
  return press.key === '?' || press.key === 'F1';
}

/**
 * Where Tab goes to stay in a card; nothing where the ordinary order does. Outside it is -1.
 * Dormant: nothing calls it.
 */
export function trapFocusIndex(count: number, active: number, shift: boolean): number | undefined {
  if (count === 0) return undefined;
  const [edge, otherEdge] = shift ? [0, count - 1] : [count - 1, 0];
  return active < 0 || active === edge ? otherEdge : undefined;
}
