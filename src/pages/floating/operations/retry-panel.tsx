/*
 * Lets the user ask for a new answer to a screenshot and follow the tries already made. The hook
 * supplies the rows and carries out the actions, while the panel itself remembers only which
 * answer is being confirmed and which rows were put away. A try starts in two steps, with a button
 * that opens a confirmation and a second one that sends it.
 */
import { Button } from 'antd';
import { useState } from 'react';
import { isTerminal } from '#shared/knowledge/answers/status';
import { t } from '#shared/text/i18n';
import { type RetryTarget, useScreenshotRetries } from './use-screenshot-retries';

/**
 * The text keys for the phases of a row. Every phase that a row can have needs an entry, since the
 * key is looked up without a fallback.
 */
const PHASES = {
  REQUESTING: 'floating.retry.phaseSubmitting',
  STREAMING: 'floating.retry.phaseGenerating',
  RECOVERABLE: 'floating.retry.phaseChecking',
  CANCELING: 'floating.retry.phaseCanceling',
  COMPLETED: 'floating.retry.phaseSaved',
  FAILED: 'floating.retry.phaseFailed',
  CANCELED: 'floating.retry.phaseCanceled',
} as const;

/** Answers the current screenshot again from the same picture. The old answer stays until the new one is saved. */
export function ScreenshotRetryPanel(props: {
  interviewId: string;
  /**
   * Without a target no new try can be started, but the rows of earlier ones stay.
   */
  target: RetryTarget | undefined;
}) {
  const { target } = props;
  const { rows, isListed, canStart, alert, start, act, recheck } = useScreenshotRetries(
    props.interviewId,
  );
  // Holds the revision and not just a flag, so the confirmation closes by itself when the target
  // moves to another answer. Being asked about one revision never confirms another.
  const [askedRevision, setAskedRevision] = useState<string>();
  // Kept in this component alone: putting a row away cancels nothing, and after a remount the row
  // may be back.
  const [putAway, setPutAway] = useState<readonly string[]>([]);
  // Rows are numbered after this filter. With three rows and the first put away, the other two are
  // shown as 1 and 2.
  const shown = rows.filter(({ operationId }) => !putAway.includes(operationId));
  // An alert is reason enough to show the panel, because the button to check again comes with it.
  if (!target && shown.length === 0 && !alert) return null;

  return (
    <section className="qv-operations" aria-label={t('floating.retry.panelLabel')}>
      {alert && <p role="alert">{t(alert)}</p>}
      <div className="qv-operation-line">
        {(!isListed || alert) && (
          <Button size="small" onClick={recheck}>
            {t('floating.recovery.recheck')}
          </Button>
        )}
        {target && (
          <Button
            size="small"
            disabled={!canStart}
            onClick={() => setAskedRevision(target.revisionId)}
          >
            {t('floating.retry.title')}
          </Button>
        )}
      </div>
      {target && askedRevision === target.revisionId && (
        <div className="qv-operation">
          <p>{t('floating.retry.desc')}</p>
          <div className="qv-operation-line">
            <Button
              type="primary"
              size="small"
              disabled={!canStart}
              onClick={() => {
                // Closes the confirmation at once; how the try goes on is seen in its row.
                setAskedRevision(undefined);
                start(target);
              }}
            >
              {t('floating.retry.confirm')}
            </Button>
            <Button type="text" size="small" onClick={() => setAskedRevision(undefined)}>
              {t('floating.retry.notNow')}
            </Button>
          </div>
        </div>
      )}
      {shown.map(({ operationId, phase }, index) => (
        <div key={operationId} className="qv-operation">
          <div className="qv-operation-line">
            <span role="status">
              {t('floating.retry.rowTitle', { index: index + 1, phase: t(PHASES[phase]) })}
            </span>
            {isTerminal(phase) ? (
              <Button
                type="text"
                size="small"
                onClick={() => setPutAway([...putAway, operationId])}
              >
                {t('floating.retry.collapse')}
              </Button>
            ) : (
              <>
                <Button size="small" onClick={() => act(operationId, 'recover')}>
                  {t('floating.retry.viewResult')}
                </Button>
                <Button type="text" size="small" onClick={() => act(operationId, 'cancel')}>
                  {t('floating.retry.cancel')}
                </Button>
              </>
            )}
          </div>
          {phase === 'FAILED' && <p>{t('floating.retry.expiredHint')}</p>}
        </div>
      ))}
    </section>
  );
}
