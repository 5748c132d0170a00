import { acceleratorOf } from '../system/accelerator';
import type { WindowInput } from './desk';

/** The viewer's own mouse and key events, as the browser behind the windows wants them. */

const BUTTONS = ['left', 'middle', 'right'] as const;

const MOUSE_TYPES = {
  mousedown: 'mousePressed',
  mouseup: 'mouseReleased',
  mousemove: 'mouseMoved',
  mouseleave: 'mouseMoved',
  wheel: 'mouseWheel',
} as const;

export const MOUSE_EVENTS = Object.keys(MOUSE_TYPES) as (keyof typeof MOUSE_TYPES)[];

/** The windows run on Linux, where Control does what Command does on the viewer's Mac. */
function modifiersOf({ altKey, ctrlKey, metaKey, shiftKey }: MouseEvent | KeyboardEvent): number {
  return (altKey ? 1 : 0) | (ctrlKey || metaKey ? 2 : 0) | (shiftKey ? 8 : 0);
}

/** The picture has its left upper corner at `origin`, and is so many times as large as its window. */
export function mouseInput(event: MouseEvent, origin: DOMRect, scale: number): WindowInput {
  const type = MOUSE_TYPES[event.type as keyof typeof MOUSE_TYPES];
  const isClick = type === 'mousePressed' || type === 'mouseReleased';
  const held = event.buttons & 1 ? 'left' : 'none';
  // Where the mouse has gone to, another window may cover a part of this one.
  const isGone = event.type === 'mouseleave';
  return {
    kind: 'mouse',
    event: {
      type,
      x: isGone ? -1 : (event.clientX - origin.x) / scale,
      y: isGone ? -1 : (event.clientY - origin.y) / scale,
      modifiers: modifiersOf(event),
      button: isClick ? (BUTTONS[event.button] ?? 'none') : held,
      buttons: event.buttons,
      clickCount: isClick ? event.detail : 0,
      ...(event instanceof WheelEvent && { deltaX: event.deltaX, deltaY: event.deltaY }),
    },
  };
}

export function keyInput(event: KeyboardEvent): WindowInput {
  const { key, code, keyCode, ctrlKey, metaKey } = event;
  const isDown = event.type === 'keydown';
  const character = key === 'Enter' ? '\r' : key;
  const types = isDown && character.length === 1 && !ctrlKey && !metaKey;
  return {
    kind: 'key',
    event: {
      type: isDown ? 'keyDown' : 'keyUp',
      key,
      code,
      windowsVirtualKeyCode: keyCode,
      modifiers: modifiersOf(event),
      ...(types && { text: character }),
    },
  };
}

/** Caps Lock and Shift make a capital of the letter. */
export function pastes({ ctrlKey, metaKey, shiftKey, key }: KeyboardEvent): boolean {
  return ctrlKey || metaKey ? key.toLowerCase() === 'v' : shiftKey && key === 'Insert';
}

/** As the shell writes what it has registered. */
export function shortcutOf(event: KeyboardEvent): string {
  const { altKey: alt, ctrlKey, metaKey, shiftKey: shift, code, key } = event;
  return acceleratorOf({ alt, control: ctrlKey || metaKey, meta: false, shift, code, key });
}
