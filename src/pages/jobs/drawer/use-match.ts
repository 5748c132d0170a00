import { type Mutation, useIsMutating, useMutation } from '@tanstack/react-query';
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
import { queryClient } from '../../frame/query/query-client';
import { useResumes } from '../../resumes/index';
import type { JobChanged } from './use-job';

interface Wish {
  resumeId: string;
  /** The analyses from before the press. */
  known: readonly JobMatchAnalysis[];
}

/** The résumé that is compared with a job, and what came of it. */
export function useMatch(job: JobTargetDetail, onChanged: JobChanged) {
  const { message } = App.useApp();
  const { resumes, isKnown } = useResumes();
  const usable = resumes.filter(isParsedResume);
  const [pickedId, setPickedId] = useState<string>();
  const resumeId = pickedId ?? firstChoice(job.analyses, usable);

  // Known to every drawer of the job, since people close one that is slow and open it again. That may
  // have read the result already.
  const mutationKey = ['account', 'job-target', 'analysis', job.id];
  const awaited = {
    mutationKey,
    predicate: ({ state }: Mutation) => !job.analyses.some(isResultOf(state.variables as Wish)),
  };
  const running = useIsMutating(awaited) > 0;
  const { mutate } = useMutation({
    mutationKey,
    mutationFn: (wish: Wish) => analyse(job.id, wish),
    async onSuccess(made) {
      const isOther = (one: JobMatchAnalysis): boolean => one.resumeId !== made.resumeId;
      void onChanged((now) => {
        const isLate = now.analyses.some((one) => !isOther(one) && one.createdAt > made.createdAt);
        return isLate ? now : { ...now, analyses: [made, ...now.analyses.filter(isOther)] };
      });
      const entry = (await tryCore('jobs:take-match-entry')) ?? 'none';
      productEvents.track('job.match_completed', { entry });
      notifyJobTargetsChanged();
    },
    onError: (error) => void message.error(jobTargetErrorText(error, t('jobs.match.failed'))),
  });

  function run(): void {
    if (!resumeId) message.warning(t('jobs.match.chooseResumeFirst'));
    // A second click may come before the page has heard of the first.
    else if (queryClient.isMutating(awaited) === 0) mutate({ resumeId, known: job.analyses });
  }

  return {
    usable,
    lacksResume: usable.length === 0 && isKnown,
    resumeId,
    analysis: job.analyses.find((one) => one.resumeId === resumeId),
    running,
    run,
    pick: setPickedId,
  };
}

const isResultOf =
  ({ resumeId, known }: Wish) =>
  (one: JobMatchAnalysis): boolean =>
    one.resumeId === resumeId &&
    !one.stale &&
    known.every((old) => old.createdAt !== one.createdAt);

/** Has a model compare them once, also when the reply is lost: a day has few analyses. */
function analyse(jobId: string, wish: Wish): Promise<JobMatchAnalysis> {
  const { resumeId } = wish;
  return doOnce(
    { analysedJobId: jobId, resumeId },
    () => api.matchJobTarget(jobId, resumeId),
    async () => (await api.getJobTarget(jobId)).analyses.find(isResultOf(wish)),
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
