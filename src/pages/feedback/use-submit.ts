import { App } from 'antd';
import { create } from 'zustand';
import type { FeedbackPayload } from '#shared/feedback/draft';
import type { FeedbackItem } from '#shared/feedback/records';
import { errorMessageOr } from '#shared/text/error-message';
import { t } from '#shared/text/i18n';
import { api } from '../frame/api/api';
import { doOnce } from '../frame/api/do-once';
import { pageClock } from '../frame/time/page-clock';

/** The last try may be half an hour ago, and the server's clock may differ from this computer's. */
const RECENT_MS = 3_600_000;

/** Whichever form it began in: the drawer may be closed and opened meanwhile. */
const useSending = create(() => ({ isSending: false }));

/** Sends a feedback, tells how that went, and gives whether the server has it. */
export function useSubmit() {
  const { message } = App.useApp();
  const { isSending } = useSending();

  async function submit(body: FeedbackPayload): Promise<boolean> {
    if (useSending.getState().isSending) return false;
    useSending.setState({ isSending: true });
    try {
      await send(body);
      message.success(t('feedback.thanks'));
      return true;
    } catch (error) {
      message.error(errorMessageOr(error, t('feedback.submitFailed')));
      return false;
    } finally {
      useSending.setState({ isSending: false });
    }
  }
  return { isSubmitting: isSending, submit };
}

/** After a lost reply it may be there already, and would be read twice. */
function send(body: FeedbackPayload): Promise<unknown> {
  const { type, content, screenshots } = body;
  const isIt = (one: FeedbackItem): boolean =>
    one.type === type &&
    one.content.trim() === content.trim() &&
    Date.parse(one.createdAt) > pageClock.now() - RECENT_MS;
  return doOnce<unknown>(
    { type, content, pictures: screenshots?.length },
    () => api.createFeedback(body),
    async () => (await api.getMyFeedbacks()).find(isIt),
  );
}
