import { useState } from 'react';
import { t } from '#shared/text/i18n';
import { ConfirmDialog } from '../frame/widgets/dialog';

interface DeleteDialogProps {
  open: boolean;
  title: string;
  /** Says by itself how it went. */
  onDelete(): Promise<void>;
  onClose(): void;
}

/** Asks before interviews are deleted, and stays until they are. */
export function DeleteDialog({ onDelete, onClose, ...dialog }: DeleteDialogProps) {
  const [busy, setBusy] = useState(false);

  async function confirm(): Promise<void> {
    setBusy(true);
    await onDelete();
    setBusy(false);
    onClose();
  }

  return (
    <ConfirmDialog
      {...dialog}
      danger
      busy={busy}
      confirmLabel={t('history.delete')}
      onConfirm={confirm}
      onCancel={onClose}
    >
      {t('history.deleteContent')}
    </ConfirmDialog>
  );
}
