import { App } from 'antd';
import { isMissing } from '#shared/api/failure';
import { jobTargetErrorText } from '#shared/jobs/errors';
import type { JobTargetDetail, JobTargetPatch } from '#shared/jobs/job-target';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { notifyJobTargetsChanged } from '../../frame/hooks/job-target-refresh';
import { newDataShown } from '../../frame/query/new-data-shown';
import type { CheckText, Tell } from '../../frame/saved-text';
import { changeJob } from '../change-job';
import { useJobRead } from '../use-job-read';

/**
 * Gives whether the change needs no further try: the server has taken it, or there is no such job any
 * more. Without `tell`, people hear at once how it went.
 */
export type UpdateJob = (
  patch: JobTargetPatch,
  successText?: string,
  tell?: Tell,
  check?: CheckText,
) => Promise<boolean>;

/** Shows the change at once, and also if the job can't be read anew. */
export type JobChanged = (change: (job: JobTargetDetail) => JobTargetDetail) => Promise<void>;

/** One job with all that belongs to it. The page hears of each change. */
export function useJob(jobId: string, onChanged: () => void) {
  const { message } = App.useApp();
  const read = useJobRead<JobTargetDetail>(`job ${jobId}`, () => api.getJobTarget(jobId));

  const changed: JobChanged = (change) => {
    read.amend(change);
    onChanged();
    return read.reload();
  };

  const update: UpdateJob = async (patch, successText, tell = (word) => word(), check) => {
    try {
      await changeJob(jobId, patch, check);
    } catch (error) {
      tell(() => void message.error(jobTargetErrorText(error, t('jobs.saveFailed'))));
      return isMissing(error);
    }
    if (successText) tell(() => void message.success(successText));
    // The schedule shows it, too.
    if (patch.status) notifyJobTargetsChanged();
    // A slow read must not hold up the next change.
    void changed((job) => ({ ...job, ...patch }));
    await newDataShown();
    return true;
  };

  const { data: job, failed, isDeleted, reload: retry } = read;
  return { job, failed, isDeleted, retry, changed, update };
}
