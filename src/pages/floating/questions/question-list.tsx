import { MessageOutlined } from '@ant-design/icons';
import {
  type KeyboardEvent,
  type MouseEvent,
  type UIEvent,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
} from 'react';
import { GUIDE_ANCHORS } from '#shared/guides/anchors';
import { t } from '#shared/text/i18n';
import { useWindowEvent } from '../../frame/dom-events';
import { useLive, useLiveState, useRounds } from '../live/live-context';
import { showRound, startEditQuestion } from '../live/rounds';
import { currentRound } from '../live/state';
import { listRole } from '../screen/list-roles';
import { QuietButton } from '../screen/quiet-button';
import { useBottomEdge } from '../screen/use-bottom-edge';
import { QuestionRow } from './question-row';
import './questions.css';

const FOLLOW_MARGIN_PX = 8;

/** The questions so far. The newest is lowest, right above its answer. */
export function QuestionList() {
  const live = useLive();
  const state = useRounds();
  const { rounds, displayNumbers } = state;
  const current = currentRound(state);
  const isFollowing = state.pinnedRound === undefined;
  const editingRound = useLiveState(({ questionEdit }) => questionEdit?.roundNum);
  const last = rounds.at(-1);
  const hasField = rounds.some(({ roundNum }) => roundNum === editingRound);
  const { scroller, content, onScroll, follow, settle, stay } = useBottomEdge({
    marginPx: FOLLOW_MARGIN_PX,
    held: !isFollowing || hasField,
  });
  const rowOf = (roundNum: number) =>
    content.current?.querySelector<HTMLElement>(`[data-round="${roundNum}"]`);

  /** Whoever chooses a question has found it. An earlier one holds the list until the next comes. */
  const reveal = useEffectEvent(() => {
    // A row that sticks to the list's edge is in sight already, and a field must stay there.
    if (current && !hasField) rowOf(current.roundNum)?.scrollIntoView({ block: 'nearest' });
    follow();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each choice counts
  useEffect(() => reveal(), [state.pinnedRound]);

  const shownCount = useRef(rounds.length);
  /** Also beside an earlier question that is chosen, unless there is room for one only. */
  const showNewest = useEffectEvent(() => {
    if (hasField) return;
    const hasNew = rounds.length > shownCount.current;
    shownCount.current = rounds.length;
    if (hasNew && isFollowing) follow();
    // A field that goes moves the list, which isn't the user's scrolling either.
    else if (settle(!hasNew)) reveal();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: it may have come during an edit
  useLayoutEffect(() => showNewest(), [rounds.length, hasField]);

  /** Near an edge the browser scrolls while words are being selected, and they would run away. */
  function onListScroll({ currentTarget }: UIEvent): void {
    if (currentTarget.querySelector('.qv-question-text:active')) stay();
    // A field brings itself into sight, which isn't the user's scrolling.
    else if (hasField) settle();
    else onScroll();
  }

  /** The first click of a double one may move the rows, and the second then falls on another. */
  const firstPress = useRef<EventTarget | null>(null);
  useWindowEvent(
    'mousedown',
    ({ detail: clicks, target }) => {
      if (clicks === 1) firstPress.current = target;
    },
    { first: true },
  );
  useWindowEvent('blur', () => {
    // The press that brings the window back may not reach the page, and the next counts as the second.
    firstPress.current = null;
  });

  function onDoubleClick({ target }: MouseEvent): void {
    const pressed = (firstPress.current ?? target) as Element;
    // The button that ends an edit goes with it, and so lies in no row any more.
    const row = pressed.closest<HTMLElement>('.qv-question');
    const round = rounds.find(({ roundNum }) => String(roundNum) === row?.dataset.round);
    if (!round || round.roundNum === editingRound) return;
    // The first click was taken for a single one, and may have stopped following.
    showRound(live, round.roundNum);
    startEditQuestion(live, round);
  }

  /** Also when the newest is shown already, but its row has been scrolled out of sight. */
  function backToLatest(): void {
    if (!last) return;
    showRound(live, last.roundNum);
    follow();
  }

  function onKeyDown(event: KeyboardEvent): void {
    if (hasField || !['ArrowUp', 'ArrowDown'].includes(event.key)) return;
    event.preventDefault();
    const step = event.key === 'ArrowUp' ? -1 : 1;
    const target = current ? (rounds[rounds.indexOf(current) + step] ?? current) : last;
    if (!target) return;
    showRound(live, target.roundNum);
    const row = rowOf(target.roundNum);
    row?.scrollIntoView({ block: 'nearest' });
    row?.focus({ preventScroll: true });
  }

  return (
    <section className="qv-questions" data-guide={GUIDE_ANCHORS.fwQuestions}>
      <div className="qv-floating-head">
        <MessageOutlined aria-hidden />
        <h2>{t('floating.questions.title', { n: rounds.length })}</h2>
        <QuietButton
          title={t(
            isFollowing ? 'floating.questions.following' : 'floating.questions.followLatest',
          )}
          aria-pressed={isFollowing}
          disabled={!last}
          data-guide={GUIDE_ANCHORS.fwFollowLatest}
          onClick={backToLatest}
        >
          {t('floating.questions.backToLatest')}
        </QuietButton>
      </div>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keyboard has F2 */}
      <div
        ref={scroller}
        className="qv-questions-scroller"
        onScroll={onListScroll}
        onDoubleClick={onDoubleClick}
      >
        <div ref={content} className="qv-questions-content">
          {last ? (
            // biome-ignore lint/a11y/noStaticElementInteractions: its role is spread in
            <div {...listRole(t('floating.questions.listLabel'), hasField)} onKeyDown={onKeyDown}>
              {rounds.map((round) => (
                // A screenshot that is asked as a typed question gets another number: its row keeps the focus.
                <QuestionRow
                  key={round.screenshotRequestId ?? round.roundNum}
                  round={round}
                  number={displayNumbers.get(round.roundNum) ?? 0}
                  isCurrent={round === current}
                  isLast={round === last}
                  isTabStop={round === (current ?? last)}
                  listHasField={hasField}
                  isEdited={round.roundNum === editingRound}
                />
              ))}
            </div>
          ) : (
            <div className="qv-floating-empty">{t('floating.questions.empty')}</div>
          )}
        </div>
      </div>
    </section>
  );
}
