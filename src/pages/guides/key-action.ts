import { type GuideKeyAction, guideKeyAction } from '#shared/guides/keys';
import { isComposing, isWithin } from '../frame/dom-events';

const BUTTONS = 'button, [role=button], a[href], input[type=checkbox], input[type=radio]';
const FIELDS = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])';

/** What a key asks of a guide, given where it was pressed. */
export function keyActionOf(event: KeyboardEvent): GuideKeyAction | undefined {
  const targetButton = isWithin(event.target, BUTTONS);
  const targetEditable = !targetButton && isWithin(event.target, FIELDS);
  return guideKeyAction({
    key: event.key,
    isComposing: isComposing(event),
    targetEditable,
    targetButton,
  });
}
