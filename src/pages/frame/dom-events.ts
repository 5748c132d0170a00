import { type KeyboardEvent as ReactKeyboardEvent, useEffect, useEffectEvent } from 'react';

/** Some input methods report the key that ends a composition only by this code. */
const COMPOSING_KEY_CODE = 229;

export function isComposing(event: KeyboardEvent | ReactKeyboardEvent): boolean {
  const press = 'nativeEvent' in event ? event.nativeEvent : event;
  return press.isComposing || press.keyCode === COMPOSING_KEY_CODE;
}

export function isWithin(target: EventTarget | null, selector: string): boolean {
  return target instanceof Element && target.closest(selector) !== null;
}

/** Does it at once, or, while the mouse is pressed, when that click has had its effect. */
export function afterClick(act: () => void): void {
  if (document.body.matches(':active')) window.addEventListener('click', act, { once: true });
  else act();
}

/** For whatever closes over a field that saves when it is left: Escape leaves none. */
export function leaveFocusedField(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}

/** With `first`, the listener hears the event before every element and every other listener. */
export function useWindowEvent<Name extends keyof WindowEventMap>(
  name: Name,
  listener: (event: WindowEventMap[Name]) => void,
  { first = false } = {},
): void {
  const onEvent = useEffectEvent(listener);
  useEffect(() => {
    const hear = (event: WindowEventMap[Name]) => onEvent(event);
    window.addEventListener(name, hear, first);
    return () => window.removeEventListener(name, hear, first);
  }, [name, first]);
}

export function followWindowSize(onChange: () => void): () => void {
  window.addEventListener('resize', onChange);
  return () => window.removeEventListener('resize', onChange);
}
