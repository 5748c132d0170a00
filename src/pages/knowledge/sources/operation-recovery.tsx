/*
 * Lists the operations of an interview that may have been cut off, and lets the user look up,
 * cancel or fold away each of them. The rows and the actions on them come from
 * `useOperationRecovery`, while this code turns each snapshot into texts, buttons and a result. A
 * row offers recovering and canceling until its phase is terminal, and after that only collapsing.
 * Once a status is there, `Result` shows the stored answer with its sources.
 */
import { Button } from 'antd';
import type { AnyKnowledgeStatus, RecoverySnapshot } from '#shared/knowledge/answers/recovery';
import { isTerminal } from '#shared/knowledge/answers/status';
import { type TextKey, t } from '#shared/text/i18n';
import { PerSignIn } from '../../frame/session/per-sign-in';
import { AnswerText } from './answer-text';
import { KnowledgeSourcesSlot } from './sources-panel';
import { useOperationRecovery } from './use-operation-recovery';
import './sources.css';

const KIND_TEXTS = {
  answer: 'floating.recovery.kindAnswer',
  expansion: 'floating.recovery.kindExpansion',
  screenshot: 'floating.recovery.kindScreenshot',
  screenshotRetry: 'floating.recovery.kindScreenshotRetry',
} as const;

/**
 * Partial on purpose: a phase without an entry is shown as still being checked.
 */
const PHASE_TEXTS: Partial<Record<RecoverySnapshot['phase'], TextKey>> = {
  COMPLETED: 'floating.recovery.phaseSaved',
  CANCELED: 'floating.recovery.phaseCanceled',
  FAILED: 'floating.recovery.phaseFailed',
};

/**
 * Keyed by plain strings, so a screenshot state without an entry yields undefined and gets the
 * general text instead.
 */
const SCREENSHOT_TEXTS: Partial<Record<string, TextKey>> = {
  EXPIRED: 'floating.recovery.shotExpired',
  NO_QUESTION: 'floating.recovery.shotNoQuestion',
  UNREADABLE: 'floating.recovery.shotUnreadable',
};

interface RecoveryProps {
  interviewId: string;
  /** The interview is over, and the main window shows it. */
  historical?: boolean;
}

/** Lets the user look at, or cancel, what may have been cut off. It never generates anything anew. */
export function OperationRecoverySlot(props: RecoveryProps) {
  return (
    <PerSignIn subject={`${props.interviewId}:${props.historical}`}>
      <OperationRecoveryPanel {...props} />
    </PerSignIn>
  );
}

function OperationRecoveryPanel({ interviewId, historical = false }: RecoveryProps) {
  const { rows, error, refresh, act, collapse } = useOperationRecovery(interviewId, historical);
  // An error keeps the section visible even without rows, because the message and the button for
  // checking again are in it.
  if (rows.length === 0 && !error) return null;
  return (
    <section
      className="qv-operations"
      aria-label={t(historical ? 'floating.recovery.titleHistorical' : 'floating.recovery.title')}
      data-historical={historical}
    >
      <div className="qv-sources-line">
        <h2>{t(historical ? 'floating.recovery.ariaHistorical' : 'floating.recovery.title')}</h2>
        <Button type="link" size="small" onClick={refresh}>
          {t('floating.recovery.recheck')}
        </Button>
      </div>
      <p>{t('floating.recovery.desc')}</p>
      {error && <p role="alert">{t(error)}</p>}
      {rows.map((row) => {
        // The title shows only the first eight characters of the id, to keep it short. React tells
        // the rows apart by `row.key`, so two equal beginnings do no harm there.
        const { operationId, phase, status } = row.snapshot;
        const kind = t(KIND_TEXTS[row.kind]);
        const screenshotText = screenshotTextOf(row.snapshot);
        return (
          <div key={row.key} className="qv-operation">
            <div className="qv-operation-line">
              <strong>
                {t('floating.recovery.rowTitle', { kind, id: operationId.slice(0, 8) })}
              </strong>
              <span role="status">
                {t(PHASE_TEXTS[phase] ?? 'floating.recovery.phaseChecking')}
              </span>
            </div>
            {screenshotText && <p>{t(screenshotText)}</p>}
            {status && <Result interviewId={interviewId} status={status} />}
            <div className="qv-operation-line">
              {isTerminal(phase) ? (
                <Button size="small" onClick={() => collapse(row)}>
                  {t('floating.recovery.collapseResult', { kind })}
                </Button>
              ) : (
                <>
                  <Button size="small" disabled={row.busy} onClick={() => act(row, 'recover')}>
                    {t('floating.recovery.viewResult', { kind })}
                  </Button>
                  <Button
                    type="text"
                    size="small"
                    disabled={row.busy}
                    onClick={() => act(row, 'cancel')}
                  >
                    {t('floating.recovery.cancelOp', { kind })}
                  </Button>
                </>
              )}
            </div>
          </div>
        );
      })}
    </section>
  );
}

/**
 * Explains a screenshot operation that has no answer. Without a screenshot, or with its answer
 * present, there is nothing to explain. A known state decides first: `EXPIRED` gives the expired
 * text whatever the phase. For other states it depends on whether the phase is terminal.
 */
function screenshotTextOf({ screenshot, phase }: RecoverySnapshot): TextKey | undefined {
  if (!screenshot || screenshot.answer) return undefined;
  const general = isTerminal(phase)
    ? 'floating.recovery.shotEnded'
    : 'floating.recovery.shotViewOnly';
  return SCREENSHOT_TEXTS[screenshot.state] ?? general;
}

function Result({ interviewId, status }: { interviewId: string; status: AnyKnowledgeStatus }) {
  // Tests for the key, not its value, to tell the two kinds of status apart. A status whose
  // `expansion` is null therefore still belongs here and renders nothing, rather than falling
  // through to the `qa` branch.
  if ('expansion' in status) {
    // The expansion's text is shown in any case, but its sources only if the status names the
    // parent answer's revision.
    const { expansion, conceptText, parentAnswerRevisionId } = status;
    if (!expansion) return null;
    return (
      <>
        <div>
          {t('floating.recovery.originalConcept')}
          <strong>{conceptText}</strong>
        </div>
        <AnswerText text={expansion.aiAnswer} />
        {parentAnswerRevisionId && (
          <KnowledgeSourcesSlot interviewId={interviewId} expansionId={expansion.id} />
        )}
      </>
    );
  }
  // A status may arrive before there is a stored answer, and then the row shows only its phase and
  // buttons.
  if (!status.qa) return null;
  // A missing revision id becomes null, so the sources slot receives one value for "no revision".
  const { id, questionText, aiAnswer, answerRevisionId = null } = status.qa;
  return (
    <>
      <strong>{questionText}</strong>
      <AnswerText text={aiAnswer} />
      <KnowledgeSourcesSlot interviewId={interviewId} qaId={id} revisionId={answerRevisionId} />
    </>
  );
}
