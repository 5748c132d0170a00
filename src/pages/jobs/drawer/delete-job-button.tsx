/*
 * Deletes a job after a confirmation, going from idle to asking to deleting and back.
 */
import { App, Button } from 'antd';
import { useState } from 'react';
import { jobTargetErrorText } from '#shared/jobs/errors';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { notifyJobTargetsChanged } from '../../frame/hooks/job-target-refresh';
import { dropUnsavedOf } from '../../frame/saved-text';
import { ConfirmDialog } from '../../frame/widgets/dialog';

export function DeleteJobButton({ jobId, onDeleted }: { jobId: string; onDeleted: () => void }) {
  const { message } = App.useApp();
  const [step, setStep] = useState<'idle' | 'asking' | 'deleting'>('idle');

  async function remove(): Promise<void> {
    setStep('deleting');
    try {
      await api.deleteJobTarget(jobId);
      // The key is the one under which changes to this job are queued. Left in place, a text that
      // couldn't be saved might be sent again for a job that is gone.
      dropUnsavedOf(`job ${jobId}`);
      message.success(t('jobs.deleted'));
      // Lets the lists that follow job changes read anew, before the caller hears of the deletion.
      notifyJobTargetsChanged();
      onDeleted();
    } catch (error) {
      message.error(jobTargetErrorText(error, t('jobs.deleteFailed')));
    }
    // Reached after a failure too: the dialog closes, the message stays, and the button can be
    // pressed again.
    setStep('idle');
  }

  return (
    <div>
      <Button danger onClick={() => setStep('asking')}>
        {t('jobs.record.delete')}
      </Button>
      <ConfirmDialog
        open={step !== 'idle'}
        busy={step === 'deleting'}
        danger
        title={t('jobs.detail.deleteTitle')}
        confirmLabel={t('jobs.delete')}
        onConfirm={() => void remove()}
        onCancel={() => setStep('idle')}
      >
        {t('jobs.detail.deleteContent')}
      </ConfirmDialog>
    </div>
  );
}
