/*
 * Draws the screens for a practice that couldn't be opened and for one that ended because nobody
 * was active. The error's code or the answered flag picks the texts and the buttons, which lead on
 * through the router or to the report.
 */
import { Button } from 'antd';
import { useNavigate } from 'react-router-dom';
import { practiceSubject } from '#shared/practice/config';
import type { PracticeError } from '#shared/practice/errors';
import { t } from '#shared/text/i18n';
import { Card } from '../../../frame/widgets/card';
import { EmptyView } from '../../../frame/widgets/empty-view';
import { Page } from '../../../frame/widgets/page';
import { useRun, useRunState } from '../run';

export function ErrorScreen({ error }: { error: PracticeError }) {
  const navigate = useNavigate();
  const isGone = error.code === 'PRACTICE_NOT_FOUND';
  // An empty message falls back to the general text as well, which ?? would not do. The reason is
  // shown only when the practice isn't gone.
  const reason = error.message || t('practice.session.openFailedDesc');
  return (
    <EmptyView
      headingLevel={1}
      title={t(isGone ? 'practice.session.gone' : 'practice.session.openFailed')}
      text={isGone ? t('practice.session.goneDesc') : reason}
    >
      <Button type="primary" onClick={() => navigate('/practice')}>
        {t('practice.back')}
      </Button>
      {isGone && (
        <Button onClick={() => navigate('/history')}>{t('practice.session.viewHistory')}</Button>
      )}
    </EmptyView>
  );
}

/**
 * With an answer, the report is offered as the primary button and a new practice as the second.
 * Without one there is no report button and the new practice becomes primary, so one primary
 * button is there either way.
 */
export function IdleEndedScreen({ answered }: { answered: boolean }) {
  const run = useRun();
  const navigate = useNavigate();
  // May be missing, and then the subject line is left out.
  const session = useRunState((state) => state.session);
  // Joined to the lead without a space, so any gap between the sentences has to come from the
  // texts.
  const rest = t(answered ? 'practice.session.idleEndedAnswered' : 'practice.report.noAnswerDesc');
  return (
    <Page width={720}>
      {session && <div className="qv-page-status">{practiceSubject(session)}</div>}
      <Card role="status" className="qv-session-over">
        <EmptyView
          headingLevel={1}
          title={t('practice.session.takenOverTitle')}
          text={t('practice.session.idleEndedLead') + rest}
        >
          {answered && (
            <Button type="primary" onClick={() => run.showReport({ replace: false })}>
              {t('practice.session.viewReview')}
            </Button>
          )}
          <Button type={answered ? 'default' : 'primary'} onClick={() => navigate('/practice')}>
            {t('practice.report.again')}
          </Button>
        </EmptyView>
      </Card>
    </Page>
  );
}
