import { App } from 'antd';
import { create } from 'zustand';
import { sendOnce } from '#shared/api/repeat';
import type { FeedbackPayload } from '#shared/feedback/draft';
import { errorMessageOr } from '#shared/text/error-message';
import { t } from '#shared/text/i18n';
import { api } from '../frame/api/api';
import { pageClock } from '../frame/time/page-clock';

/** The server's clock and this computer's may differ by so much. */
const CLOCKS_APART_MS = 600_000;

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
  const sinceMs = pageClock.now() - CLOCKS_APART_MS;
  return sendOnce<unknown>(
    pageClock,
    () => api.createFeedback(body),
    async () =>
      (await api.getMyFeedbacks()).find(
        (one) =>
          one.type === body.type &&
          one.content.trim() === body.content.trim() &&
          Date.parse(one.createdAt) > sinceMs,
      ),
    `feedback ${JSON.stringify(body)}`,
  );
}
