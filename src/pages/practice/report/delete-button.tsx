/*
 * Deletes one practice once the user has confirmed it, then leads to the history page. `step`
 * drives the dialog: unset is closed, 'asking' is open, 'deleting' is open and busy. When the
 * server refuses, the dialog closes, an error is shown and the user stays on the report.
 */
import { App, Button } from 'antd';
import { useState } from 'react';
import { useNavigate } from 'react-router-dom';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';
import { dropUnsavedOf } from '../../frame/saved-text';
import { ConfirmDialog } from '../../frame/widgets/dialog';

export function DeleteButton({ sessionId }: { sessionId: string }) {
  const { message } = App.useApp();
  const navigate = useNavigate();
  const scope = useAsyncViewScope(`practice-report:${sessionId}`);
  const [step, setStep] = useState<'asking' | 'deleting'>();

  async function remove(): Promise<void> {
    const isWanted = scope.capture();
    setStep('deleting');
    // `allSettled` doesn't reject, so success and failure both go on below, told apart by
    // `status`.
    const [{ status }] = await Promise.allSettled([api.deletePracticeSession(sessionId)]);
    // This comes before the check on the view: the practice is gone even if the user has left the
    // page meanwhile.
    if (status === 'fulfilled') dropUnsavedOf(`interview ${sessionId}`);
    if (!isWanted()) return;
    setStep(undefined);
    if (status === 'rejected') return void message.error(t('practice.report.deleteFailed'));
    void message.success(t('history.deleted'));
    void navigate('/history');
  }

  return (
    <>
      <Button type="text" danger onClick={() => setStep('asking')}>
        {t('history.delete')}
      </Button>
      <ConfirmDialog
        open={step !== undefined}
        danger
        busy={step === 'deleting'}
        title={t('practice.report.deleteTitle')}
        confirmLabel={t('history.delete')}
        onConfirm={remove}
        onCancel={() => setStep(undefined)}
      >
        {t('practice.report.deleteContent')}
      </ConfirmDialog>
    </>
  );
}
