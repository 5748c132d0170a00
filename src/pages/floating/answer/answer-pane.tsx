/*
 * Lays out the current round in a scrolling pane, from header and notice down to sources and
 * expansion cards, or shows hints when there is no round. While a selection is frozen, the body is
 * drawn from the frozen round and the parts around it from the live one. Mouse handling is split
 * in two: the section sees presses on the text, while window listeners see where a press began and
 * when it ends, wherever that happens. Scroll state comes from useAnswerScroll, whose refs must
 * sit on the scroller and its content for the edges and the jump buttons to work.
 */
import {
  PauseOutlined,
  VerticalAlignBottomOutlined,
  VerticalAlignTopOutlined,
} from '@ant-design/icons';
import { Button } from 'antd';
import { Fragment, useRef } from 'react';
import { GUIDE_ANCHORS } from '#shared/guides/anchors';
import { t } from '#shared/text/i18n';
import { isWithin, useWindowEvent } from '../../frame/dom-events';
import { AigcIcon } from '../../frame/widgets/icons';
import { togglePause } from '../live/interview';
import { useLive, useLiveState, useRounds } from '../live/live-context';
import { pressText, releaseText } from '../live/selection';
import { currentRound } from '../live/state';
import { QuietButton } from '../screen/quiet-button';
import { useShortcutNames } from '../screen/use-shortcut-names';
import { AnswerBody } from './answer-body';
import { AnswerHeader, AnswerSources, RegenerationNotice } from './answer-parts';
import { ExpansionCards } from './expansion-cards';
import { dropSelection, offerExpansion } from './selection-popup';
import { useAnswerScroll } from './use-answer-scroll';
import './answer.css';

/** The answer of the current round, with all that belongs to it. */
export function AnswerPane({ onManualInput }: { onManualInput: () => void }) {
  const live = useLive();
  const round = currentRound(useRounds());
  // A frozen round replaces the live one for AnswerBody alone, so text under a selection doesn't
  // change while the header goes on showing the real progress.
  const shown = useLiveState(({ frozen }) => frozen?.round) ?? round;
  const skipNotice = useLiveState((state) => state.skipNotice);
  const isFlashing = useLiveState(({ flashRound }) => round && flashRound === round.roundNum);
  const isPaused = useLiveState(({ interviewState }) => interviewState === 'paused');
  // Gets the live round, not the frozen one: the hook learns of the freeze from the state itself
  // and holds still.
  const scroll = useAnswerScroll(round);
  // A ref, since it is needed only inside event handlers and a change of it should draw nothing.
  const beganElsewhere = useRef(false);
  // The section's onMouseDown reads beganElsewhere during the same press, so this listener has to
  // run before it.
  useWindowEvent(
    'mousedown',
    ({ detail: clicks, target }) => {
      const isOnText = isWithin(target, '.qv-answer-scroller') && !isWithin(target, 'button');
      // A first press records where it landed; a repeated one on the text keeps that record. If
      // press one hits a popup button, the value is true, and when the popup closes and press two
      // lands on the text with a count of 2, it is still true. Two presses on the text leave it
      // false, and the word is selected as usual.
      if (clicks === 1 || !isOnText) beganElsewhere.current = !isOnText;
    },
    { first: true },
  );
  // On the window rather than the section, because a drag that began in the text may end outside
  // it.
  useWindowEvent('mouseup', () => releaseText(live));
  // Some controls keep the release of a button to themselves.
  useWindowEvent('mousemove', ({ buttons }) => buttons === 0 && releaseText(live));
  // A button let go over another program may send no mouseup here, so losing the focus counts as
  // the release.
  useWindowEvent('blur', () => {
    releaseText(live);
    // The press that brings the window back may not reach the page, and the next counts as the second.
    beganElsewhere.current = false;
  });

  return (
    <div
      className="qv-answer"
      data-guide={GUIDE_ANCHORS.fwAnswer}
      data-flash={isFlashing}
      data-paused={isPaused}
      data-scrolled={!scroll.atTop}
    >
      {skipNotice?.kind === 'duplicate' && (
        <div className="qv-answer-notice" role="status">
          {skipNotice.message}
        </div>
      )}
      <section
        ref={scroll.scroller}
        className="qv-answer-scroller"
        aria-label={t('guide.live.answerTitle')}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it
        tabIndex={0}
        onScroll={scroll.onScroll}
        onMouseDown={(event) => {
          // The first press of a double one was on something that has gone: it selects no word here.
          if (event.detail > 1 && beganElsewhere.current && !isWithin(event.target, 'button')) {
            // Preventing the default keeps the browser from selecting the word under the second
            // press; the line after it clears whatever was selected before.
            event.preventDefault();
            window.getSelection()?.removeAllRanges();
          }
          // Acts on a single, unshifted left click alone, so the word of a double click and a
          // selection extended with Shift are left standing.
          dropSelection(event);
          // Starts what releaseText ends in the window listeners above. Presses on buttons are
          // left out because they select no text.
          if (event.button === 0 && !isWithin(event.target, 'button')) pressText(live);
        }}
        onClickCapture={({ target }) => scroll.showUnfolded(target)}
        onMouseUp={(event) => offerExpansion(live, event)}
      >
        <div ref={scroll.content} className="qv-answer-content">
          {round && shown ? (
            <>
              <AnswerHeader round={round} />
              <RegenerationNotice round={round} />
              <AnswerBody key={shown.roundNum} round={shown} onManualInput={onManualInput} />
              <AnswerSources round={round} />
              <ExpansionCards round={round} />
            </>
          ) : (
            <NoAnswer />
          )}
        </div>
        {round && scroll.overflows && (
          <div className="qv-answer-scroll-buttons">
            {!scroll.atTop && (
              <QuietButton
                className="qv-answer-to-top"
                icon={<VerticalAlignTopOutlined />}
                label={t('floating.answer.scrollTop')}
                onClick={scroll.toTop}
              />
            )}
            {!scroll.atBottom && (
              <QuietButton
                icon={<VerticalAlignBottomOutlined />}
                label={t('floating.answer.scrollBottom')}
                onClick={scroll.toBottom}
              />
            )}
          </div>
        )}
      </section>
      {isPaused && <PausedBar />}
    </div>
  );
}

/**
 * Tells two empty states apart: rounds exist but none is current, which asks for a choice, or
 * there are none yet, which adds the shortcut tips.
 */
function NoAnswer() {
  const hasRounds = useLiveState(({ rounds }) => rounds.length > 0);
  const keysOf = useShortcutNames();
  // Pairs of key name and explanation. The explanation is also the React key, so no two may read
  // the same.
  const tips = [
    [keysOf('markQuestion'), t('floating.answer.tipMark')],
    [keysOf('screenshotSelect'), t('floating.answer.tipScreenshot')],
    [t('floating.answer.enterKey'), t('floating.answer.tipManual')],
  ];
  return (
    <div className="qv-floating-empty">
      <AigcIcon aria-hidden />
      <strong>
        {t(hasRounds ? 'floating.answer.emptySelect' : 'floating.answer.emptyWaiting')}
      </strong>
      {!hasRounds && (
        <div className="qv-answer-tips">
          {tips.map(([keys, tip]) => (
            <Fragment key={tip}>
              <kbd>{keys}</kbd>
              <span>{tip}</span>
            </Fragment>
          ))}
          <small>{t('floating.answer.tipHelp')}</small>
        </div>
      )}
    </div>
  );
}

/**
 * Mounted only while the interview is paused, which is why a plain toggle is enough to resume it.
 */
function PausedBar() {
  const live = useLive();
  const shortcut = useShortcutNames()('togglePause');
  return (
    <div className="qv-answer-paused qv-floating-solid">
      <PauseOutlined aria-hidden />
      {t('floating.paused.title')}
      <Button type="primary" size="small" onClick={() => togglePause(live)}>
        {t('floating.paused.resume', { shortcut })}
      </Button>
    </div>
  );
}
