/*
 * Shows the actions for one paragraph in a menu at a given point of the window. It takes the focus
 * when it opens, and the arrow keys go round its buttons. An item closes the menu before it acts,
 * and the actions that leave the user at the paragraph then give the focus back through onReturn.
 * What is offered depends on whether the words were final at opening and on the current selection.
 */
import { type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import type { TranscriptParagraph } from '#shared/interview/transcript-model';
import { t } from '#shared/text/i18n';
import { useWindowEvent } from '../../frame/dom-events';
import { floatingPage } from '../../frame/root/floating-app-host';
import type { Tone } from '../../frame/widgets/tone';
import { useLive, useLiveState } from '../live/live-context';
import {
  askParagraphs,
  askSelectedParagraphs,
  deselectAllParagraphs,
  fullText,
  selectAllParagraphs,
  startEditParagraph,
  toggleParagraph,
} from '../live/transcript';
import { focusNextButton, placeInWindow, useEscapeFirst } from '../screen/dom';

interface MenuProps {
  paragraph: TranscriptParagraph;
  /** As it was when the menu opened, so that no item moves under the pointer once the words are final. */
  isFinal: boolean;
  x: number;
  y: number;
  onDelete: () => void;
  onClose: () => void;
  /** Gives the focus back to the paragraph. */
  onReturn: () => void;
}

export function TranscriptContextMenu(props: MenuProps) {
  const { paragraph, isFinal, x, y, onDelete, onClose, onReturn } = props;
  const live = useLive();
  const selected = useLiveState(({ transcript }) => transcript.selected);
  const menu = useRef<HTMLDivElement>(null);
  const text = fullText(paragraph);

  // Runs before the browser paints, so the menu is never seen at an unadjusted place. The focus
  // must not scroll the page under it.
  useLayoutEffect(() => {
    if (!menu.current) return;
    placeInWindow(menu.current, x, y);
    menu.current.querySelector('button')?.focus({ preventScroll: true });
  }, [x, y]);
  // A click elsewhere closes without calling onReturn, so the focus stays where the click put it;
  // Escape hands it back.
  useWindowEvent('click', onClose);
  useEscapeFirst(() => {
    onClose();
    onReturn();
    return true;
  });

  const item = (label: string, act: () => unknown, tone?: Tone) => (
    <button
      type="button"
      role="menuitem"
      tabIndex={-1}
      data-tone={tone}
      onClick={() => {
        // Closing comes first, so that a focus set by the action is the last word.
        onClose();
        act();
      }}
    >
      {label}
    </button>
  );
  // Edit and delete go without this wrapper, because the editor or a neighbouring paragraph takes
  // the focus there.
  const andReturn = (act: () => unknown) => () => {
    act();
    onReturn();
  };
  const toggleKey = selected.has(paragraph.id) ? 'deselect' : 'select';
  const toggle = andReturn(() => toggleParagraph(live, paragraph));
  const selectAll = andReturn(() => selectAllParagraphs(live));
  const deselectAll = andReturn(() => deselectAllParagraphs(live));
  // Asks this paragraph alone, even if others are selected.
  const ask = andReturn(() => askParagraphs(live, new Set([paragraph.id])));
  const askSelected = andReturn(() => askSelectedParagraphs(live));
  // The focus returns without waiting for the clipboard, and a refused write is ignored.
  const copy = andReturn(() => navigator.clipboard.writeText(text).catch(() => {}));

  // Outside the transcript, whose faded edge would cut it.
  return createPortal(
    <div ref={menu} className="qv-transcript-menu qv-floating-solid" role="menu" onKeyDown={cycle}>
      {isFinal && item(t(`floating.transcript.${toggleKey}`), toggle)}
      {isFinal && item(t('floating.transcript.selectAll'), selectAll)}
      {isFinal && selected.size > 0 && item(t('floating.transcript.deselectAll'), deselectAll)}
      {item(t('floating.transcript.generateOne'), ask, 'warning')}
      {selected.size > 1 &&
        item(
          t('floating.transcript.generateSelected', { n: selected.size }),
          askSelected,
          'warning',
        )}
      {isFinal && item(t('floating.transcript.edit'), () => startEditParagraph(live, paragraph))}
      {item(t('floating.transcript.copyText'), copy)}
      {isFinal && <hr />}
      {isFinal && item(t('floating.transcript.delete'), onDelete, 'error')}
    </div>,
    floatingPage(),
  );
}

/**
 * Other keys pass through, so Enter still presses the focused button. The default is prevented to
 * keep the arrows from scrolling.
 */
function cycle(event: KeyboardEvent): void {
  if (event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return;
  event.preventDefault();
  focusNextButton(event.currentTarget, event.key === 'ArrowDown' ? 1 : -1);
}
