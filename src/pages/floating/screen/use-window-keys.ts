import { isHelpHotkey } from '#shared/guides/keys';
import { isComposing, useWindowEvent } from '../../frame/dom-events';
import { answerEndQuestion } from '../live/ending';
import type { Live } from '../live/live';
import { useLive } from '../live/live-context';
import { toggleHelp } from '../live/panels';
import { cancelAutoCapture } from '../live/screenshots';
import { closeSelectionPopup } from '../live/selection';
import { isTextField } from './dom';

export function useWindowKeys(): void {
  const live = useLive();
  useWindowEvent('keydown', (event) => {
    const { key, ctrlKey, metaKey, altKey } = event;
    const press = { isComposing: isComposing(event), targetEditable: isTextField(event.target) };
    if (isHelpHotkey({ ...press, key, ctrlKey, metaKey, altKey })) {
      event.preventDefault();
      toggleHelp(live, key === 'F1' ? 'key_f1' : 'key_question');
    } else if (key === 'Escape' && !press.isComposing && !event.defaultPrevented) {
      onEscape(live, event);
    }
  });
}

/** One press closes one thing, the topmost. Settings and help listen for themselves. */
function onEscape(live: Live, event: KeyboardEvent): void {
  const { endQuestion, panel, selectionPopup } = live.get();
  if (endQuestion) {
    event.preventDefault();
    answerEndQuestion(live, false);
    return;
  }
  if (panel) return;
  if (selectionPopup) closeSelectionPopup(live);
  else if (!isTextField(event.target)) cancelAutoCapture(live);
}
