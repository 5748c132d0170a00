import { App } from 'antd';
import { failureStatus } from '#shared/api/failure-status';
import { jobTargetErrorText } from '#shared/jobs/errors';
import type { JobTargetDetail, JobTargetPatch } from '#shared/jobs/job-target';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { changeJob } from '../change-job';
import { useJobRead } from '../use-job-read';

/**
 * Gives whether the change needs no further try: the server has taken it, or there is no such job any
 * more. A repeat that fails again says nothing.
 */
export type UpdateJob = (
  patch: JobTargetPatch,
  successText?: string,
  isRepeat?: boolean,
) => Promise<boolean>;

/** One job with all that belongs to it. The page hears of each change. */
export function useJob(jobId: string, onChanged: () => void) {
  const { message } = App.useApp();
  const read = useJobRead<JobTargetDetail>(`job ${jobId}`, () => api.getJobTarget(jobId));

  function changed(): Promise<void> {
    onChanged();
    return read.reload();
  }

  const update: UpdateJob = async (patch, successText, isRepeat = false) => {
    try {
      await changeJob(jobId, patch);
    } catch (error) {
      if (!isRepeat) message.error(jobTargetErrorText(error, t('jobs.saveFailed')));
      return failureStatus(error) === 404;
    }
    if (successText) message.success(successText);
    read.amend((job) => ({ ...job, ...patch }));
    await changed();
    return true;
  };

  const { data: job, failed, isDeleted, reload: retry } = read;
  return { job, failed, isDeleted, retry, changed, update };
}
