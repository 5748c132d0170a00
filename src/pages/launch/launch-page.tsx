import { useQuery } from '@tanstack/react-query';
import type { RefSelectProps } from 'antd';
import { useRef, useState } from 'react';
import { jobPrefill } from '#shared/jobs/prefill';
import { jobSummary, letGoOfJob } from '#shared/launch/job-form';
import { applyJobPrefill, initialLaunchForm, lastConfigOf } from '#shared/launch/launch-form';
import { floatingPreviewEligible } from '#shared/launch/preflight-checks';
import { interviewStartBlockers } from '#shared/launch/start-blockers';
import { t } from '#shared/text/i18n';
import { api } from '../frame/api/api';
import { useComingBack, useHandOff, useReopening } from '../frame/hooks/use-hand-off';
import { useJobTargetCapabilities } from '../frame/hooks/use-job-target-capabilities';
import { useAuthStore } from '../frame/session/auth-store';
import { useKeptForm, useSessionKey } from '../frame/session/form-memory';
import { Card } from '../frame/widgets/card';
import { Fields } from '../frame/widgets/field';
import { Page, PageHeader } from '../frame/widgets/page';
import { PreflightCard } from './checks/preflight-card';
import { usePreflight } from './checks/use-preflight';
import { AudioDevicePicker, type AudioDevicePickerHandle } from './devices/audio-device-picker';
import { JobFields, ResumeField } from './form/about-fields';
import { JobPickField } from './form/job-pick-field';
import { KnowledgeSelectionSection } from './form/knowledge-selection-section';
import { LAUNCH_FORM } from './form/launch-draft';
import { PracticeFirstNote } from './form/practice-first';
import { ProfileFields } from './form/profile-fields';
import { RecentConfigs } from './form/recent-configs';
import { useLaunchForm } from './form/use-launch-form';
import { StartBar } from './start/start-bar';
import { IDLE } from './start/start-state';
import { useStart } from './start/use-start';
import './launch-page.css';

/** Another user, token or server gets a page of its own, which no late reply of the last reaches. */
export function InterviewLaunchRoute() {
  const userId = useAuthStore((session) => session.user?.id);
  const sessionKey = useSessionKey();
  const { isOpen, reopen } = useReopening();
  if (!userId || !isOpen) return null;
  return <InterviewLaunchPage key={sessionKey} userId={userId} onHandOff={reopen} />;
}

interface InterviewLaunchPageProps {
  userId: string;
  /** The page is to begin anew, for another job. */
  onHandOff(): void;
}

function InterviewLaunchPage({ userId, onHandOff }: InterviewLaunchPageProps) {
  const { opening, recalled, left, begun } = useComingBack(LAUNCH_FORM);
  const { visible: jobsVisible, scheduleVisible } = useJobTargetCapabilities();
  const control = useLaunchForm({ userId, left, begun });
  const { said, form, resumes, change, update } = control;
  const config = lastConfigOf(form);
  const preflight = usePreflight();
  const { data: suggestions } = useQuery({
    queryKey: ['account', 'interviews', 'suggestions'],
    queryFn: api.getInterviewSuggestions,
    staleTime: 0,
  });
  const [recentFills, setRecentFills] = useState(0);
  const positionInput = useRef<RefSelectProps>(null);
  const devices = useRef<AudioDevicePickerHandle>(null);

  const blockers = interviewStartBlockers({ ...form, resumes, checks: preflight.rows });
  const enabled = blockers.length === 0;
  const account = useAuthStore(({ user }) => user);
  const start = useStart({
    userId,
    form,
    config,
    jobsVisible,
    scheduleVisible,
    enabled,
    enabledSoon: blockers.every((key) => key === 'checking'),
    // Hours may lie between two visits: no start goes on by itself then.
    inherited: recalled && (recalled.since === 'new token' ? recalled.state.start : IDLE),
    offersPreview: floatingPreviewEligible(preflight.rows, account),
    onChecksCancelled: () => devices.current?.refresh(),
    onStarted() {
      forget();
      update(() => initialLaunchForm(config));
    },
  });
  const forget = useKeptForm(
    LAUNCH_FORM,
    { ...said, opening, start: start.handOver },
    { outlivesPage: true },
  );
  useHandOff(opening, start, onHandOff);
  const isLaunching = start.state.kind === 'launching';

  const bar = (
    <StartBar
      form={form}
      start={start}
      enabled={enabled}
      // Nobody is told to upload a résumé while theirs are on their way. Where they couldn't be read,
      // the field to choose one says so.
      blockers={blockers
        .map((key) => (key === 'noResume' && control.lacksResumes ? 'pickResume' : key))
        .filter((key) => key !== 'noResume' || control.knowsResumes)}
      onFillPosition={() => positionInput.current?.focus()}
      onDropKnowledge={() => change({ knowledgeBaseIds: [] })}
      onChangeOutput={() => devices.current?.scrollIntoView()}
    />
  );

  return (
    <Page width={720} className="qv-launch" foot={bar}>
      <PageHeader title={t('interview.config.title')} />
      <RecentConfigs
        userId={userId}
        configs={suggestions?.recentConfigs ?? []}
        resumes={resumes}
        onFill={(fill) => {
          setRecentFills((count) => count + 1);
          update(fill);
        }}
      />
      <Card>
        <Fields>
          <PracticeFirstNote form={form} />
          {jobsVisible && (
            <JobPickField
              // A job that is still on its way when an earlier interview is chosen comes too late.
              key={recentFills}
              value={form.job?.prefill.jobTargetId ?? null}
              fallback={form.job?.prefill ?? null}
              summary={jobSummary(form, resumes)}
              disabled={isLaunching}
              // `said` is as it was at the press: the job itself may take a while to come.
              onPick={(job) =>
                update((now) => applyJobPrefill(now, jobPrefill(job), resumes, said.hand))
              }
              onClear={() => update((now) => letGoOfJob(now, resumes))}
            />
          )}
          <ResumeField {...control} />
          <KnowledgeSelectionSection
            value={form.knowledgeBaseIds}
            disabled={isLaunching}
            onChange={(knowledgeBaseIds) => change({ knowledgeBaseIds })}
          />
          <JobFields
            form={form}
            change={change}
            suggestions={suggestions}
            positionRef={positionInput}
          />
          <ProfileFields form={form} change={change} />
        </Fields>
      </Card>
      <AudioDevicePicker ref={devices} />
      <PreflightCard {...preflight} />
      {start.modal}
      {start.conflictDialog}
      {start.preview}
    </Page>
  );
}
