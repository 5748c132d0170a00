import { Button, Tabs } from 'antd';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useLocation, useNavigate, useParams } from 'react-router-dom';
import type { InterviewRecord } from '#shared/api/interview';
import { shouldAskNoQuestionReason } from '#shared/interview/no-question-reason';
import { readInterviewEndRouteState, shouldPromptReview } from '#shared/interview/review-prompt';
import { t } from '#shared/text/i18n';
import { PostInterviewFeedbackHint } from '../../feedback/index';
import { useOpening } from '../../frame/hooks/use-opening';
import { PerSignIn } from '../../frame/session/per-sign-in';
import { EmptyView } from '../../frame/widgets/empty-view';
import { Page } from '../../frame/widgets/page';
import { PageLoadingView } from '../../frame/widgets/page-loading-view';
import { OperationRecoverySlot } from '../../knowledge/index';
import { CareerAskCard, InterviewRatingCard } from '../../practice/index';
import { ReviewPrompt, ReviewTab } from '../review/review-tab';
import { useReview } from '../review/use-review';
import { DetailHeader } from './detail-header';
import { NoQuestionReasonCard } from './no-question-card';
import { type QaFilter, QaList } from './qa-list';
import { type OpenInterview, useInterview } from './use-interview';
import './history-detail-page.css';

export function HistoryDetailPage() {
  const { id = '' } = useParams();
  // An interview may end while its page is open. Its end comes with a state, and is read afresh.
  const arrival = useOpening(useLocation().state ?? null).key;
  return (
    <PerSignIn subject={`${id}:${arrival}`}>
      <Visit id={id} />
    </PerSignIn>
  );
}

function Visit({ id }: { id: string }) {
  const navigate = useNavigate();
  const interview = useInterview(id);
  const { record, open } = interview;
  if (record === 'loading') return <PageLoadingView />;
  if (typeof record === 'object') return <Detail interview={interview} record={record} />;
  const title = record === 'missing' ? 'notFound' : 'loadFailed';
  return (
    <EmptyView headingLevel={1} title={t(`history.detail.${title}`)}>
      {record === 'failed' && (
        <Button type="primary" onClick={open}>
          {t('common.retry')}
        </Button>
      )}
      <Button onClick={() => navigate('/history')}>{t('history.detail.back')}</Button>
    </EmptyView>
  );
}

function Detail({ interview, record }: { interview: OpenInterview; record: InterviewRecord }) {
  const { id } = interview;
  const { mode, status, durationSeconds, report, qaRecords = [] } = record;
  const [tab, setTab] = useState('qa');
  const [filter, setFilter] = useState<QaFilter>('all');
  const { review, isFresh, generate, endCelebration } = useReview({
    record,
    showReport: interview.showReport,
    showReportTab: () => setTab('report'),
  });
  const questionCount = qaRecords.length;
  const lacksReview = shouldPromptReview({ mode, qaCount: questionCount, hasReport: !!report });

  useReviewWish(() => {
    if (report) setTab('report');
    else if (lacksReview) generate();
  });

  const questions = (
    <div className="qv-history-tab">
      {lacksReview && <ReviewPrompt review={review} onGenerate={generate} />}
      <QaList interview={interview} qaRecords={qaRecords} filter={filter} onFilter={setFilter} />
    </div>
  );
  const reviewed = (
    <div className="qv-history-tab">
      <ReviewTab record={record} review={review} isFresh={isFresh} onGenerate={generate} />
      {report && <CareerAskCard />}
    </div>
  );
  return (
    <Page className="qv-history-detail">
      <PostInterviewFeedbackHint />
      <DetailHeader record={record} onDelete={interview.remove} />
      {shouldAskNoQuestionReason({ status, questionCount, durationSeconds }) && (
        <NoQuestionReasonCard interviewId={id} />
      )}
      <OperationRecoverySlot interviewId={id} historical />
      <Tabs
        destroyOnHidden
        activeKey={tab}
        onChange={(chosen) => {
          setTab(chosen);
          endCelebration();
        }}
        items={[
          { key: 'qa', label: t('history.detail.tabQa'), children: questions },
          { key: 'report', label: t('history.detail.tabReport'), children: reviewed },
        ]}
      />
      {status !== 'IN_PROGRESS' && <InterviewRatingCard interviewId={id} kind="LIVE" />}
    </Page>
  );
}

/** Grants the wish with which an interview was ended, once: going back or reloading won't find it. */
function useReviewWish(grant: () => void): void {
  const { pathname, state } = useLocation();
  const navigate = useNavigate();
  const isGranted = useRef(false);
  const arrive = useEffectEvent(() => {
    if (isGranted.current || !readInterviewEndRouteState(state).startReview) return;
    isGranted.current = true;
    navigate(pathname, { replace: true });
    grant();
  });
  useEffect(() => arrive(), []);
}
