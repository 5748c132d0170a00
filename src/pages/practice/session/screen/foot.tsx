/*
 * Shows the bottom of the practice screen as one view at a time: a status bar, the countdown
 * before an answer is sent, or the row of controls. Foot reads the shared run state through
 * selectors and goes down a chain of early returns, so the order of its tests decides which view
 * wins when several conditions hold. The buttons pass the run to functions kept elsewhere or
 * dispatch to it, and the next view follows from the state that changes. Only the overlay keeps
 * state of its own, which starts afresh whenever it is mounted for a new countdown.
 */
import { Button } from 'antd';
import { type CSSProperties, useEffect, useState } from 'react';
import { AUTO_SUBMIT_SECONDS } from '#shared/practice/auto-submit';
import {
  answerInHand,
  awaitsWords,
  currentText,
  isAnswering,
  isOver,
  isSkipping,
} from '#shared/practice/flow';
import { t } from '#shared/text/i18n';
import { useWindowEvent } from '../../../frame/dom-events';
import { usePrefersReducedMotion } from '../../../frame/hooks/use-reduced-motion';
import { Note } from '../../../frame/widgets/note';
import { Ring } from '../../../frame/widgets/score';
import { skipTurn, submitAnswer } from '../answering';
import { switchToVoiceInput } from '../capture';
import { resumeAnswer } from '../hearing';
import { skipReading } from '../reading';
import { isBusy, isFirstQuestion, isUnderWay, useRun, useRunState } from '../run';
import { PracticeStatusBar } from './status-bar';

/** Screen readers only read what changes in a region that is there already. */
const ANNOUNCE_AFTER_MS = 100;

/** The controls, or the one status that takes their place. */
export function Foot() {
  const run = useRun();
  const phase = useRunState(({ flow }) => flow.phase);
  const isWaiting = useRunState(({ flow }) => awaitsWords(flow));
  const outcome = useRunState((state) => state.outcome);
  const busy = useRunState(isBusy);
  const skips = useRunState(({ flow }) => isSkipping(flow));
  // An outcome puts an end to the saving or closing text, even though the flow is still over by
  // then.
  const isEnding = useRunState(({ flow }) => isOver(flow)) && !outcome;
  const isSaving = useRunState(({ flow }) => answerInHand(flow, 0) !== null);

  // Tested before the phase, so that time running out shows whatever the flow was doing when it
  // happened.
  if (outcome?.kind === 'time-up') {
    return (
      <PracticeStatusBar
        kind="time-up"
        text={t(outcome.saved ? 'practice.states.timeUpSaved' : 'practice.states.timeUp')}
      >
        <Button type="primary" onClick={() => run.showReport({ replace: false })}>
          {t('practice.session.viewReview')}
        </Button>
      </PracticeStatusBar>
    );
  }
  if (phase === 'speaking') {
    return (
      <PracticeStatusBar kind="speaking" text={t('practice.states.reading')}>
        <Button onClick={() => skipReading(run)}>{t('practice.session.skipReading')}</Button>
      </PracticeStatusBar>
    );
  }
  // Has to come before the busy test: where both hold, the person reads that the session is saving
  // or closing, not that a question is on its way.
  if (isEnding) {
    const text = t(isSaving ? 'practice.states.saving' : 'practice.states.closing');
    return <PracticeStatusBar kind="thinking" text={text} />;
  }
  if (busy) {
    const text = t(skips ? 'practice.interviewer.preparing' : 'practice.states.processing');
    return <PracticeStatusBar kind="thinking" text={text} />;
  }
  // Placed above the last choice, so neither the countdown nor the controls show while words are
  // still awaited.
  if (isWaiting) return <PracticeStatusBar kind="thinking" text={t('practice.states.lastWords')} />;
  return phase === 'confirming' ? <AutoSubmitOverlay /> : <Controls />;
}

/**
 * The first question has no skip button. The way back to voice is offered only to those who chose
 * or prefer typing and whose microphone has no reported trouble; someone moved to typing by a
 * failure doesn't see it.
 */
function Controls() {
  const run = useRun();
  const { phase, typingChosen, preferTyping } = useRunState(({ flow }) => flow);
  // The text is compared as it comes, without trimming here; outside the answering phases a
  // leftover text doesn't unlock the button.
  const hasAnswer = useRunState(({ flow }) => isAnswering(flow) && currentText(flow) !== '');
  const isLocked = !useRunState(isUnderWay);
  const isFirst = useRunState(isFirstQuestion);
  const micStatus = useRunState((state) => state.micStatus);
  const types = phase === 'typing';
  // Whoever is asked for more may think about it: only more words, or a button, end the answer.
  const endsByItself = useRunState(({ shortPrompt }) => phase === 'listening' && !shortPrompt);

  return (
    <div className="qv-session-controls">
      <Button type="primary" disabled={isLocked || !hasAnswer} onClick={() => submitAnswer(run)}>
        {t(types ? 'practice.session.submit' : 'practice.session.done')}
      </Button>
      {!types && (
        <Button disabled={isLocked} onClick={() => run.dispatch({ type: 'switchToTyping' })}>
          {t('practice.session.switchToType')}
        </Button>
      )}
      {types && (typingChosen || preferTyping) && !micStatus && (
        <Button disabled={isLocked} onClick={() => switchToVoiceInput(run)}>
          {t('practice.session.switchToVoice')}
        </Button>
      )}
      {!isFirst && (
        <Button type="text" disabled={isLocked} onClick={() => skipTurn(run)}>
          {t('practice.session.skipQuestion')}
        </Button>
      )}
      {endsByItself && <Note>{t('practice.session.autoEndHint')}</Note>}
    </div>
  );
}

/**
 * Focus starts on the button that keeps answering, so a key pressed in surprise calls the
 * countdown off instead of sending the answer.
 */
function AutoSubmitOverlay() {
  const run = useRun();
  const n = useRunState((state) => state.secondsLeft);
  const moves = !usePrefersReducedMotion();
  const [isAnnounced, setAnnounced] = useState(false);

  // The status region is first rendered without text and filled later, since a region that arrives
  // with its text may go unread. The cleanup drops the timer when the countdown goes away before
  // then.
  useEffect(() => {
    const timer = run.clock.setTimeout(() => setAnnounced(true), ANNOUNCE_AFTER_MS);
    return () => run.clock.clearTimeout(timer);
  }, [run]);
  // The listener sits on the window, so the key works wherever the focus is. Other keys return
  // early and keep their default effect.
  useWindowEvent('keydown', (event) => {
    if (event.key !== 'Escape' && event.key !== 'Esc') return;
    event.preventDefault();
    resumeAnswer(run);
  });

  // The stylesheet gets the whole duration and the digits come from the state; a constant of 5
  // would give "5s". The cast is needed because CSSProperties doesn't know custom properties.
  const lasts = { '--qv-countdown': `${AUTO_SUBMIT_SECONDS}s` } as CSSProperties;
  return (
    <div className="qv-session-countdown" data-moves={moves} style={lasts}>
      <span className="qv-visually-hidden" role="status">
        {isAnnounced && t('practice.session.countdownAnnounce')}
      </span>
      <Ring fraction={1} tone="warning" size={32}>
        {n}
      </Ring>
      <p>
        <strong>{t('practice.session.countdownTitle', { n })}</strong>
        {t('practice.session.countdownDesc')}
      </p>
      <Button autoFocus onClick={() => resumeAnswer(run)}>
        {t('practice.session.keepAnswering')}
      </Button>
      <Button type="primary" onClick={() => submitAnswer(run)}>
        {t('practice.session.submitNow')}
      </Button>
    </div>
  );
}
