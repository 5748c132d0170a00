import type { KeyboardEvent } from 'react';

/** The kit's own trap would take the focus back from a click, and the sidebar is to stay usable. */

const FOCUSABLE = 'a[href], button, input, select, textarea, [tabindex]';

/** Lets Tab go round inside the element that hears the key. */
export function cycleFocus(event: KeyboardEvent): void {
  if (event.key !== 'Tab') return;
  const stops = [...event.currentTarget.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(isTabStop);
  const [edge, opposite] = event.shiftKey ? [stops[0], stops.at(-1)] : [stops.at(-1), stops[0]];
  if (event.target !== edge) return;
  event.preventDefault();
  opposite?.focus();
}

function isTabStop(element: HTMLElement): boolean {
  if (element === document.activeElement) return true;
  if (element.tabIndex < 0 || element.matches(':disabled')) return false;
  const isPassedOver = element.matches('[role=radiogroup]:has(:checked) input:not(:checked)');
  return !isPassedOver && element.checkVisibility({ visibilityProperty: true });
}
