import { App } from 'antd';
import { useEffect, useEffectEvent, useState } from 'react';
import type { InterviewRecord, InterviewReport } from '#shared/api/interview';
import { t } from '#shared/text/i18n';
import { reviewDesk, useReviewState } from './reviews';

interface ReviewPage {
  record: InterviewRecord;
  showReport(report: InterviewReport): void;
  showReportTab(): void;
}

/** The review of an open interview: what has been done about it, and the page's part in that. */
export function useReview({ record, showReport, showReportTab }: ReviewPage) {
  const { message } = App.useApp();
  const [desk] = useState(() => reviewDesk(record.id));
  const review = useReviewState(desk);
  const [isFresh, setFresh] = useState(false);

  const arrive = useEffectEvent((report: InterviewReport) => {
    desk.forget();
    // It came while nobody looked, and the record has been read since.
    if (record.report) return;
    showReport(report);
    showReportTab();
    setFresh(true);
    message.success(t('history.detail.reviewDone'));
  });
  useEffect(() => {
    if (review.kind === 'arrived') arrive(review.report);
  }, [review]);
  useEffect(() => desk.forget, [desk]);

  return {
    review,
    isFresh,
    generate(): void {
      showReportTab();
      desk.generate();
    },
    endCelebration: (): void => setFresh(false),
  };
}
