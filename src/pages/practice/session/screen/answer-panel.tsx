/*
 * Draws the card that takes the candidate's answer, as a text box in the typing phase and as a
 * running transcript in the others. Both read the answer from the flow in the run's store and keep
 * no copy of their own. Typing goes back through typeDraft and sending through submitAnswer, so
 * the store stays the one source of what is shown.
 */
import { type GetRef, Input } from 'antd';
import { type KeyboardEvent, useEffect, useLayoutEffect, useRef } from 'react';
import { answerText } from '#shared/practice/answer';
import { currentText, isHearing, isOver } from '#shared/practice/flow';
import { practiceClock } from '#shared/practice/session-view';
import { finalText, spokenText } from '#shared/practice/spoken-answer';
import { t } from '#shared/text/i18n';
import { isComposing } from '../../../frame/dom-events';
import { useNow } from '../../../frame/hooks/use-now';
import { StatusDot } from '../../../frame/widgets/status-dot';
import { LevelBars } from '../../level-bars';
import { submitAnswer, typeDraft } from '../answering';
import { useRun, useRunState } from '../run';
import { AnswerTip, QuietTip, ThinkingTime } from './aids';
import { Foot } from './foot';
import { Notices } from './notices';
import './answer-panel.css';

export function AnswerPanel() {
  // Three narrow picks of plain values: words or meter levels that leave them unchanged don't
  // redraw the whole panel.
  const phase = useRunState(({ flow }) => flow.phase);
  const hears = useRunState(({ flow }) => isHearing(flow));
  const goesOn = useRunState(({ flow }) => !isOver(flow));
  return (
    <section
      className="qv-card qv-session-answer"
      aria-label={t('practice.session.yourAnswer')}
      data-phase={phase}
      data-hears={hears}
    >
      <QuietTip />
      <ThinkingTime />
      <div className="qv-session-answer-head">
        <h2 className="qv-card-title">{t('practice.session.yourAnswer')}</h2>
        {hears && <Listening isPaused={phase === 'confirming'} />}
      </div>
      <AnswerTip />
      {phase === 'typing' ? <AnswerBox /> : <Transcript />}
      {goesOn && <Notices />}
      <div className="qv-session-foot">
        <Foot />
      </div>
    </section>
  );
}

/**
 * Stands apart so that the clock's tick and the moving level redraw only this piece.
 */
function Listening({ isPaused }: { isPaused: boolean }) {
  useNow(1000);
  const nowMs = useRun().stopwatchMs();
  // Without a start the clock shows zero. With a start at 30000 and the stopwatch at 95000 it
  // shows 65 seconds. Nothing is taken off here for the time spent paused.
  const sinceMs = useRunState((state) => state.answerStartMs) ?? nowMs;
  const level = useRunState((state) => state.level);
  return (
    <>
      <StatusDot tone={isPaused ? 'warning' : 'error'}>
        {t(isPaused ? 'practice.session.pausedLabel' : 'practice.session.listening')}{' '}
        <b>{practiceClock((nowMs - sinceMs) / 1000)}</b>
      </StatusDot>
      <LevelBars shape="session" level={level} />
    </>
  );
}

function AnswerBox() {
  const run = useRun();
  const text = useRunState(({ flow }) => answerText(flow.answer));
  const asksForMore = useRunState((state) => state.shortPrompt);
  const box = useRef<GetRef<typeof Input.TextArea>>(null);
  // Runs at mount and when the short-answer prompt comes or goes, not for each keystroke. While
  // the prompt is up its own button holds the focus; once it has gone, the cursor returns to the
  // end of the text.
  useEffect(() => {
    const { current: input } = box;
    // Whoever is typing already may be in mid-sentence, or in the middle of a syllable.
    const isTyping = input?.nativeElement === document.activeElement;
    if (!asksForMore && !isTyping) input?.focus({ cursor: 'end' });
  }, [asksForMore]);

  function submitOnShortcut(event: KeyboardEvent): void {
    const isShortcut = event.key === 'Enter' && (event.ctrlKey || event.metaKey);
    // Enter alone stays a line break; only with Ctrl or Meta does it send. During composition
    // Enter belongs to the input method, and sending then would cut a word short.
    if (!isShortcut || isComposing(event)) return;
    event.preventDefault();
    submitAnswer(run);
  }
  return (
    <div className="qv-session-words">
      <Input.TextArea
        ref={box}
        aria-label={t('practice.session.typeAnswer')}
        placeholder={t('practice.session.typePlaceholder')}
        value={text}
        onChange={({ target }) => typeDraft(run, target.value)}
        onKeyDown={submitOnShortcut}
      />
    </div>
  );
}

/** What was typed stays in sight while somebody speaks on, and while the answer is on its way. */
function Transcript() {
  const flow = useRunState((state) => state.flow);
  const words = useRef<HTMLDivElement>(null);
  const { draft, spoken } = flow.answer;
  const text = currentText(flow);
  // Scrolls before the browser paints, so new words don't flash below the edge. It depends on the
  // text alone: somebody who scrolled up stays there until the words change.
  useLayoutEffect(() => {
    if (text && words.current) words.current.scrollTop = words.current.scrollHeight;
  }, [text]);

  // Either a text or false, which React draws as nothing. The wait for the question comes first,
  // then the call to speak while the flow is hearing. The span below drops both once there are
  // spoken words, and shows the part that isn't final yet.
  const waits = flow.phase === 'speaking' && !text && t('practice.session.waitQuestion');
  const invitation = waits || (isHearing(flow) && t('practice.session.speakNow'));
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: a long answer scrolls, also by keyboard
    <div ref={words} className="qv-session-words" tabIndex={0}>
      {draft.trim() && <p>{draft}</p>}
      {finalText(spoken)}
      <span>{spokenText(spoken) ? spoken.partial?.text : invitation}</span>
    </div>
  );
}
