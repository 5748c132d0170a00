import { CheckOutlined, ClockCircleOutlined, SwapOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import type { InterviewExpiredEvent } from '#shared/interview/live-state';
import { savedQuestionCount } from '#shared/interview/qa-round';
import { shouldPromptReview } from '#shared/interview/review-prompt';
import { takenOverCopySuffix } from '#shared/interview/takeover';
import { t } from '#shared/text/i18n';
import { answerEndQuestion, endInterview } from '../live/ending';
import { useLive, useLiveState } from '../live/live-context';
import { VeilDialog } from './veil-dialog';

const ICONS = { ended: <ClockCircleOutlined />, 'taken-over': <SwapOutlined /> };

/** An end can't be undone, so going on is what Enter and Escape do. */
export function EndQuestion() {
  const live = useLive();
  const question = useLiveState(({ endQuestion }) => endQuestion);
  const n = useLiveState(({ rounds }) => savedQuestionCount(rounds));
  if (!question) return null;
  const plainText = t(n > 0 ? 'floating.endConfirm.descCount' : 'floating.endConfirm.desc', { n });
  return (
    <VeilDialog
      layer="end"
      title={t(question.forClose ? 'floating.endConfirm.closeTitle' : 'floating.endConfirm.title')}
      buttons={
        <>
          <Button danger onClick={() => answerEndQuestion(live, true)}>
            {t('floating.endConfirm.end')}
          </Button>
          <Button type="primary" onClick={() => answerEndQuestion(live, false)}>
            {t('floating.endConfirm.continue')}
          </Button>
        </>
      }
    >
      {question.forClose ? t('floating.endConfirm.closeDesc') : plainText}
    </VeilDialog>
  );
}

/** The interview is over without the user's doing. The core closes the window once it is wound up. */
export function ExpiryDialog() {
  const live = useLive();
  const isExpired = useLiveState(({ interviewState }) => interviewState === 'expired');
  const expiry = useLiveState((state) => state.expiry);
  const qaCount = useLiveState(({ rounds }) => rounds.length);
  if (!isExpired) return null;
  const { text, leave, review } = wording(
    expiry,
    shouldPromptReview({ qaCount, hasReport: false }),
  );
  return (
    <VeilDialog
      layer="expiry"
      icon={expiry ? ICONS[expiry.reason] : <CheckOutlined />}
      title={t('floating.ended.title')}
      buttons={
        <>
          {leave && (
            <Button type={review ? 'default' : 'primary'} onClick={() => endInterview(live)}>
              {t(`floating.ended.${leave}`)}
            </Button>
          )}
          {review && (
            <Button type="primary" onClick={() => endInterview(live, { next: 'review' })}>
              {t(`floating.ended.${review}`)}
            </Button>
          )}
        </>
      }
    >
      {t(`floating.ended.${text}`)}
    </VeilDialog>
  );
}

function wording(expiry: InterviewExpiredEvent | undefined, reviewable: boolean) {
  if (expiry?.reason === 'taken-over')
    return { text: takenOverCopySuffix(expiry.byDeviceClass), leave: 'gotIt' } as const;
  if (expiry && reviewable)
    return { text: 'timeoutDescReview', leave: 'viewRecords', review: 'generateReview' } as const;
  if (expiry) return { text: 'timeoutDesc', leave: 'viewRecords' } as const;
  if (reviewable) return { text: 'descReview', review: 'endAndReview' } as const;
  return { text: 'desc', leave: 'end' } as const;
}
