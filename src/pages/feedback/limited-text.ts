import type { ChangeEvent, CompositionEvent } from 'react';
import { flushSync } from 'react-dom';

type TextControl = HTMLInputElement | HTMLTextAreaElement;

/**
 * The handlers of a field for at most `max` characters, where `maxLength` would count them wrongly or
 * part an emoji. Like that, they cut nothing while an input method composes a word, and then take
 * what is too much from where the person writes, not from the end of the text.
 */
export function limitedText(
  max: number,
  lengthOf: (text: string) => number,
  take: (text: string) => void,
) {
  function receive(event: ChangeEvent<TextControl> | CompositionEvent<TextControl>): void {
    const { currentTarget: field, nativeEvent } = event;
    const { value } = field;
    const isComposing = 'isComposing' in nativeEvent && nativeEvent.isComposing;
    let excess = lengthOf(value) - max;
    if (isComposing || excess <= 0) {
      take(value);
      return;
    }

    const caret = field.selectionEnd ?? value.length;
    const written = [...value.slice(0, caret)];
    while (excess > 0) excess -= lengthOf(written.pop() ?? value);
    const kept = written.join('');
    flushSync(() => take(kept + value.slice(caret)));
    // A field whose text is set from outside has its caret at the end.
    field.setSelectionRange(kept.length, kept.length);
  }
  return { onChange: receive, onCompositionEnd: receive };
}
