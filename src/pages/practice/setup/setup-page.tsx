/*
 * Renders the page where a signed-in user sets up a practice interview and starts it. One form
 * control feeds the fields, the interviewer panel and the bar at the foot, and edits go back into
 * it through its `update` and `change`. The start hook works on that same control, and while it is
 * busy the inputs are locked. A hand-off for another job goes up to the route, which can take the
 * page away and mount it anew.
 */
import { InfoCircleOutlined } from '@ant-design/icons';
import type { InputRef } from 'antd';
import { useRef } from 'react';
import { Navigate } from 'react-router-dom';
import { jobPrefill } from '#shared/jobs/prefill';
import { fillFromJob, jobSummary, letGoOfJob } from '#shared/launch/job-form';
import { t } from '#shared/text/i18n';
import { useHandOff, useReopening } from '../../frame/hooks/use-hand-off';
import { PerSignIn } from '../../frame/session/per-sign-in';
import { Card } from '../../frame/widgets/card';
import { Fields } from '../../frame/widgets/field';
import { Note } from '../../frame/widgets/note';
import { Columns, Page, PageHeader } from '../../frame/widgets/page';
import { JobPickField } from '../../launch/index';
import { JdField, KindFields, KnowledgeField, PositionFields, ResumeField } from './fields';
import { InterviewerPanel } from './interviewer-panel';
import { StartBar } from './start-bar';
import { usePracticeStart } from './use-practice-start';
import { useSetupForm } from './use-setup-form';
import './setup.css';

export function PracticeSetupRoute() {
  const { isOpen, reopen } = useReopening();
  // Rendering nothing unmounts the page, so its draft, refs and record of the running start go
  // with it. The next mount runs the state initialisers again.
  if (!isOpen) return null;
  return (
    <PerSignIn>{(userId) => <PracticeSetupPage userId={userId} onHandOff={reopen} />}</PerSignIn>
  );
}

interface PracticeSetupPageProps {
  userId: string;
  /** The page is to begin anew, for another job. */
  onHandOff(): void;
}

function PracticeSetupPage({ userId, onHandOff }: PracticeSetupPageProps) {
  const control = useSetupForm(userId);
  const start = usePracticeStart(userId, control);
  useHandOff(control.said.opening, start, onHandOff);
  // The input sits in PositionFields and the button that focuses it in StartBar, so their common
  // parent holds the ref.
  const positionInput = useRef<InputRef>(null);
  const { said, form, resumes, offer, update } = control;
  // This return has to stay below all the hooks, which React needs in the same order on each
  // render. While the capabilities are still undefined the page shows; only a definite `enabled:
  // false` leads away.
  if (offer.caps && !offer.caps.enabled) return <Navigate to="/" replace />;

  // After a successful start `busy` stays true, so the fields remain locked until the navigation
  // has replaced the page.
  const field = { ...control, disabled: start.busy };
  return (
    <Page width={1200} className="qv-practice-setup">
      <PageHeader
        eyebrow={t('practice.config.kicker')}
        title={t('practice.title')}
        status={t('practice.config.intro')}
      />
      <Columns aside={<InterviewerPanel {...field} />}>
        <Card>
          <Fields>
            {offer.jobsVisible && (
              <JobPickField
                value={form.job?.prefill.jobTargetId ?? null}
                fallback={form.job?.prefill ?? null}
                summary={jobSummary(form, resumes)}
                disabled={start.busy}
                // `said` is as it was at the press: the job itself may take a while to come.
                onPick={(job) =>
                  update((now) => fillFromJob(now, jobPrefill(job), resumes, said.hand))
                }
                onClear={() => update((now) => letGoOfJob(now, resumes))}
              />
            )}
            <ResumeField {...field} />
            <PositionFields {...field} positionRef={positionInput} />
            <JdField {...field} />
            <KindFields {...field} />
            {control.knowledgeAvailable && <KnowledgeField {...field} />}
          </Fields>
        </Card>
      </Columns>
      <Note icon={<InfoCircleOutlined />}>{t('practice.privacyNote')}</Note>
      <StartBar
        control={control}
        start={start}
        onFillPosition={() => positionInput.current?.focus()}
      />
      {start.dialogs}
    </Page>
  );
}
