import { type MouseEvent, useLayoutEffect, useRef } from 'react';
import { EXPANSION_ACTIONS } from '#shared/questions/events';
import { t } from '#shared/text/i18n';
import { isWithin, useWindowEvent } from '../../frame/dom-events';
import { requestExpansion } from '../live/expansions';
import type { Live } from '../live/live';
import { useLive, useLiveState } from '../live/live-context';
import { closeSelectionPopup, openSelectionPopup } from '../live/selection';
import { placeInWindow, selectedText } from '../screen/dom';
import { QuietButton } from '../screen/quiet-button';
import { expansionLook } from './expansion-actions';
import './expansions.css';

const MIN_SELECTION_CHARS = 2;

const CONTROLS = 'button, textarea';

/**
 * A click on selected words lets go of them. The browser does so only after the release, which would
 * offer them once more.
 */
export function dropSelection({ button, detail: clicks, shiftKey, target }: MouseEvent): void {
  if (button === 0 && clicks === 1 && !shiftKey && !isWithin(target, CONTROLS))
    window.getSelection()?.removeAllRanges();
}

/** When a button is let go over selected words, offers to say more about them. */
export function offerExpansion(live: Live, event: MouseEvent): void {
  const text = selectedText();
  const selection = window.getSelection();
  if (text.length < MIN_SELECTION_CHARS || !selection?.rangeCount) return;
  const range = selection.getRangeAt(0);
  // A click on a control, or elsewhere, leaves an old selection standing.
  if (isWithin(event.target, CONTROLS) || !range.intersectsNode(event.currentTarget)) return;
  const { left, top, width } = range.getBoundingClientRect();
  const anchor =
    width > 0 ? { x: left + width / 2, y: top - 6 } : { x: event.clientX, y: event.clientY - 20 };
  openSelectionPopup(live, { ...anchor, text });
}

export function SelectionPopup() {
  const popup = useLiveState(({ selectionPopup }) => selectionPopup);
  return popup && <Actions {...popup} />;
}

function Actions({ x, y, text }: { x: number; y: number; text: string }) {
  const live = useLive();
  const bar = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const element = bar.current;
    if (element) placeInWindow(element, x - element.offsetWidth / 2, y - element.offsetHeight);
  }, [x, y]);
  useWindowEvent(
    'mousedown',
    ({ target }) => isWithin(target, '.qv-answer-popup') || closeSelectionPopup(live),
    { first: true },
  );
  // Who turns to another program, to paste what was copied, presses nothing here that would close it.
  useWindowEvent('blur', () => closeSelectionPopup(live));

  return (
    <div
      ref={bar}
      className="qv-answer-popup qv-floating-solid"
      role="toolbar"
      aria-label={t('floating.keys.expandLabel')}
      // The words stay selected while their action is chosen.
      onMouseDown={(event) => event.preventDefault()}
    >
      {EXPANSION_ACTIONS.map((action) => {
        const { icon, label } = expansionLook(action);
        return (
          <QuietButton
            key={action}
            icon={icon}
            onClick={() => requestExpansion(live, text, action)}
          >
            {label}
          </QuietButton>
        );
      })}
    </div>
  );
}
