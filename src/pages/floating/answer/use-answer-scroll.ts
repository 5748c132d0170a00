import { useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { shallow } from 'zustand/shallow';
import { type QaRound, readableAnswer } from '#shared/interview/qa-round';
import { showRegeneratedNotice } from '#shared/interview/round-folds';
import { isCardOf } from '../live/expansions';
import { useLiveState } from '../live/live-context';
import { distanceToBottom, scrollBehavior } from '../screen/dom';
import { useBottomEdge } from '../screen/use-bottom-edge';

const EDGE_MARGIN_PX = 30;

/** How an answer was last on screen. One that is followed has no place yet. */
interface Place {
  text: string;
  hasNotice: boolean;
  scrollTop: number;
  isReturning: boolean;
}

/**
 * The pane follows an answer as it is written, unless somebody reads further up or selects. Once it is
 * finished, the pane returns to its beginning: people speak more slowly than a model writes.
 */
export function useAnswerScroll(round: QaRound | undefined) {
  const [edges, setEdges] = useState({ atTop: true, atBottom: true, overflows: false });
  const isFrozen = useLiveState(({ frozen }) => frozen !== undefined);
  const growingCard = useLiveState(
    ({ cards }) =>
      cards.findLast((card) => card.roundNum === round?.roundNum && card.isGenerating)?.id,
  );
  const hasCards = useLiveState(({ cards }) =>
    cards.some((card) => isCardOf(round, card) && !card.isOutdated),
  );
  const text = round ? readableAnswer(round) : '';
  const isAnswering = Boolean(round?.isAnswering);
  // One that breaks off is followed to its retry.
  const isGrowing = Boolean(isAnswering || round?.errored || growingCard);
  // The notice stands above the answer, and a jump to the end would hide it.
  const hasNotice = Boolean(round && (showRegeneratedNotice(round) || round.regenerationFailed));
  const places = useRef(new Map<number | undefined, Place>());

  const { follow, ...area } = useBottomEdge({
    // A finished answer that nearly fits is near its end also at its beginning, and stays there.
    marginPx: isGrowing ? EDGE_MARGIN_PX : 1,
    held: isFrozen || (hasNotice && !growingCard),
    onMoved(scroller) {
      const { scrollTop } = scroller;
      const next = {
        atTop: scrollTop <= EDGE_MARGIN_PX,
        atBottom: distanceToBottom(scroller) <= EDGE_MARGIN_PX,
        overflows: scroller.scrollHeight > scroller.clientHeight + EDGE_MARGIN_PX,
      };
      setEdges((before) => (shallow(before, next) ? before : next));
      if (isAnswering && next.atBottom) {
        places.current.delete(round?.roundNum);
        return;
      }
      const last = places.current.get(round?.roundNum);
      // On its way back to the beginning, an answer counts as being there.
      const isReturning = Boolean(last?.isReturning && scrollTop <= last.scrollTop);
      places.current.set(round?.roundNum, { text, hasNotice, scrollTop, isReturning });
    },
  });

  function toTop(behavior: ScrollBehavior): void {
    follow(false);
    const place = places.current.get(round?.roundNum);
    if (place) place.isReturning = true;
    area.scroller.current?.scrollTo({ top: 0, behavior });
  }

  /** What the user unfolds is brought into sight, and read from its top: not followed past that. */
  function showUnfolded(clicked: EventTarget): void {
    const toggle = clicked instanceof Element && clicked.closest('[aria-expanded]');
    if (!toggle) return;
    follow(false);
    requestAnimationFrame(() =>
      toggle.parentElement?.scrollIntoView({ block: 'nearest', behavior: scrollBehavior() }),
    );
  }

  /** An answer comes back as it was left, unless it has changed or has a new notice above it. */
  const begin = useEffectEvent(() => {
    const left = places.current.get(round?.roundNum);
    if (left?.text && text.startsWith(left.text) && (left.hasNotice || !hasNotice)) {
      const top = left.isReturning ? 0 : left.scrollTop;
      area.scroller.current?.scrollTo({ top, behavior: 'instant' });
      follow(false);
    } else {
      toTop('instant');
      follow(isGrowing);
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them puts another text into the pane
  useLayoutEffect(() => begin(), [round?.roundNum, text === '', hasNotice]);

  /** Whoever has turned to something in the answer isn't taken away from it. */
  const finish = useEffectEvent(() => {
    if (round?.errored) return;
    // An answer without a place is the one that is followed.
    const isFollowed = !places.current.has(round?.roundNum);
    if (isFollowed && !hasCards && !isFrozen) toTop(scrollBehavior());
    // What comes below a finished answer pushes it only where somebody has asked for it.
    else follow(isFollowed && hasCards);
  });
  const roundBeingWritten = useRef<number>(undefined);
  useLayoutEffect(() => {
    if (!isAnswering && roundBeingWritten.current === round?.roundNum) finish();
    roundBeingWritten.current = isAnswering ? round?.roundNum : undefined;
  }, [round?.roundNum, isAnswering]);

  const followCard = useEffectEvent(follow);
  useLayoutEffect(() => {
    if (growingCard) followCard();
  }, [growingCard]);

  return {
    ...area,
    ...edges,
    showUnfolded,
    toTop: () => toTop(scrollBehavior()),
    toBottom() {
      area.scroller.current?.scrollTo({ top: area.scroller.current.scrollHeight });
      follow();
    },
  };
}
