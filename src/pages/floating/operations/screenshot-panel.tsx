import { Button } from 'antd';
import { useLayoutEffect, useRef, useState } from 'react';
import { splitAnswerReferences } from '#shared/knowledge/answer-references';
import { streamingAnswerBody } from '#shared/knowledge/own-experience';
import type { KnowledgeScreenshotViewState } from '#shared/screenshot/knowledge-state';
import { type TextKey, t } from '#shared/text/i18n';
import { AigcBadge } from '../../frame/widgets/aigc-badge';
import { MemoMarkdown } from '../../frame/widgets/answer/memo-markdown';
import { type ScreenshotStep, useScreenshotOperations } from './use-screenshot-operations';

const OPEN_PHASES = {
  RECOGNIZING: 'floating.shot.phaseRecognizing',
  SELECTING: 'floating.shot.phaseSelect',
  READY: 'floating.shot.phaseConfirmed',
  ANSWERING: 'floating.shot.phaseGenerating',
  RECOVERABLE: 'floating.shot.phaseChecking',
} as const;

const PHASES = {
  ...OPEN_PHASES,
  COMPLETED: 'floating.shot.phaseSaved',
  FAILED: 'floating.shot.phaseFailed',
  CANCELED: 'floating.shot.phaseCanceled',
  EXPIRED: 'floating.shot.phaseExpired',
  NO_QUESTION: 'floating.shot.phaseNoQuestion',
  UNREADABLE: 'floating.shot.phaseUnreadable',
} as const;

/** With knowledge, a screenshot is answered in steps: its questions are found, one is chosen, then answered. */
export function KnowledgeScreenshotPanel({ interviewId }: { interviewId: string }) {
  const { rows, newest, previews, underWay, failures, alert, act, putAway } =
    useScreenshotOperations(interviewId);
  const section = useRef<HTMLElement>(null);
  // Whoever has scrolled to choose from an older one would not see it come.
  useLayoutEffect(() => {
    if (newest && section.current) section.current.scrollTop = 0;
  }, [newest]);
  if (rows.length === 0 && !alert) return null;
  return (
    <section
      ref={section}
      className="qv-operations qv-shots"
      aria-label={t('floating.shot.panelLabel')}
    >
      {alert && <p role="alert">{t(alert)}</p>}
      {rows.map((operation, index) => {
        const id = operation.operationId;
        return (
          <Row
            key={id}
            operation={operation}
            place={rows.length - index}
            preview={previews.get(id)}
            busy={underWay.has(id)}
            failure={failures.get(id)}
            onStep={(step) => act(id, step)}
            onPutAway={() => putAway(id)}
          />
        );
      })}
    </section>
  );
}

interface RowProps {
  operation: KnowledgeScreenshotViewState;
  place: number;
  preview: string | undefined;
  busy: boolean;
  failure: TextKey | undefined;
  onStep: (step: ScreenshotStep) => void;
  onPutAway: () => void;
}

function Row({ operation, place, preview, busy, failure, onStep, onPutAway }: RowProps) {
  const { operationId, phase, screenshot, provisionalText } = operation;
  const [questionId, setQuestionId] = useState('');
  const isWriting = phase === 'ANSWERING' || phase === 'RECOVERABLE';
  const step = (label: string, next: ScreenshotStep, { main = false, possible = true } = {}) => (
    <Button
      type={main ? 'primary' : 'default'}
      size="small"
      disabled={busy || !possible}
      onClick={() => onStep(next)}
    >
      {label}
    </Button>
  );

  return (
    <div className="qv-operation">
      <div className="qv-operation-line">
        <strong>{`${t('floating.shot.label')} ${place}`}</strong>
        <span role="status">{t(PHASES[phase])}</span>
      </div>
      <Preview src={preview} />
      {isWriting && provisionalText && (
        <>
          <div className="qv-operation-line">
            <small>{t('floating.shot.notSaved')}</small>
            <AigcBadge compact />
          </div>
          <div className="qv-shots-draft">
            <MemoMarkdown
              content={streamingAnswerBody(splitAnswerReferences(provisionalText).body)}
              choice
              complete={false}
            />
          </div>
        </>
      )}
      {phase === 'SELECTING' && (
        <fieldset disabled={busy}>
          <legend>{t('floating.shot.pickOne')}</legend>
          {screenshot?.recognition?.questions.map(({ id, text }) => (
            <label key={id}>
              <input
                type="radio"
                name={operationId}
                checked={id === questionId}
                onChange={() => setQuestionId(id)}
              />
              {text}
            </label>
          ))}
        </fieldset>
      )}
      {phase === 'READY' && (
        <>
          <div>{screenshot?.selectedQuestion?.text}</div>
          <p>{t('floating.shot.generateNote')}</p>
        </>
      )}
      {failure && <p role="alert">{t(failure)}</p>}
      <div className="qv-operation-line">
        {phase === 'SELECTING' &&
          step(
            t('floating.shot.confirm'),
            { action: 'select', questionId },
            { main: true, possible: questionId !== '' },
          )}
        {phase === 'READY' &&
          step(t('floating.shot.generate'), { action: 'generate' }, { main: true })}
        {(isWriting || phase === 'RECOGNIZING') &&
          step(t('floating.shot.viewResult'), { action: 'recover' })}
        {phase in OPEN_PHASES ? (
          <Button type="text" size="small" onClick={() => onStep({ action: 'cancel' })}>
            {t('floating.shot.cancel')}
          </Button>
        ) : (
          <Button size="small" onClick={onPutAway}>
            {t('floating.shot.collapse')}
          </Button>
        )}
      </div>
    </div>
  );
}

function Preview({ src }: { src: string | undefined }) {
  if (!src) return <p>{t('floating.shot.previewUnavailable')}</p>;
  return (
    <details>
      <summary>{t('floating.shot.previewToggle')}</summary>
      <img src={src} alt={t('floating.shot.previewAlt')} />
      <small>{t('floating.shot.previewNote')}</small>
    </details>
  );
}
