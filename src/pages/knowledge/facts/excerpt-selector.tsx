/*
 * Shows a text that can't be edited and reports the part of it that is selected. Mouse and
 * keyboard share one path: the arrow keys only move the document's selection, and the
 * selectionchange event that follows makes the report. Offsets count within the single text node
 * in the box, so the text must stay its only child.
 */
import { type KeyboardEvent, useEffect, useEffectEvent, useRef } from 'react';
import {
  clampSelectionToText,
  moveReadonlySelection,
  type PersonalFactSelection,
  readPersonalFactSelection,
  type SelectionBoundary,
  selectionBetween,
} from '#shared/knowledge/excerpt-selection';
import { t } from '#shared/text/i18n';

interface ExcerptSelectorProps {
  text: string;
  onSelect(excerpt: PersonalFactSelection | null): void;
}

/** No text area, which would turn CR LF into LF and so shift every offset behind one. */
export function ExcerptSelector({ text, onSelect }: ExcerptSelectorProps) {
  const box = useRef<HTMLDivElement>(null);

  // An effect event sees the latest text and onSelect, though the listener is attached just once.
  const report = useEffectEvent(() => {
    const node = box.current?.firstChild;
    const selection = document.getSelection();
    const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
    // A selection that lies wholly elsewhere is ignored, so the last excerpt stands when people
    // click into another field.
    if (!node || !range?.intersectsNode(node)) return;
    const inText = clampSelectionToText(
      text.length,
      selectionBoundaryIn(node, range.startContainer, range.startOffset),
      selectionBoundaryIn(node, range.endContainer, range.endOffset),
    );
    onSelect(inText && readPersonalFactSelection(text, inText.start, inText.end));
  });
  useEffect(() => {
    const listener = (): void => report();
    document.addEventListener('selectionchange', listener);
    return () => document.removeEventListener('selectionchange', listener);
  }, []);

  function move(event: KeyboardEvent): void {
    const { key } = event;
    if (
      (key !== 'ArrowLeft' && key !== 'ArrowRight') ||
      event.ctrlKey ||
      event.metaKey ||
      event.altKey
    )
      return;
    const node = box.current?.firstChild;
    const selection = document.getSelection();
    if (!node || !selection) return;
    event.preventDefault();
    const isInside = selection.anchorNode === node && selection.focusNode === node;
    // If either end lies outside the text, the keys start from its beginning.
    const before = isInside
      ? selectionBetween(selection.anchorOffset, selection.focusOffset)
      : selectionBetween(0, 0);
    const { start, end, direction } = moveReadonlySelection(text, before, key, event.shiftKey);
    // The moving end must stay the focus, or the next Shift+Arrow would move the wrong one. A
    // backward selection from 3 to 7 is set with its anchor at 7 and its focus at 3.
    if (direction === 'backward') selection.setBaseAndExtent(node, end, node, start);
    else selection.setBaseAndExtent(node, start, node, end);
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: see above
    <div
      ref={box}
      className="qv-knowledge-text qv-excerpt-selector"
      role="textbox"
      aria-label={t('knowledge.facts.selectLabel')}
      aria-readonly
      aria-multiline
      tabIndex={0}
      onKeyDown={move}
    >
      {text}
    </div>
  );
}

/**
 * Places a boundary before (-1), in (0) or after (1) the text. If everything is selected by way of
 * the box itself, its offsets 0 and 1 give -1 and 1. The offset has a meaning only for 0.
 */
function selectionBoundaryIn(textNode: Node, container: Node, offset: number): SelectionBoundary {
  if (container === textNode) return { position: 0, offset };
  const contents = document.createRange();
  contents.selectNodeContents(textNode);
  return { position: contents.comparePoint(container, offset) > 0 ? 1 : -1, offset: 0 };
}
