/*
 * Renders one proposed change to a résumé as a card in a list, with the buttons that decide over
 * it. The card keeps no state of its own: the line and its open editor come in as props, and each
 * keystroke or decision leaves through `dispatch`, so the display changes only when the parent
 * passes a new review. The text is drawn in pieces, where each placeholder is a button that turns
 * into a small input when pressed. A rewrite of the whole line puts a text area in place of both
 * the text and the buttons.
 */
import { App, Button, Input, Tooltip } from 'antd';
import { type ComponentRef, type KeyboardEvent, useEffect, useId, useRef } from 'react';
import {
  currentText,
  splitPlaceholders,
  TAILOR_LINE_MAX,
  type TailorLine,
} from '#shared/jobs/tailor';
import type { LineEditor, ReviewEvent } from '#shared/jobs/tailor-review';
import { text as textOf } from '#shared/resumes/fields';
import { type TextKey, t } from '#shared/text/i18n';
import { afterClick, isComposing } from '../../frame/dom-events';
import { Note } from '../../frame/widgets/note';

const FIGURE_MAX = 40;

/**
 * Partial, as a state without an entry, such as PENDING, gets no mark on the card.
 */
const STATE_MARKS: Partial<Record<TailorLine['state'], TextKey>> = {
  ACCEPTED: 'jobs.tailor.accepted',
  EDITED: 'jobs.tailor.edited',
  REJECTED: 'jobs.tailor.reject',
};

/**
 * 'used up' and 'not now' both disable the button, but only 'used up' also gives it a tooltip that
 * says why.
 */
export type Rephrasing = 'possible' | 'running' | 'used up' | 'not now';

interface LineCardProps {
  line: TailorLine;
  label: string;
  /** It lacks a figure. */
  isFlagged: boolean;
  /** The one that is open on this line. */
  editor: LineEditor | null;
  rephrasing: Rephrasing;
  dispatch: (event: ReviewEvent) => void;
  onRephrase: () => void;
}

/**
 * Generic, so that each editor takes just the kind it can draw; `LineText` also admits null, for a
 * line with nothing open.
 */
interface EditorProps<Editor> extends Pick<LineCardProps, 'dispatch'> {
  editor: Editor;
  /** Ends the editing by a key or a button, and keeps the focus on the card. */
  onEnd: (how: 'commit' | 'cancel') => void;
}

export function LineCard(props: LineCardProps) {
  const { line, label, isFlagged, editor, dispatch } = props;
  const card = useRef<HTMLLIElement>(null);
  // Names the list item and the text area alike, so that both are announced by the label of the
  // line.
  const labelId = useId();
  const mark = STATE_MARKS[line.state];

  // Ends the editing through the review, then puts the focus on the card: the field that had it
  // goes away, and the focus would be lost with it. The card can take it only because of its
  // tabIndex of -1.
  function endEditing(how: 'commit' | 'cancel'): void {
    // A commit carries no text, since the review already holds each keystroke from the `edit`
    // events. Cancelling sets the editor to null, which drops what was typed.
    dispatch(how === 'commit' ? { type: 'commit' } : { type: 'edit', editor: null });
    card.current?.focus({ preventScroll: true });
  }

  return (
    <li
      ref={card}
      tabIndex={-1}
      className="qv-line-card"
      aria-labelledby={labelId}
      data-state={line.state}
      data-flagged={isFlagged}
    >
      <div className="qv-line-card-top">
        <span id={labelId}>
          {label}
          {editor?.kind === 'figure' && t('jobs.tailor.filling')}
        </span>
        {mark && <span className="qv-line-card-mark">{t(mark)}</span>}
      </div>
      {line.original && <del>{textOf(line.original)}</del>}
      {editor?.kind === 'text' ? (
        <TextEditor editor={editor} dispatch={dispatch} onEnd={endEditing} labelId={labelId} />
      ) : (
        <LineText line={line} editor={editor} dispatch={dispatch} onEnd={endEditing} />
      )}
      {line.reason && <Note>{t('jobs.tailor.reason', { reason: textOf(line.reason) })}</Note>}
      {isFlagged && <Note tone="error">{t('jobs.tailor.fillHint')}</Note>}
      {editor?.kind !== 'text' && <LineButtons {...props} />}
    </li>
  );
}

type FigureEditor = Extract<LineEditor, { kind: 'figure' }>;

function LineText({
  line,
  editor,
  ...verbs
}: EditorProps<FigureEditor | null> & { line: TailorLine }) {
  // Counts placeholders alone, whereas `at` counts all pieces: with placeholders at positions 1
  // and 3, their indexes are 0 and 1. The index is what ties an open figure editor to its
  // placeholder.
  let placeholders = 0;
  const pieces = splitPlaceholders(currentText(line)).map(({ text, placeholder }, at, all) => {
    if (!placeholder) return text;
    // Take five pieces with placeholders at 1 and 3, so with keys 4 and 2. Once the first is
    // filled and joins the text around it, three pieces are left, and the other placeholder, now
    // at 1, has key 2 as before.
    const index = placeholders++;
    // Counted from the end: who goes on to the next placeholder finds it still there.
    const key = all.length - at;
    if (editor?.index === index) return <FigureField key={key} editor={editor} {...verbs} />;
    const opened: LineEditor = { kind: 'figure', lineId: line.id, index, value: '' };
    return (
      <button
        key={key}
        type="button"
        className="qv-line-figure"
        title={t('jobs.tailor.fillNumberHint')}
        onClick={() => verbs.dispatch({ type: 'edit', editor: opened })}
      >
        {text}
      </button>
    );
  });
  return <p>{pieces}</p>;
}

/**
 * Tab isn't handled here, so it moves the focus as usual and the blur settles the figure. The blur
 * passes on the editor it was drawn with, because a click may have opened another by the time the
 * delayed event is sent.
 */
function FigureField({ editor, dispatch, onEnd }: EditorProps<FigureEditor>) {
  return (
    <input
      className="qv-line-figure"
      // biome-ignore lint/a11y/noAutofocus: it takes the place of the button that was just pressed
      autoFocus
      aria-label={t('jobs.tailor.fillNumberLabel')}
      placeholder={t('jobs.tailor.fillNumber')}
      maxLength={FIGURE_MAX}
      value={editor.value}
      onChange={({ target }) =>
        dispatch({ type: 'edit', editor: { ...editor, value: target.value } })
      }
      // The figure is narrower than its field, so the cards move: a click on one comes first.
      onBlur={() => afterClick(() => dispatch({ type: 'settle', editor }))}
      onKeyDown={(event) => {
        if (takesKey(event, 'Enter')) onEnd('commit');
        if (takesKey(event, 'Escape')) onEnd('cancel');
      }}
    />
  );
}

function TextEditor(props: EditorProps<LineEditor> & { labelId: string }) {
  const { editor, dispatch, onEnd, labelId } = props;
  const { message } = App.useApp();

  const field = useRef<ComponentRef<typeof Input.TextArea>>(null);
  // Runs once, on mounting. If it ran after each change, the cursor would jump to the end while
  // someone types in the middle.
  useEffect(() => field.current?.focus({ cursor: 'end' }), []);

  // Text that is only blanks isn't committed: a message appears and the editor stays open. Leaving
  // the field does nothing either, as it has no blur handler.
  function commit(): void {
    if (editor.value.trim()) onEnd('commit');
    else message.info(t('jobs.tailor.emptyContent'));
  }

  return (
    <>
      <Input.TextArea
        ref={field}
        aria-labelledby={labelId}
        autoSize={{ minRows: 2, maxRows: 8 }}
        maxLength={TAILOR_LINE_MAX}
        value={editor.value}
        onChange={({ target }) =>
          dispatch({ type: 'edit', editor: { ...editor, value: target.value } })
        }
        onKeyDown={(event) => takesKey(event, 'Escape') && onEnd('cancel')}
      />
      <div className="qv-line-card-buttons">
        <Button size="small" onClick={commit}>
          {t('common.save')}
        </Button>
        <Button size="small" type="text" onClick={() => onEnd('cancel')}>
          {t('common.cancel')}
        </Button>
      </div>
    </>
  );
}

/** The key is the field's alone: Escape would close the drawer too. An input method's keys are its own. */
function takesKey(event: KeyboardEvent, key: string): boolean {
  if (event.key !== key) return false;
  // Comes before the test for composing, so that an Escape meant for the input method doesn't
  // reach the drawer either.
  event.stopPropagation();
  return !isComposing(event);
}

function LineButtons({ line, rephrasing, dispatch, onRephrase }: LineCardProps) {
  const lineId = line.id;
  // Starts from the text the line shows now, so a manual edit builds on figures already filled in.
  const editor: LineEditor = { kind: 'text', lineId, value: currentText(line) };
  // The first entry is the state in which a button looks pressed. EDITED differs from the others:
  // its button only opens the editor, and so isn't pressed until the line has that state.
  const verdicts: [TailorLine['state'], TextKey, ReviewEvent][] = [
    ['ACCEPTED', 'jobs.tailor.accept', { type: 'decide', lineId, state: 'ACCEPTED' }],
    ['REJECTED', 'jobs.tailor.reject', { type: 'decide', lineId, state: 'REJECTED' }],
    ['EDITED', 'jobs.tailor.editManually', { type: 'edit', editor }],
  ];
  // A running button isn't disabled, since antd ignores clicks on a loading one.
  const isRunning = rephrasing === 'running';
  return (
    <div className="qv-line-card-buttons">
      {verdicts.map(([state, label, event]) => (
        <Button
          key={state}
          size="small"
          aria-pressed={line.state === state}
          onClick={() => dispatch(event)}
        >
          {t(label)}
        </Button>
      ))}
      {line.section !== 'skills' && line.field !== 'skills' && (
        <Tooltip title={rephrasing === 'used up' && t('jobs.tailor.rephraseUsedUp')}>
          <Button
            className="qv-line-card-rephrase"
            size="small"
            type="text"
            loading={isRunning}
            disabled={!isRunning && rephrasing !== 'possible'}
            onClick={onRephrase}
          >
            {t(isRunning ? 'jobs.tailor.rephrasing' : 'jobs.tailor.rephrase')}
          </Button>
        </Tooltip>
      )}
    </div>
  );
}
