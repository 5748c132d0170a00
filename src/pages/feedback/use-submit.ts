import { App } from 'antd';
import type { FeedbackPayload } from '#shared/feedback/draft';
import { t } from '#shared/text/i18n';
import { api } from '../frame/api/api';
import { useRequest } from './use-request';

export function useSubmit(onSubmitted: () => void) {
  const { message } = App.useApp();
  const { isBusy, run } = useRequest('feedback.submitFailed');
  const submit = (body: FeedbackPayload) =>
    run(async () => {
      await api.createFeedback(body);
      message.success(t('feedback.thanks'));
      onSubmitted();
    });
  return { isSubmitting: isBusy, submit };
}
