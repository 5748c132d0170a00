import { App } from 'antd';
import { useEffect, useEffectEvent, useState } from 'react';
import type { InterviewRecord } from '#shared/api/interview';
import {
  afterTooFast,
  REVIEW_TOO_FAST_COOLDOWN_MS,
  reviewFailureInputFrom,
  reviewFailureReasonFor,
  type ShownReviewFailure,
  startReviewPoll,
} from '#shared/interview/review-failure';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { pageClock } from '../../frame/time/page-clock';
import type { OpenInterview } from '../detail/use-interview';

/** What this visit has done about a review. Whether there is one, the record says. */
export type Review =
  | { kind: 'idle' }
  | { kind: 'generating' }
  /** `before` was on screen when the failed request began. */
  | { kind: 'failed'; failure: ShownReviewFailure; before?: ShownReviewFailure | undefined }
  | { kind: 'just-generated' };

const IDLE: Review = { kind: 'idle' };

export function useReview({ id, scope, read, show }: OpenInterview, showReportTab: () => void) {
  const { message } = App.useApp();
  const [review, setReview] = useState(IDLE);
  const failure = review.kind === 'failed' ? review.failure : undefined;
  const reason = failure?.reason;

  function announce(): void {
    setReview({ kind: 'just-generated' });
    showReportTab();
    message.success(t('history.detail.reviewDone'));
  }

  async function generateReview(): Promise<void> {
    const isWanted = scope.begin('report');
    setReview({ kind: 'generating' });
    showReportTab();
    try {
      await api.evaluateInterview(id);
      if (!isWanted()) return;
      const fresh = await read();
      if (!isWanted()) return;
      if (fresh) announce();
      else setReview(IDLE);
    } catch (error) {
      if (!isWanted()) return;
      const reason = reviewFailureReasonFor(reviewFailureInputFrom(error, navigator.onLine));
      setReview({ kind: 'failed', failure: { reason, pollDone: false }, before: failure });
    }
  }

  const waitForReport = useEffectEvent(() => {
    let latest: InterviewRecord | undefined;
    return startReviewPoll({
      clock: pageClock,
      async hasReport() {
        latest = await api.getInterview(id);
        return Boolean(latest.report);
      },
      onReport() {
        show(latest);
        announce();
      },
      onGiveUp: () => setReview({ kind: 'failed', failure: { reason: 'still', pollDone: true } }),
    });
  });
  useEffect(() => (reason === 'still' ? waitForReport() : undefined), [reason]);

  useEffect(() => {
    if (review.kind !== 'failed' || review.failure.reason !== 'too-fast') return;
    const coolDown = pageClock.setTimeout(
      () => setReview({ kind: 'failed', failure: afterTooFast(review.before) }),
      REVIEW_TOO_FAST_COOLDOWN_MS,
    );
    return () => pageClock.clearTimeout(coolDown);
  }, [review]);

  return {
    review,
    generate: (): void => void generateReview(),
    endCelebration: (): void => setReview((now) => (now.kind === 'just-generated' ? IDLE : now)),
  };
}
