import { Button } from 'antd';
import { type ReactNode, useEffect, useId, useRef } from 'react';
import { t } from '#shared/text/i18n';
import { type ActionBlocker, ActionBlockers } from '../../frame/widgets/action-blockers';
import { Banner } from '../../frame/widgets/banner';
import { Dialog } from '../../frame/widgets/dialog';
import { useDiscardQuestion } from '../../frame/widgets/discard-question';
import { Warning } from './parts';
import type { Submission } from './use-submission';

interface SubmissionDialogProps {
  title: string;
  className?: string;
  submission: Omit<Submission<unknown>, 'change'>;
  submitLabel: string;
  submittedNote: string;
  /** The group of texts that asks whether to discard what was written. */
  discardTexts: 'knowledge.intake' | 'knowledge.factDialog';
  blockers: readonly ActionBlocker[];
  /** The form can't be sent now, for a reason that isn't listed among the blockers. */
  isHeld?: boolean;
  /** Sending may take minutes, and closing the dialog calls it off. */
  isLongSend?: boolean;
  /** Shown above the form and its messages. */
  lead?: ReactNode;
  onClose(): void;
  children: ReactNode;
}

/**
 * A dialog around a form that is saved once. While it isn't known whether it was, its button doesn't
 * send the form but asks the server.
 */
export function SubmissionDialog(props: SubmissionDialogProps) {
  const { submission, discardTexts, blockers, isHeld = false, onClose } = props;
  const { phase, busy, error } = submission;
  const isEditing = phase === 'editing';
  const isHeldOpen = busy && !(phase === 'sending' && props.isLongSend);
  const blockersId = useId();
  const errorBox = useRef<HTMLDivElement>(null);
  const { requestClose, questions } = useDiscardQuestion({
    holdsUnsaved: submission.holdsUnsaved,
    words: {
      title: t(`${discardTexts}.discardTitle`),
      children: t(`${discardTexts}.discardContent`),
      confirmLabel: t(`${discardTexts}.discardOk`),
      cancelLabel: t(`${discardTexts}.continue`),
    },
    onClose,
  });
  useEffect(() => {
    if (!error) return;
    errorBox.current?.scrollIntoView({ block: 'nearest' });
    errorBox.current?.focus({ preventScroll: true });
  }, [error]);

  return (
    <Dialog
      open
      title={props.title}
      className={props.className ?? ''}
      busy={isHeldOpen}
      onClose={requestClose}
      footer={
        <>
          <Button disabled={isHeldOpen} onClick={requestClose}>
            {t(phase === 'submitted' ? 'knowledge.closeCheckLater' : 'common.cancel')}
          </Button>
          <Button
            type="primary"
            loading={busy}
            disabled={isEditing && (blockers.length > 0 || isHeld)}
            aria-describedby={isEditing && blockers.length > 0 ? blockersId : undefined}
            onClick={submission.proceed}
          >
            {phase === 'submitted' ? t('knowledge.checkSaved') : props.submitLabel}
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
      {questions}
    </Dialog>
  );
}
