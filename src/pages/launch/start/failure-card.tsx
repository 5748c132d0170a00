import { Button } from 'antd';
import { useEffect, useState } from 'react';
import { conflictCopyKey } from '#shared/interview/conflict';
import {
  conflictStartedText,
  failureActionLabel,
  failureCardCopy,
  type StartFailureAction,
  type StartFailureCardModel,
} from '#shared/launch/start-failure-card';
import { t } from '#shared/text/i18n';
import { every } from '#shared/time/clock';
import { pageClock } from '../../frame/time/page-clock';
import { Banner } from '../../frame/widgets/banner';
import { Dialog } from '../../frame/widgets/dialog';
import { Note } from '../../frame/widgets/note';
import { PermissionHelpLink } from '../../frame/widgets/permission-help-link';

interface StartFailureCardProps {
  card: StartFailureCardModel;
  onAction(action: StartFailureAction): void;
  onClose(): void;
}

export function StartFailureCard(props: StartFailureCardProps) {
  return props.card.kind === 'elsewhere' ? (
    <StartConflictDialog {...props} />
  ) : (
    <StartFailurePanel {...props} />
  );
}

/** Ending a session elsewhere is a decision, so it gets a dialog. */
function StartConflictDialog({ card, onAction, onClose }: StartFailureCardProps) {
  const { title, description } = failureCardCopy(card);
  const started = conflictStartedText(card.conflict, pageClock.now());
  return (
    <Dialog open width={440} title={title} onClose={onClose}>
      <div
        className="qv-start-conflict"
        role="alertdialog"
        aria-label={title}
        data-start-failure={card.kind}
        data-conflict={conflictCopyKey(card.conflict)}
      >
        {description}
        {started && <Note>{started}</Note>}
        <div className="qv-start-actions">
          <Actions card={card} onAction={onAction} />
        </div>
      </div>
    </Dialog>
  );
}

function StartFailurePanel({ card, onAction, onClose }: StartFailureCardProps) {
  const { title, description } = failureCardCopy(card);
  return (
    <Banner
      className="qv-start-failure"
      tone="error"
      title={title}
      data-start-failure={card.kind}
      onClose={onClose}
      closeLabel={t('interview.startFailure.close')}
    >
      {description}
      {/* A screen reader would repeat the alert with every second of the countdown. */}
      <div className="qv-start-actions" aria-live="off">
        <Actions card={card} onAction={onAction} />
        {card.kind === 'audio' && <PermissionHelpLink />}
      </div>
    </Banner>
  );
}

function Actions({ card, onAction }: Omit<StartFailureCardProps, 'onClose'>) {
  const { primary, secondary } = card;
  const seconds = useCooldownSeconds(card.cooldownSeconds);
  return (
    <>
      <Button type="primary" disabled={seconds > 0} onClick={() => onAction(primary)}>
        {seconds > 0
          ? t('interview.startFailure.action.retryIn', { s: seconds })
          : failureActionLabel(primary)}
      </Button>
      {secondary && (
        <Button onClick={() => onAction(secondary)}>{failureActionLabel(secondary)}</Button>
      )}
    </>
  );
}

function useCooldownSeconds(total = 0): number {
  const [left, setLeft] = useState(total);
  const isCounting = left > 0;
  useEffect(() => {
    if (isCounting)
      return every(pageClock, 1000, () => setLeft((seconds) => Math.max(0, seconds - 1)));
  }, [isCounting]);
  return left;
}
