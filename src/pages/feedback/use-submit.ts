import { App } from 'antd';
import { create } from 'zustand';
import { isLostReply } from '#shared/api/failure';
import { sendUntilAnswered } from '#shared/api/repeat';
import type { FeedbackPayload } from '#shared/feedback/draft';
import { errorMessageOr } from '#shared/text/error-message';
import { t } from '#shared/text/i18n';
import { api } from '../frame/api/api';
import { pageClock } from '../frame/time/page-clock';

/** The server's clock and this computer's may differ by so much. */
const CLOCKS_APART_MS = 600_000;

interface Sending {
  isSending: boolean;
  /** The last one whose reply was lost. */
  unsure?: { readonly body: FeedbackPayload; readonly sinceMs: number } | undefined;
}

/** Whichever form it began in: the drawer may be closed and opened meanwhile. */
const useSending = create<Sending>(() => ({ isSending: false }));

/** Sends a feedback, tells how that went, and gives whether the server has it. */
export function useSubmit() {
  const { message } = App.useApp();
  const { isSending } = useSending();

  async function submit(body: FeedbackPayload): Promise<boolean> {
    if (useSending.getState().isSending) return false;
    useSending.setState({ isSending: true });
    try {
      await sendOnce(body);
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
async function sendOnce(body: FeedbackPayload): Promise<void> {
  const { unsure } = useSending.getState();
  const isRepeat = unsure !== undefined && isSame(unsure.body, body);
  const sinceMs = isRepeat ? unsure.sinceMs : pageClock.now();
  if (isRepeat && (await hasArrived(body, sinceMs))) return;
  try {
    await api.createFeedback(body);
  } catch (error) {
    if (!isLostReply(error)) throw error;
    useSending.setState({ unsure: { body, sinceMs } });
    if (!(await hasArrived(body, sinceMs))) throw error;
  }
}

/** As far as the list can be read. */
async function hasArrived(body: FeedbackPayload, sinceMs: number): Promise<boolean> {
  const mine = await sendUntilAnswered(pageClock, api.getMyFeedbacks).catch(() => []);
  return mine.some(
    (one) => isSame(one, body) && Date.parse(one.createdAt) > sinceMs - CLOCKS_APART_MS,
  );
}

function isSame(one: { type: string; content: string }, other: FeedbackPayload): boolean {
  return one.type === other.type && one.content.trim() === other.content.trim();
}
