/*
 * Shows where the review of an interview stands, both as a prompt above the questions and as the
 * content of the review tab. The tab goes by the record first and the review state second: report,
 * generating, failed, or not asked for yet. Starting or repeating a review is left to the caller
 * through onGenerate. The states without a report are all laid out by Notice.
 */
import {
  ClockCircleOutlined,
  DisconnectOutlined,
  ExclamationCircleOutlined,
  FileTextOutlined,
  LoadingOutlined,
  LockOutlined,
  ReloadOutlined,
} from '@ant-design/icons';
import { Button } from 'antd';
import type { ComponentProps, ReactNode } from 'react';
import { useNavigate } from 'react-router-dom';
import type { InterviewRecord } from '#shared/api/interview';
import {
  type ReviewFailureReason,
  reviewFailureAction,
  type ShownReviewFailure,
} from '#shared/interview/review-failure';
import { t } from '#shared/text/i18n';
import { Card } from '../../frame/widgets/card';
import type { Tone } from '../../frame/widgets/tone';
import { ReviewReport, ScoreCardBones } from './review-report';
import { isReviewUnderWay, type Review } from './reviews';
import './review.css';

/**
 * title and text are the middle parts of text keys: 'again' gives reviewFailedTitle with
 * reviewAgainDesc. The const assertion keeps them as literals, so the composed keys stay exact
 * types, and satisfies demands an entry for each failure reason.
 */
const FAILURES = {
  network: { title: 'Network', text: 'Network', Icon: DisconnectOutlined, tone: 'error' },
  still: { title: 'Still', text: 'Still', Icon: ClockCircleOutlined, tone: 'info' },
  again: { title: 'Failed', text: 'Again', Icon: ReloadOutlined, tone: 'error' },
  'too-fast': { title: 'TooFast', text: 'TooFast', Icon: ClockCircleOutlined, tone: 'neutral' },
  auth: { title: 'Auth', text: 'Auth', Icon: LockOutlined, tone: 'error' },
  failed: { title: 'Failed', text: 'Failed', Icon: ExclamationCircleOutlined, tone: 'error' },
} as const satisfies Record<ReviewFailureReason, object>;

interface ReviewProps {
  review: Review;
  onGenerate(): void;
}

/** Above the questions of an interview that has no review yet. */
export function ReviewPrompt({ review, onGenerate }: ReviewProps) {
  const isUnderWay = isReviewUnderWay(review);
  // A review can be under way without being in the generating state, and then gets the Still
  // texts. Everything that is not under way gets the Prompt ones.
  const step = review.kind === 'generating' ? 'Generating' : isUnderWay ? 'Still' : 'Prompt';
  // The button is disabled while a review is under way, so onGenerate cannot be called a second
  // time from here.
  return (
    <Card variant="next">
      <Notice
        title={t(`history.detail.review${step}Title`)}
        text={t(`history.detail.review${step}Desc`)}
      >
        <Button type="primary" disabled={isUnderWay} onClick={onGenerate}>
          {t(isUnderWay ? 'history.report.generating' : 'history.report.generate')}
        </Button>
      </Notice>
    </Card>
  );
}

interface ReviewTabProps extends ReviewProps {
  record: InterviewRecord;
  /** The review came on this visit. */
  isFresh: boolean;
}

/**
 * The order of the checks matters: a report that is there wins over any review state, so an
 * earlier failure cannot cover it.
 */
export function ReviewTab({ record, review, isFresh, onGenerate }: ReviewTabProps) {
  const { report, qaRecords = [] } = record;
  if (report) return <ReviewReport report={report} isFresh={isFresh} />;
  if (review.kind === 'generating') return <ReviewGeneratingCard />;
  if (review.kind === 'failed') {
    // Keyed by reason, so a different failure mounts a new card instead of changing the old one in
    // place.
    return (
      <ReviewFailureCard key={review.failure.reason} {...review.failure} onRetry={onGenerate} />
    );
  }
  // Without recorded questions there is nothing to review: the button is disabled and its label
  // says why.
  const hasQuestions = qaRecords.length > 0;
  return (
    <Card>
      <Notice icon={<FileTextOutlined />} title={t('history.report.emptyDesc')}>
        <Button type="primary" disabled={!hasQuestions} onClick={onGenerate}>
          {t(hasQuestions ? 'history.report.generate' : 'history.detail.noQa')}
        </Button>
      </Notice>
    </Card>
  );
}

/**
 * The notice carries the status role for screen readers, as the bones below it are hidden from
 * them.
 */
function ReviewGeneratingCard() {
  return (
    <Card>
      <Notice
        role="status"
        icon={<LoadingOutlined />}
        title={t('history.detail.reviewGeneratingTitle')}
        text={t('history.detail.reviewGeneratingDesc')}
      />
      <ScoreCardBones />
    </Card>
  );
}

function ReviewFailureCard({
  reason,
  pollDone,
  onRetry,
}: ShownReviewFailure & { onRetry(): void }) {
  const navigate = useNavigate();
  // Icon keeps its capital because JSX would read a lower-case name as an HTML tag.
  const { title, text, Icon, tone } = FAILURES[reason];
  const action = reviewFailureAction(reason);
  // Only failures with the error tone interrupt as an alert; the others are a polite status. The
  // retry button comes at once for 'retry', but for 'wait' only when pollDone is set, so until
  // then that card has no button. For 'too-fast' the button, if shown, stays disabled.
  return (
    <Card>
      <Notice
        role={tone === 'error' ? 'alert' : 'status'}
        icon={<Icon />}
        tone={tone}
        title={t(`history.detail.review${title}Title`)}
        text={t(`history.detail.review${text}Desc`)}
      >
        {action === 'relogin' && (
          <Button type="primary" onClick={() => navigate('/login')}>
            {t('history.detail.reviewRelogin')}
          </Button>
        )}
        {(action === 'retry' || (action === 'wait' && pollDone)) && (
          <Button type="primary" disabled={reason === 'too-fast'} onClick={onRetry}>
            {t('history.detail.reviewRetry')}
          </Button>
        )}
      </Notice>
    </Card>
  );
}

interface NoticeProps extends Pick<ComponentProps<'div'>, 'role' | 'children'> {
  icon?: ReactNode;
  /**
   * Colours the icon only, so it has no effect on a notice without one.
   */
  tone?: Tone;
  title: string;
  text?: string;
}

/**
 * What is left in spoken, such as the role, goes onto the outer div, so that title, text and
 * buttons are all inside the announced region.
 */
function Notice({ icon, tone = 'info', title, text, children, ...spoken }: NoticeProps) {
  return (
    <div className="qv-review-notice" {...spoken}>
      {icon && (
        <span className="qv-review-notice-icon" data-tone={tone} aria-hidden>
          {icon}
        </span>
      )}
      <div>
        <h2>{title}</h2>
        {text && <p>{text}</p>}
      </div>
      {children}
    </div>
  );
}
