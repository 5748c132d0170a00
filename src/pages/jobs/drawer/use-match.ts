import { App } from 'antd';
import { useState } from 'react';
import { jobTargetErrorText } from '#shared/jobs/errors';
import type { JobMatchAnalysis, JobTargetDetail } from '#shared/jobs/job-target';
import { isParsedResume, isTailoredResume, type Resume } from '#shared/resumes/resume';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { doOnce } from '../../frame/api/do-once';
import { productEvents } from '../../frame/api/product-events/product-events';
import { tryCore } from '../../frame/bridge';
import { notifyJobTargetsChanged } from '../../frame/hooks/job-target-refresh';
import { useResumes } from '../../resumes/index';

/** The résumé that is compared with a job, and what came of it. */
export function useMatch(job: JobTargetDetail, onChanged: () => void) {
  const { message } = App.useApp();
  const { resumes, isKnown } = useResumes();
  const usable = resumes.filter(isParsedResume);
  const [pickedId, setPickedId] = useState<string>();
  const [fresh, setFresh] = useState<JobMatchAnalysis>();
  const [running, setRunning] = useState(false);
  const resumeId = pickedId ?? firstChoice(job.analyses, usable);

  const stored = job.analyses.find((one) => one.resumeId === resumeId);
  // Once the job has it too, the job's is the one that learns of growing stale.
  const isFreshAhead = fresh?.resumeId === resumeId && fresh?.createdAt !== stored?.createdAt;

  async function run(): Promise<void> {
    if (!resumeId) {
      message.warning(t('jobs.match.chooseResumeFirst'));
      return;
    }
    setRunning(true);
    try {
      setFresh(await analyse(job.id, resumeId, [fresh, ...job.analyses]));
      const entry = (await tryCore('jobs:take-match-entry')) ?? 'none';
      productEvents.track('job.match_completed', { entry });
      notifyJobTargetsChanged();
      onChanged();
    } catch (error) {
      message.error(jobTargetErrorText(error, t('jobs.match.failed')));
    }
    setRunning(false);
  }

  return {
    usable,
    lacksResume: usable.length === 0 && isKnown,
    resumeId,
    analysis: isFreshAhead ? fresh : stored,
    running,
    run,
    pick(id: string): void {
      setPickedId(id);
      setFresh(undefined);
    },
  };
}

/**
 * Has a model compare them once, also when the reply is lost: a day has few analyses. `known` are those
 * from before the press.
 */
function analyse(
  jobId: string,
  resumeId: string,
  known: readonly (JobMatchAnalysis | undefined)[],
): Promise<JobMatchAnalysis> {
  const isIt = (one: JobMatchAnalysis): boolean =>
    one.resumeId === resumeId &&
    !one.stale &&
    known.every((old) => old?.createdAt !== one.createdAt);
  return doOnce(
    { analysedJobId: jobId, resumeId },
    () => api.matchJobTarget(jobId, resumeId),
    async () => (await api.getJobTarget(jobId)).analyses.find(isIt),
  );
}

/** The résumé of the latest analysis, unless it is gone; else the first one that was uploaded. */
function firstChoice(analyses: readonly JobMatchAnalysis[], usable: Resume[]): string | undefined {
  const [latest] = analyses.toSorted((a, b) => b.createdAt.localeCompare(a.createdAt));
  if (usable.length === 0 || usable.some(({ id }) => id === latest?.resumeId)) {
    return latest?.resumeId;
  }
  return usable.find((resume) => !isTailoredResume(resume))?.id;
}
