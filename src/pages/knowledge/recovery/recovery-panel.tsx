/*
 * Shows the unresolved submissions held in the recovery store, in a section that can be folded. It
 * reads the snapshot that the store publishes, and sends the user's check and removal requests
 * back to the store through one deed, whose busy state is combined with the store's own checking
 * phase. The section unfolds by itself when something needs attention. After a check that had
 * something to ask about, it calls `onRefresh` so that the page reads its lists again.
 */
import { RightOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useEffect, useRef, useState } from 'react';
import type { ManagementAction } from '#shared/knowledge/management/journal';
import type {
  KnowledgeRecoveryItem,
  KnowledgeRecoverySnapshot,
} from '#shared/knowledge/management/recovery-runner';
import { type TextKey, t } from '#shared/text/i18n';
import { useLatest } from '../../frame/hooks/use-latest';
import { Card } from '../../frame/widgets/card';
import { Warning } from '../management/parts';
import { useDeed } from '../management/use-deed';
import { useKnowledgeRecoveryStore } from './recovery-store';
import './recovery.css';

const RECOVERY_ACTION_LABELS: Record<ManagementAction, TextKey> = {
  BASE: 'knowledge.intake.createBase',
  QA: 'knowledge.recovery.saveQa',
  FILE: 'knowledge.recovery.uploadFile',
  FACT: 'knowledge.recovery.confirmFact',
};

/**
 * The `Record` type makes a label compulsory for each state, so a state added to the union fails
 * type checking until it has a text here.
 */
const RECOVERY_ITEM_STATE_LABELS: Record<KnowledgeRecoveryItem['state'], TextKey> = {
  NOT_CHECKED: 'knowledge.recovery.pending',
  PENDING: 'knowledge.state.processing',
  UNKNOWN: 'knowledge.recovery.notReceived',
  ERROR: 'knowledge.recovery.failed',
};

/** The earlier submissions of which nobody knows yet whether they were saved. */
export function KnowledgeRecoveryPanel(props: { ownerId: string; onRefresh(): void }) {
  const { ownerId, snapshot, refresh, forget } = useKnowledgeRecoveryStore();
  const { items } = snapshot;
  const deed = useDeed('knowledge-recovery-panel');
  // A pass takes seconds, in which the page may have moved on to another base.
  const latest = useLatest(props);
  const [isOpen, setOpen] = useState(false);
  // Items still pending or not yet checked don't count. Only a stopped check, or an item that is
  // unknown or failed, opens the panel unasked.
  const needsAttention =
    snapshot.error !== null || items.some(({ state }) => state === 'UNKNOWN' || state === 'ERROR');
  // The effect reacts to the change of the flag, not to each snapshot. A user who folds the panel
  // keeps it folded until the flag has gone false and turned true again.
  useEffect(() => {
    if (needsAttention) setOpen(true);
  }, [needsAttention]);

  // What a pass has found on the server is missing in the lists until they are read again.
  const isChecking = snapshot.phase === 'CHECKING';
  // Remembers, without causing a render, that the running check had items at some point.
  const wasAsking = useRef(false);
  useEffect(() => {
    // `||=` keeps the mark once it is set. If a check starts with 2 items and settles both,
    // `items.length` falls to 0 before the end, and the lists must still be read again. A check
    // that had no items throughout causes no refresh.
    if (isChecking) wasAsking.current ||= items.length > 0;
    else if (wasAsking.current) {
      // Cleared before the callback, so one check leads to one refresh even if the effect runs
      // again when the number of items changes.
      wasAsking.current = false;
      latest().onRefresh();
    }
  }, [isChecking, items.length, latest]);
  // Hides a snapshot that belongs to another owner, or to nobody while the store is idle. It has
  // to stay below the hooks, which must run in the same order on each render.
  if (ownerId !== props.ownerId) return null;

  const isBusy = deed.busy || isChecking;
  // The success callback is empty because the results arrive through the store's snapshot.
  // Failures are shown from `deed.error`.
  const run = (work: () => Promise<void>): void => void deed.run(work, () => {});
  return (
    <section className="qv-recovery">
      <button
        type="button"
        className="qv-recovery-toggle"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        <RightOutlined aria-hidden rotate={isOpen ? 90 : 0} />
        {t('knowledge.recovery.title', { n: items.length })}
      </button>
      {isOpen && (
        <Card className="qv-knowledge-stack qv-knowledge-quiet">
          <div className="qv-knowledge-line">
            <p>{t('knowledge.recovery.desc')}</p>
            <Button data-end size="small" loading={isBusy} onClick={() => run(refresh)}>
              {t('knowledge.checkSaved')}
            </Button>
          </div>
          <Warning text={deed.error || stopText(snapshot)} />
          {items.length === 0 ? (
            <p>{t('knowledge.recovery.empty')}</p>
          ) : (
            <ul>
              {items.map(({ receipt, state }) => (
                <li key={receipt.operationId} className="qv-knowledge-line">
                  <div>
                    <p>
                      <strong>{t(RECOVERY_ACTION_LABELS[receipt.action])}</strong>
                      {` · ${t(RECOVERY_ITEM_STATE_LABELS[state])}`}
                    </p>
                    {t('knowledge.recovery.operationId')}
                    <code>{receipt.operationId}</code>
                  </div>
                  {(state === 'UNKNOWN' || state === 'PENDING') && (
                    <Button
                      data-end
                      size="small"
                      disabled={isBusy}
                      onClick={() => run(() => forget(receipt))}
                    >
                      {t('knowledge.recovery.confirmRemove')}
                    </Button>
                  )}
                </li>
              ))}
            </ul>
          )}
        </Card>
      )}
    </section>
  );
}

/**
 * Any error other than `JOURNAL` is told as an incomplete query, and no error gives an empty text
 * for the warning.
 */
function stopText({ error }: KnowledgeRecoverySnapshot): string {
  if (error === null) return '';
  return t(
    error === 'JOURNAL'
      ? 'knowledge.recovery.journalUnreadable'
      : 'knowledge.recovery.queryIncomplete',
  );
}
