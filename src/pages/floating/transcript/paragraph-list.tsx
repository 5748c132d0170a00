/*
 * Lays the transcript out in shelves and holds what belongs to no single paragraph: the focus, the
 * open menu and the memory of the last click. Paragraphs call back through one lasting ListActions
 * object, which reads the live state at the time of the call. A focus request is stored first and
 * carried out after the render. The window's click listener remembers the state before a click, so
 * that a double click can restore it and then start the edit.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { isLiveOnly } from '#shared/interview/transcript-model';
import { t } from '#shared/text/i18n';
import { isWithin, useWindowEvent } from '../../frame/dom-events';
import { useLive, useLiveState } from '../live/live-context';
import { deleteParagraph, select, startEditParagraph, visibleParagraphs } from '../live/transcript';
import { listRole } from '../screen/list-roles';
import { TranscriptContextMenu } from './context-menu';
import type { ListActions } from './paragraph-item';
import { GapRows, PARAGRAPHS_A_SHELF, ParagraphShelf } from './paragraph-shelf';

export function ParagraphList({ onWordAdded }: { onWordAdded: () => void }) {
  const live = useLive();
  const { model, hidden, editing } = useLiveState(({ transcript }) => transcript);
  const element = useRef<HTMLDivElement>(null);
  // Has three states: a function that restores what the click changed, one that does nothing
  // because there was no click to undo, and undefined, which stops the double click from editing.
  const takeBackClick = useRef<(() => void) | undefined>(() => {});
  const [focusedId, setFocusedId] = useState<number>();
  // An object rather than a bare id, so that asking for the same paragraph twice runs the effect
  // twice.
  const [wantsFocus, setWantsFocus] = useState<{ id: number; preventScroll?: boolean }>();
  const [menu, setMenu] = useState<{ id: number; x: number; y: number; isFinal: boolean }>();

  const [list] = useState<ListActions>(() => ({
    focused: setFocusedId,
    focus(id) {
      setFocusedId(id);
      setWantsFocus({ id });
    },
    move(from, steps) {
      const visible = visibleParagraphs(live.get().transcript);
      const index = visible.findIndex(({ id }) => id === from) + steps;
      const target = visible[Math.max(0, Math.min(visible.length - 1, index))];
      if (target) this.focus(target.id);
    },
    openMenu: (paragraph, x, y) =>
      setMenu({ id: paragraph.id, x, y, isFinal: !isLiveOnly(paragraph) }),
    addToQuestion(text, options) {
      // An empty field is dropped before joining, so the first word gets no leading space: TCP,
      // then TCP 握手.
      live.set({ manualInput: [live.get().manualInput, text].filter(Boolean).join(' ') });
      if (options?.focus) onWordAdded();
    },
    doubleClicked(paragraph) {
      if (!takeBackClick.current) return;
      // Has to come before the edit starts, since it also moves the focus back.
      takeBackClick.current();
      startEditParagraph(live, paragraph);
    },
  }));

  // Words move between two clicks, menus and edits close: the second may fall on any paragraph.
  useWindowEvent(
    'click',
    ({ detail: clicks, target }) => {
      // The second click would otherwise replace the snapshot with a state that already contains
      // the first one's effect.
      if (clicks > 1) return;
      // Must be read before the paragraph's own handler runs. The selection is kept by reference,
      // so a change to it has to make a new set.
      const { manualInput, transcript } = live.get();
      const { activeElement } = document;
      const takeBack = () => {
        live.set({ manualInput });
        select(live, transcript.selected);
        if (activeElement instanceof HTMLElement) activeElement.focus({ preventScroll: true });
      };
      // The button that ends an edit goes with it, and the second click falls on the words beneath.
      const isOnWords = isWithin(target, '.qv-transcript-list') && !isWithin(target, 'button');
      takeBackClick.current = isOnWords ? takeBack : undefined;
    },
    { first: true },
  );

  // The first click may only have brought the window back. Then there is nothing to take back.
  useWindowEvent('blur', () => {
    takeBackClick.current = () => {};
  });

  // Waits for the render, since the wanted paragraph may only now be in the page.
  useLayoutEffect(() => {
    if (!wantsFocus) return;
    const { id, preventScroll = false } = wantsFocus;
    element.current
      ?.querySelector<HTMLElement>(`[data-paragraph="${id}"]`)
      ?.focus({ preventScroll });
  }, [wantsFocus]);

  /** The focus goes to a neighbour rather than getting lost. */
  function remove(id: number): void {
    const visible = visibleParagraphs(live.get().transcript);
    const index = visible.findIndex((paragraph) => paragraph.id === id);
    // Chosen before the deletion, while the index still holds: the next paragraph, or the previous
    // one if this was the last. With no neighbour the focus request is cleared.
    const neighbour = visible[index + 1] ?? visible[index - 1];
    deleteParagraph(live, id);
    setFocusedId(neighbour?.id);
    setWantsFocus(neighbour && { id: neighbour.id, preventScroll: true });
  }

  const { paragraphs } = model;
  // Without an id the comparison is true for every paragraph, so the last visible one is found.
  const findVisible = (wanted?: number) =>
    paragraphs.findLast(({ id }) => !hidden.has(id) && id === (wanted ?? id));
  // Tab enters at the paragraph last focused, or at the newest visible one if that is gone.
  const tabStop = (findVisible(focusedId) ?? findVisible())?.id;
  // A menu whose paragraph has been hidden or removed is no longer drawn.
  const menuParagraph = menu && findVisible(menu.id);

  const shelves = [];
  for (let start = 0; start < paragraphs.length; start += PARAGRAPHS_A_SHELF) {
    const run = paragraphs.slice(start, start + PARAGRAPHS_A_SHELF);
    // Without a wanted id this is false, as when nothing is being edited.
    const holds = (wanted?: number) => run.some(({ id }) => id === wanted);
    // Keeps the last two shelves filled. Of 45 paragraphs the shelves start at 0, 20 and 40, and
    // those at 20 and 40 qualify; the last may hold only a few.
    const isNewest = start + 2 * PARAGRAPHS_A_SHELF >= paragraphs.length;
    shelves.push(
      <ParagraphShelf
        key={start}
        paragraphs={run}
        isInUse={isNewest || holds(tabStop) || holds(editing?.id)}
        tabStop={holds(tabStop) ? tabStop : undefined}
        list={list}
      />,
    );
  }

  return (
    <>
      <div
        ref={element}
        className="qv-transcript-list"
        {...listRole(t('floating.transcript.title'), editing !== undefined, { multiple: true })}
      >
        <GapRows after={undefined} />
        {shelves}
      </div>
      {menuParagraph && (
        <TranscriptContextMenu
          paragraph={menuParagraph}
          isFinal={menu.isFinal}
          x={menu.x}
          y={menu.y}
          onDelete={() => remove(menu.id)}
          onClose={() => setMenu(undefined)}
          onReturn={() => list.focus(menu.id)}
        />
      )}
    </>
  );
}
