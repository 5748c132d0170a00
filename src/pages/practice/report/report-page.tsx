/*
 * Shows the report page of one practice in whatever state its report is. `PracticeReportPage`
 * creates and starts a `ReportWatch`, whose store says what was found; loading, missing and unread
 * practices are dealt with there. `FoundPractice` adds the user's list of practices, builds a view
 * from the reply and picks the body by status. The list also feeds the prefill for practising
 * again, so those buttons wait for it.
 */
import { useQuery } from '@tanstack/react-query';
import { App, Button } from 'antd';
import { type ReactNode, useEffect, useState } from 'react';
import { useNavigate, useParams } from 'react-router-dom';
import { useStore } from 'zustand';
import { at } from '#shared/api/call';
import type { InterviewRecord } from '#shared/api/interview';
import { practiceSubject } from '#shared/practice/config';
import { practicePrefillFromSession } from '#shared/practice/prefill';
import { isRunning, type PracticeReportReply } from '#shared/practice/records';
import { previousScoreDelta, reportFacts } from '#shared/practice/report-page';
import {
  buildReportView,
  isNoAnswerReport,
  type ReportView,
  type WeakSpot,
  weakSpot,
} from '#shared/practice/report-view';
import { practiceResultHeadline } from '#shared/practice/score-band';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { useSignedInId } from '../../frame/hooks/use-signed-in-id';
import { PerSignIn } from '../../frame/session/per-sign-in';
import { pageClock } from '../../frame/time/page-clock';
import { Card } from '../../frame/widgets/card';
import { EmptyView } from '../../frame/widgets/empty-view';
import { Page, PageHeader } from '../../frame/widgets/page';
import { PageLoadingView } from '../../frame/widgets/page-loading-view';
import { Tag } from '../../frame/widgets/tag';
import { DeleteButton } from './delete-button';
import { FailedReport } from './failed-report';
import { FullReport } from './full-report';
import { type FoundReport, ReportWatch } from './report-watch';
import './report.css';

/**
 * A practice further back than this has no row in the list, and the page does without one.
 */
const PRACTICES_LISTED = 50;

/** A weak spot is practised in a short session. */
const WEAK_SPOT_QUESTIONS = 3;

/**
 * The page below makes its watch once and wouldn't notice another `id`, so the practice is handed
 * to `PerSignIn` as its subject.
 */
export function PracticeReportRoute() {
  const { id = '' } = useParams();
  return (
    <PerSignIn subject={id}>
      <PracticeReportPage id={id} />
    </PerSignIn>
  );
}

function PracticeReportPage({ id }: { id: string }) {
  const { message } = App.useApp();
  const navigate = useNavigate();
  const userId = useSignedInId() ?? '';
  // Created by a function, so that later renders don't make further watches.
  const [watch] = useState(
    () => new ReportWatch(id, userId, pageClock, (text) => void message.error(text)),
  );
  // `start` returns the function that stops the watch, which React runs when the page closes.
  useEffect(() => watch.start(), [watch]);
  const found = useStore(watch.store, (state) => state.found);

  if (found === 'loading') return <PageLoadingView />;
  // The other values of `found` are strings, so an object means that session and reply are both
  // there.
  if (typeof found === 'object') return <FoundPractice watch={watch} found={found} />;
  const title = found === 'not found' ? 'notFound' : 'loadFailed';
  return (
    <EmptyView headingLevel={1} title={t(`practice.report.${title}`)}>
      {found === 'not read' && (
        <Button type="primary" onClick={() => watch.open()}>
          {t('common.retry')}
        </Button>
      )}
      <Button onClick={() => navigate('/practice')}>{t('practice.back')}</Button>
    </EmptyView>
  );
}

function FoundPractice({ watch, found }: { watch: ReportWatch; found: FoundReport }) {
  const navigate = useNavigate();
  const { regenerating, terminalNote } = useStore(watch.store);
  const rows = usePractices();
  const { session, reply } = found;
  // Undefined while the list is loading, and for a practice that isn't in it.
  const row = rows?.find(({ id }) => id === session.id);
  const view = viewOf(reply);
  const hasNoAnswers = isNoAnswerReport(reply.report);
  // A report without answers has nothing to be weak at, so it gets no weak spot even where a view
  // could be built.
  const weak = view && !hasNoAnswers ? weakSpot(view) : null;

  // Without `spot` the settings of this practice are taken over as they are; with it, the weak
  // spot's practice type goes into the prefill and the number of questions becomes 3.
  function practiceAgain(spot?: WeakSpot): void {
    const same = practicePrefillFromSession(session, row, spot?.practiceType);
    const prefill = spot ? { ...same, questionCount: WEAK_SPOT_QUESTIONS } : same;
    void navigate('/practice', { state: { prefill } });
  }
  // Left out while the practice runs, and disabled until the list has answered, because the
  // prefill draws on `row`.
  const againButton = (isNextStep: boolean): ReactNode =>
    !isRunning(session) && (
      <Button
        type={isNextStep ? 'primary' : 'default'}
        disabled={!rows}
        onClick={() => practiceAgain()}
      >
        {t('practice.report.again')}
      </Button>
    );

  // The order of the cases matters: a missing view means a failure only once 'NONE' and
  // 'GENERATING' have been dealt with.
  function body(): ReactNode {
    if (reply.status === 'NONE' && isRunning(session)) {
      return (
        <EmptyView mascot="acheng" title={t('practice.report.notFinished')}>
          <Button type="primary" onClick={() => navigate(at`/practice/session/${session.id}`)}>
            {t('practice.report.backToPractice')}
          </Button>
        </EmptyView>
      );
    }
    // 'NONE' after the end looks like waiting too, since the watch then orders the report by
    // itself.
    if (reply.status === 'NONE' || reply.status === 'GENERATING') {
      // Whoever has answered nothing was told that there won't be one. An answer may still be on its way.
      const hasAnswers =
        session.answered.some(({ status }) => status !== 'SKIPPED') ||
        reply.turns.some(({ answerText }) => answerText);
      return (
        <Card>
          <PageLoadingView
            label={t(hasAnswers ? 'practice.report.generatingLabel' : 'common.loading')}
          />
        </Card>
      );
    }
    // Reached when the report failed, or is 'READY' but can't be read.
    if (!view) {
      // Either note hides the button for asking again, and one from the server goes before this
      // one.
      const malformed = reply.status === 'READY' ? t('practice.reportError.malformed') : undefined;
      return (
        <FailedReport
          turns={reply.turns}
          note={terminalNote ?? malformed}
          regenerating={regenerating}
          onRegenerate={() => watch.askForReport(found)}
        />
      );
    }
    if (hasNoAnswers) {
      return (
        <Card>
          <EmptyView
            title={t('practice.report.noAnswerTitle')}
            text={t('practice.report.noAnswerDesc')}
          >
            {againButton(true)}
          </EmptyView>
        </Card>
      );
    }
    // The weak spot's button gets its handler only once `rows` is there; an empty list counts.
    return (
      <FullReport
        sessionId={session.id}
        view={view}
        headline={practiceResultHeadline(view.overall, reply)}
        listDelta={previousScoreDelta(rows, session.id, view.overall)}
        weak={weak}
        onPracticeWeak={rows && weak ? () => practiceAgain(weak) : undefined}
      />
    );
  }

  // The header's button is primary only if the page has no better next step: a report without
  // answers and the weak spot's card each bring a primary button of their own.
  return (
    <Page className="qv-report">
      <PageHeader
        back={{ label: t('practice.title'), onClick: () => navigate('/practice') }}
        title={practiceSubject(session) || t('practice.title')}
        tags={<Tag>{t('practice.report.title')}</Tag>}
        status={reportFacts(session, reply, row)}
        actions={
          <>
            <DeleteButton sessionId={session.id} />
            {againButton(!hasNoAnswers && !weak)}
          </>
        }
      />
      {body()}
    </Page>
  );
}

/** The user's latest practices; none until the list has answered. */
function usePractices(): InterviewRecord[] | undefined {
  const { data, isError } = useQuery({
    queryKey: ['account', 'practices'],
    queryFn: () => api.getInterviews(1, PRACTICES_LISTED, 'PRACTICE'),
    staleTime: 0,
  });
  // A list that fails counts as empty, so the buttons waiting for it become usable. Data from an
  // earlier answer is preferred to that.
  return data?.data ?? (isError ? [] : undefined);
}

/** None for a report that isn't ready, or can't be read. */
function viewOf(reply: PracticeReportReply): ReportView | undefined {
  // `buildReportView` may throw on a malformed report; the page then shows the failure view and
  // doesn't break while rendering.
  try {
    return reply.status === 'READY' ? buildReportView(reply) : undefined;
  } catch {
    return undefined;
  }
}
