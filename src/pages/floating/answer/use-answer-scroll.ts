import { useEffectEvent, useLayoutEffect, useState } from 'react';
import { shallow } from 'zustand/shallow';
import { type QaRound, readableAnswer } from '#shared/interview/qa-round';
import { showRegeneratedNotice } from '#shared/interview/round-folds';
import { useLiveState } from '../live/live-context';
import { distanceToBottom, scrollBehavior } from '../screen/dom';
import { useBottomEdge } from '../screen/use-bottom-edge';

const EDGE_MARGIN_PX = 30;

/** The pane follows an answer as it is written, unless somebody reads further up or selects. */
export function useAnswerScroll(round: QaRound | undefined) {
  const [edges, setEdges] = useState({ atTop: true, atBottom: true, overflows: false });
  const isFrozen = useLiveState(({ frozen }) => frozen !== undefined);
  const isFlashing = useLiveState(({ flashRound }) => flashRound !== undefined);
  const growingCard = useLiveState(
    ({ cards }) =>
      cards.findLast((card) => card.roundNum === round?.roundNum && card.isGenerating)?.id,
  );
  const isWriting = Boolean(round?.isAnswering || growingCard);
  // The notice stands above the answer, and a jump to the end would hide it.
  const hasNotice = round && (showRegeneratedNotice(round) || round.regenerationFailed);

  const { follow, ...area } = useBottomEdge({
    marginPx: EDGE_MARGIN_PX,
    held: !round || isFrozen || Boolean(hasNotice && !growingCard),
    onMoved(scroller) {
      const next = {
        atTop: scroller.scrollTop <= EDGE_MARGIN_PX,
        atBottom: distanceToBottom(scroller) <= EDGE_MARGIN_PX,
        overflows: scroller.scrollHeight > scroller.clientHeight + EDGE_MARGIN_PX,
      };
      setEdges((before) => (shallow(before, next) ? before : next));
    },
  });

  function toTop(behavior: ScrollBehavior): void {
    follow(false);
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

  /** A finished answer is read from its beginning; one that is being written is followed. */
  const begin = useEffectEvent(() => {
    toTop('instant');
    follow(isWriting);
  });
  const isBlank = !round || readableAnswer(round) === '';
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them puts another text into the pane
  useLayoutEffect(() => begin(), [round?.roundNum, isBlank, Boolean(hasNotice)]);

  const turnTo = useEffectEvent((edge: 'top' | 'bottom') =>
    edge === 'top' ? toTop('instant') : follow(),
  );
  useLayoutEffect(() => {
    if (isFlashing) turnTo('top');
  }, [isFlashing]);
  useLayoutEffect(() => {
    if (growingCard) turnTo('bottom');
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
