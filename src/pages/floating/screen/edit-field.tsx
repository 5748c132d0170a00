import { Button } from 'antd';
import { type KeyboardEvent, type ReactNode, type SyntheticEvent, useState } from 'react';
import { t } from '#shared/text/i18n';
import { isComposing } from '../../frame/dom-events';
import './edit-field.css';

interface EditFieldProps {
  label: string;
  initial: string;
  rowsFor: (text: string) => number;
  onChange?: (text: string) => void;
  /** With the text to save, or with nothing when the edit is cancelled. */
  onEnd: (text?: string) => void;
  /** Between the field and its buttons. */
  children?: ReactNode;
}

const stop = (event: SyntheticEvent): void => event.stopPropagation();

/** The row around it reacts to keys and clicks; none of these is meant for it. */
const KEPT_TO_ITSELF = { onClick: stop, onDoubleClick: stop, onContextMenu: stop, onKeyDown: stop };

function focusAtEnd(field: HTMLTextAreaElement | null): void {
  if (!field) return;
  field.focus();
  field.setSelectionRange(field.value.length, field.value.length);
  field.scrollTop = field.scrollHeight;
  // The focus alone would leave its buttons below the edge of a low list.
  field.parentElement?.scrollIntoView({ block: 'nearest' });
}

/** Corrects a question or a paragraph where it stands. Enter saves, Escape cancels. */
export function EditField({ label, initial, rowsFor, onChange, onEnd, children }: EditFieldProps) {
  const [text, setText] = useState(initial);

  function onKeyDown(event: KeyboardEvent): void {
    const saves = event.key === 'Enter' && !event.shiftKey;
    if (isComposing(event) || !(saves || event.key === 'Escape')) return;
    event.preventDefault();
    onEnd(saves ? text : undefined);
  }

  return (
    <div className="qv-floating-edit" {...KEPT_TO_ITSELF}>
      <textarea
        ref={focusAtEnd}
        aria-label={label}
        rows={rowsFor(text)}
        value={text}
        onChange={({ target }) => {
          setText(target.value);
          onChange?.(target.value);
        }}
        onKeyDown={onKeyDown}
      />
      {children}
      <div className="qv-floating-edit-buttons">
        <Button type="primary" size="small" onClick={() => onEnd(text)}>
          {t('common.save')}
        </Button>
        <Button type="text" size="small" onClick={() => onEnd()}>
          {t('floating.questions.cancelEsc')}
        </Button>
      </div>
    </div>
  );
}
