/*
 * Asks for confirmation before something is deleted and reports the answer through its callbacks.
 */
import { t } from '#shared/text/i18n';
import { LossQuestion } from '../management/parts';

interface DeleteQuestionProps {
  title: string;
  onDelete(): void;
  /** Follows either answer. */
  onClose(): void;
}

export function DeleteQuestion({ title, onDelete, onClose }: DeleteQuestionProps) {
  return (
    <LossQuestion
      title={title}
      confirmLabel={t('knowledge.page.deleteOk')}
      onConfirm={() => {
        // The question closes first and doesn't wait for the deletion to finish.
        onClose();
        onDelete();
      }}
      onCancel={onClose}
    >
      {t('knowledge.page.deleteContent')}
    </LossQuestion>
  );
}
