import { type ComponentProps, type ReactNode, useState } from 'react';
import { t } from '#shared/text/i18n';
import { useUnsavedForm } from '../frame/before-quit';
import { ConfirmDialog } from '../frame/widgets/dialog';

interface Guarded {
  open: boolean;
  /** Closing now would lose something. */
  holdsUnsaved: boolean;
  onClose: () => void;
}

/**
 * For a dialog that is filled in. Whatever closes it calls `requestClose`, which asks first if
 * something would be lost; the question belongs among the dialog's children.
 */
export function useDiscardQuestion({ open, holdsUnsaved, onClose }: Guarded): {
  requestClose: () => void;
  question: ReactNode;
} {
  const [isAsking, setAsking] = useState(false);
  useUnsavedForm(open && holdsUnsaved);
  return {
    requestClose: () => (holdsUnsaved ? setAsking(true) : onClose()),
    question: (
      <DiscardQuestion
        open={open && isAsking}
        onConfirm={onClose}
        onCancel={() => setAsking(false)}
      />
    ),
  };
}

export function DiscardQuestion(
  props: Pick<ComponentProps<typeof ConfirmDialog>, 'open' | 'onConfirm' | 'onCancel'>,
) {
  return (
    <ConfirmDialog
      danger
      focusCancel
      title={t('schedule.form.discardTitle')}
      confirmLabel={t('schedule.form.discard')}
      cancelLabel={t('schedule.form.keepTyping')}
      {...props}
    >
      {t('schedule.form.discardContent')}
    </ConfirmDialog>
  );
}
