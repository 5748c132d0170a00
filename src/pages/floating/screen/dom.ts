import { isComposing, isWithin, useWindowEvent } from '../../frame/dom-events';

const EDGE_PX = 6;

export function isTextField(target: EventTarget | null): boolean {
  return isWithin(target, 'input, textarea, [contenteditable]:not([contenteditable="false"])');
}

/** The page's own: the browser would also give what is selected inside a field. */
export function selectedText(): string {
  const selection = window.getSelection();
  return selection && !selection.isCollapsed ? selection.toString().trim() : '';
}

export function scrollBehavior(): ScrollBehavior {
  return window.matchMedia('(prefers-reduced-motion: reduce)').matches ? 'instant' : 'smooth';
}

export function distanceToBottom({ scrollHeight, scrollTop, clientHeight }: Element): number {
  return scrollHeight - scrollTop - clientHeight;
}

/** Goes round the buttons of an element. */
export function focusNextButton(around: Element, step: 1 | -1): void {
  const buttons = [...around.querySelectorAll('button')];
  const index = buttons.findIndex((button) => button.matches(':focus'));
  buttons.at((index + step) % buttons.length)?.focus();
}

/** Puts a fixed element's corner at a point, or as near to it as the window's edges allow. */
export function placeInWindow(element: HTMLElement, x: number, y: number): void {
  const within = (at: number, room: number) => Math.max(EDGE_PX, Math.min(at, room - EDGE_PX));
  element.style.left = `${within(x, window.innerWidth - element.offsetWidth)}px`;
  element.style.top = `${within(y, window.innerHeight - element.offsetHeight)}px`;
}

/**
 * Escape for the layer on top: where `close` says true, nothing else hears of the key. A modal dialog
 * lies above them all.
 */
export function useEscapeFirst(close: () => boolean): void {
  const onKeyDown = (event: KeyboardEvent): void => {
    if (event.key !== 'Escape' || event.defaultPrevented || isComposing(event)) return;
    const modals = [...document.querySelectorAll('[aria-modal="true"]')];
    if (modals.some((modal) => modal.checkVisibility()) || !close()) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  useWindowEvent('keydown', onKeyDown, { first: true });
}
