/*
 * Draws one paragraph as an option of the transcript list and turns clicks and keys into actions.
 * Selecting, starting an edit and jumping to an answer go straight to the live state, while
 * whatever concerns the list as a whole, such as focus, the menu or the question field, goes
 * through ListActions. The body shows either the editor or the spoken rows with their tags. A
 * double click is left to the list, which knows what the first click changed.
 */
import { type KeyboardEvent, type MouseEvent, memo, useId } from 'react';
import { useShallow } from 'zustand/shallow';
import { waveAnimated } from '#shared/interview/floating-phase';
import { questionTag, roundLabel } from '#shared/interview/qa-round';
import { STT_COPY } from '#shared/interview/stt-copy';
import { isLiveOnly, type TranscriptParagraph } from '#shared/interview/transcript-model';
import { t } from '#shared/text/i18n';
import { clockText } from '#shared/time/local-time';
import { isComposing, isWithin } from '../../frame/dom-events';
import { useLive, useLiveState } from '../live/live-context';
import { phaseOf } from '../live/phase';
import { showRound } from '../live/rounds';
import { liveText, startEditParagraph, toggleParagraph } from '../live/transcript';
import { selectedText } from '../screen/dom';
import { rowRole } from '../screen/list-roles';
import { Wave } from '../screen/wave';
import { ParagraphEditor } from './paragraph-editor';
import { paragraphRounds, paragraphRows } from './paragraph-view';
import { SpokenText } from './spoken-text';

const WORD = '.qv-transcript-word';
/**
 * The list clamps the position it reaches, so an infinite step lands on the first or last visible
 * paragraph.
 */
const MOVES = { ArrowUp: -1, ArrowDown: 1, Home: -Infinity, End: Infinity };

/** What a paragraph asks of its list. The same object for as long as the list lives. */
export interface ListActions {
  focus(id: number): void;
  focused(id: number): void;
  move(from: number, steps: number): void;
  openMenu(paragraph: TranscriptParagraph, x: number, y: number): void;
  /**
   * The text is appended to what the field holds. The focus moves there only on request.
   */
  addToQuestion(text: string, options?: { focus: boolean }): void;
  /** Its first click was taken for a single one, and is taken back before the edit. */
  doubleClicked(paragraph: TranscriptParagraph): void;
}

interface ParagraphItemProps {
  paragraph: TranscriptParagraph;
  isTabStop: boolean;
  list: ListActions;
}

/**
 * Drawn again for a new paragraph object or a change in the state it reads; words changed inside
 * the same object would not show.
 */
export const ParagraphItem = memo(function ParagraphItem(props: ParagraphItemProps) {
  const { paragraph, isTabStop, list } = props;
  const { id, speaker } = paragraph;
  const live = useLive();
  const hintId = useId();
  // The selector builds a new object each time. The shallow comparison keeps a change in one
  // paragraph from redrawing the others, as long as their own values stay equal.
  const { seenAt, selected, editing, listHasField, continued, displayNumbers } = useLiveState(
    useShallow(({ transcript, displayNumbers }) => ({
      seenAt: transcript.seenAt.get(id),
      selected: transcript.selected.has(id),
      editing: transcript.editing?.id === id ? transcript.editing : undefined,
      listHasField: transcript.editing !== undefined,
      continued: transcript.continued.has(id),
      displayNumbers,
    })),
  );
  // A round without a display number gets neither a tag nor the G key. If only 7 of the rounds 5
  // and 7 has one, 7 is both first and last.
  const rounds = paragraphRounds(paragraph).filter((round) => displayNumbers.has(round));
  // The first tag stands beside the speaker and the later ones behind the words; G leads to the
  // last.
  const [firstRound, ...laterRounds] = rounds;
  const lastRound = rounds.at(-1);
  const isCandidate = [...paragraph.sentences, ...paragraph.asides].some((one) => one.candidate);
  const who = t(`floating.transcript.${speaker === 'me' ? 'speakerMe' : 'speakerInterviewer'}`);
  const time = seenAt === undefined ? '' : clockText(seenAt);

  function onClick({ target, detail: clicks }: MouseEvent): void {
    // The second click of a double click must not undo the first or add a word twice. A drag that
    // selected text also ends in a click, and must not select the paragraph.
    if (clicks > 1 || editing || selectedText()) return;
    // The narrowest target wins: a word goes to the question alone. A paragraph whose words are
    // all still coming can't be selected, so it is added whole.
    if (isWithin(target, WORD))
      list.addToQuestion((target as Element).textContent, { focus: true });
    else if (isLiveOnly(paragraph)) list.addToQuestion(liveText(paragraph));
    else toggleParagraph(live, paragraph);
  }

  function onKeyDown(event: KeyboardEvent): void {
    // Keys typed in the editor bubble up to here. Without this return a space would select the
    // paragraph and be missing from the text.
    if (editing || isComposing(event)) return;
    // Shift is not excluded for G, so both cases of the letter work. With Meta, Ctrl or Alt the
    // key is left to the browser's shortcuts.
    const { key, shiftKey, metaKey, ctrlKey, altKey } = event;
    if (key in MOVES) list.move(id, MOVES[key as keyof typeof MOVES]);
    else if (key === ' ') toggleParagraph(live, paragraph);
    else if (key === 'Enter') startEditParagraph(live, paragraph);
    else if (key === 'ContextMenu' || (key === 'F10' && shiftKey)) {
      // The keyboard gives no pointer position, so the menu opens slightly inside the paragraph's
      // upper left corner.
      const { left, top } = event.currentTarget.getBoundingClientRect();
      list.openMenu(paragraph, left + 12, top + 24);
    } else if (key.toLowerCase() === 'g' && lastRound && !metaKey && !ctrlKey && !altKey)
      showRound(live, lastRound);
    else return;
    // Reached only by keys that were handled, which keeps arrows and space from scrolling as well.
    // The rest keep their default.
    event.preventDefault();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: its role is spread in
    <div
      className="qv-transcript-paragraph"
      {...rowRole(listHasField, selected)}
      tabIndex={isTabStop ? 0 : -1}
      aria-describedby={lastRound ? hintId : undefined}
      aria-keyshortcuts={lastRound ? 'G' : undefined}
      data-paragraph={id}
      data-selected={selected}
      data-speaker={speaker}
      data-selectable={!isLiveOnly(paragraph)}
      onFocus={() => list.focused(id)}
      onClick={onClick}
      onKeyDown={onKeyDown}
      onDoubleClick={() => list.doubleClicked(paragraph)}
      onMouseDown={(event) => {
        // Pressing the mouse would take the focus from the question field before the click
        // arrives. If the field isn't focused the default stays, so a drag can begin on a word.
        if (live.get().manualInputFocused && isWithin(event.target, WORD)) event.preventDefault();
      }}
      onContextMenu={(event) => {
        // Keeps the browser's own menu from opening over this one.
        event.preventDefault();
        list.openMenu(paragraph, event.clientX, event.clientY);
      }}
    >
      <div className="qv-transcript-speaker">
        {firstRound && <RoundTag round={firstRound} continued={continued} />}
        <span className="qv-transcript-check" />
        <b>{who}</b>
        {time}
        {liveText(paragraph) && <LiveIndicator isInterviewer={speaker === 'interviewer'} />}
      </div>
      <div className="qv-transcript-body">
        {editing ? (
          <ParagraphEditor paragraph={paragraph} edit={editing} onEnd={() => list.focus(id)} />
        ) : (
          <>
            {paragraphRows(paragraph).map(({ key, text, kind }) => (
              <span key={key} className={kind === 'live' ? 'qv-cursor' : undefined} data-row={kind}>
                {kind === 'aside' ? (
                  t('floating.transcript.interviewerLine', { text })
                ) : (
                  <SpokenText text={text} />
                )}
              </span>
            ))}
            {laterRounds.map((round) => (
              <RoundTag key={round} round={round} />
            ))}
            {isCandidate && <span className="qv-transcript-tag">{STT_COPY.candidate}</span>}
          </>
        )}
      </div>
      {lastRound && (
        <span id={hintId} hidden>
          {t('floating.transcript.pressG', {
            round: roundLabel(displayNumbers.get(lastRound) ?? 0),
          })}
        </span>
      )}
    </div>
  );
});

/** For the pointer only: the keyboard has G, and an option may hold no control of its own. */
function RoundTag({ round, continued }: { round: number; continued?: boolean }) {
  const live = useLive();
  // ParagraphItem draws tags only for rounds that have a number, so the 0 is just a fallback.
  const number = useLiveState(({ displayNumbers }) => displayNumbers.get(round) ?? 0);
  const isUncertain = useLiveState(({ uncertainRounds }) => uncertainRounds.has(round));
  const jump = (event: MouseEvent) => {
    // Otherwise the click would go on to the paragraph and select it.
    event.stopPropagation();
    showRound(live, round);
  };
  return (
    <span className="qv-transcript-tag" data-round aria-hidden onClick={jump}>
      {questionTag(number)}
      {isUncertain && ` · ${t('floating.questions.badgeUncertain')}`}
      {continued && ` ${t('floating.transcript.continued')}`}
    </span>
  );
}

/**
 * My own words get a still wave; the interviewer's moves in the phases that waveAnimated accepts.
 * The condition sits inside the selector, so the hook runs on every render.
 */
function LiveIndicator({ isInterviewer }: { isInterviewer: boolean }) {
  return <Wave animated={useLiveState((state) => isInterviewer && waveAnimated(phaseOf(state)))} />;
}
