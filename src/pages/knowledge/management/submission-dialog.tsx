import { Button } from 'antd';
import { type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { t } from '#shared/text/i18n';
import { type ActionBlocker, ActionBlockers } from '../../frame/widgets/action-blockers';
import { Banner } from '../../frame/widgets/banner';
import { Dialog } from '../../frame/widgets/dialog';
import { LossQuestion, Warning } from './parts';
import { useReturnFocus } from './use-return-focus';
import type { Submission } from './use-submission';

interface SubmissionDialogProps {
  title: string;
  className?: string;
  submission: Omit<Submission<unknown>, 'change'>;
  submitLabel: string;
  submittedNote: string;
  /** Where the texts of the question before discarding stand. */
  discardTexts: 'knowledge.intake' | 'knowledge.factDialog';
  blockers: readonly ActionBlocker[];
  /** For what keeps the form from being sent without being among the blockers. */
  isHeld?: boolean;
  /** Stands above everything else. */
  lead?: ReactNode;
  onClose(): void;
  children: ReactNode;
}

/** The frame of a form that is sent once, and after that only asks whether it was saved. */
export function SubmissionDialog(props: SubmissionDialogProps) {
  const { submission, discardTexts, blockers, isHeld = false, onClose } = props;
  const { phase, busy, error } = submission;
  const isEditing = phase === 'editing';
  const [isAsking, setAsking] = useState(false);
  const blockersId = useId();
  const errorBox = useRef<HTMLDivElement>(null);
  useReturnFocus();
  useEffect(() => {
    if (!error) return;
    errorBox.current?.scrollIntoView({ block: 'nearest' });
    errorBox.current?.focus({ preventScroll: true });
  }, [error]);

  const requestClose = (): void => (submission.holdsUnsaved ? setAsking(true) : onClose());
  return (
    <Dialog
      open
      title={props.title}
      className={props.className ?? ''}
      busy={busy}
      onClose={requestClose}
      footer={
        <>
          <Button disabled={busy} onClick={requestClose}>
            {t(phase === 'submitted' ? 'knowledge.closeCheckLater' : 'common.cancel')}
          </Button>
          <Button
            type="primary"
            loading={busy}
            disabled={isEditing && (blockers.length > 0 || isHeld)}
            aria-describedby={isEditing && blockers.length > 0 ? blockersId : undefined}
            onClick={submission.proceed}
          >
            {isEditing ? props.submitLabel : t('knowledge.checkSaved')}
          </Button>
        </>
      }
    >
      <div className="qv-knowledge-stack">
        {props.lead}
        {error && (
          <div ref={errorBox} tabIndex={-1} className="qv-knowledge-error">
            <Warning text={error} />
          </div>
        )}
        {phase === 'submitted' && <Banner>{props.submittedNote}</Banner>}
        {props.children}
        {isEditing && <ActionBlockers id={blockersId} items={blockers} />}
      </div>
      {isAsking && (
        <LossQuestion
          title={t(`${discardTexts}.discardTitle`)}
          confirmLabel={t(`${discardTexts}.discardOk`)}
          cancelLabel={t(`${discardTexts}.continue`)}
          onConfirm={onClose}
          onCancel={() => setAsking(false)}
        >
          {t(`${discardTexts}.discardContent`)}
        </LossQuestion>
      )}
    </Dialog>
  );
}
