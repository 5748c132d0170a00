import type { ComponentProps } from 'react';
import { t } from '#shared/text/i18n';
import { ConfirmDialog } from './dialog';

type DiscardQuestionProps = Pick<
  ComponentProps<typeof ConfirmDialog>,
  'open' | 'onConfirm' | 'onCancel'
>;

/** Whether a filled form may be lost. */
export function DiscardQuestion(props: DiscardQuestionProps) {
  return (
    <ConfirmDialog
      danger
      focusCancel
      title={t('common.discard.title')}
      confirmLabel={t('common.discard.confirm')}
      cancelLabel={t('common.discard.keepTyping')}
      {...props}
    >
      {t('common.discard.content')}
    </ConfirmDialog>
  );
}
