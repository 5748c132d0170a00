/*
 * Asks the server whether an interview is to be rated, and sends the user's verdict on it. The
 * hook keeps what the server said, what the user has answered here and whether a verdict is under
 * way. `give` passes a verdict to `send`, which writes it to the server first and then moves the
 * dismissal streak in the feedback drawer's store. What comes back changes the view only while its
 * request is still wanted.
 */
import { App } from 'antd';
import { useEffect, useState } from 'react';
import { nextDismissStreak, type RatingSubmission } from '#shared/feedback/rating';
import { errorMessageOr } from '#shared/text/error-message';
import { t } from '#shared/text/i18n';
import { useFeedbackDrawerStore } from '../../feedback/index';
import { api } from '../../frame/api/api';
import { writeInTurn } from '../../frame/api/write-in-turn';
import { core, tryCore } from '../../frame/bridge';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';
import { forgetFormsOf } from '../../frame/session/kept-forms';

export type Verdict = Pick<RatingSubmission, 'rating' | 'reasons' | 'comment'>;

/** Whether the server wants an interview rated, and the way to rate it. */
export function useRating(interviewId: string) {
  const { message } = App.useApp();
  const scope = useAsyncViewScope(`rating:${interviewId}`);
  const [serverState, setServerState] = useState<string>();
  const [answered, setAnswered] = useState<'thanks' | 'hidden'>();
  const [busy, setBusy] = useState(false);

  useEffect(() => {
    const isWanted = scope.begin('state');
    // A read that fails ends in 'DONE', the state of an interview already rated, and shows no
    // error.
    api.getInterviewRating(interviewId).then(
      (reply) => {
        if (!isWanted()) return;
        setServerState(reply?.state);
        // The server has the comment, whatever became of its reply.
        if (reply?.state === 'DONE') forgetFormsOf(`rating ${interviewId}`);
      },
      () => isWanted() && setServerState('DONE'),
    );
  }, [scope, interviewId]);

  /** Gives whether the server has it. */
  async function give(verdict: Verdict): Promise<boolean> {
    const isWanted = scope.begin('rate');
    const isDismissal = verdict.rating === 'DISMISSED';
    // A dismissal hides at once, before the server has it, and stays hidden when sending fails;
    // only the returned false tells of that.
    if (isDismissal) setAnswered('hidden');
    setBusy(true);
    try {
      await send(interviewId, verdict);
      if (isWanted() && !isDismissal) setAnswered('thanks');
      return true;
    } catch (error) {
      const text = errorMessageOr(error, t('feedback.rating.submitFailed'));
      if (isWanted() && !isDismissal) void message.error(text);
      return false;
    } finally {
      if (isWanted()) setBusy(false);
    }
  }
  return { serverState, answered, busy, give };
}

async function send(interviewId: string, verdict: Verdict): Promise<void> {
  const appVersion = await tryCore('app:version');
  // Spreading a falsy value adds nothing, so an empty or 'unknown' version leaves the field out.
  const body = {
    ...verdict,
    ...(appVersion && appVersion !== 'unknown' && { appVersion }),
    platform: core().platform,
  };
  // A refused write throws here, so the streak below moves only for a rating that the server took.
  await writeInTurn(`rating ${interviewId}`, () => api.rateInterview(interviewId, body));
  const { ratingStreak, setRatingStreak } = useFeedbackDrawerStore.getState();
  setRatingStreak(nextDismissStreak(ratingStreak, verdict.rating));
}
