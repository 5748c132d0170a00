import { App } from 'antd';
import { jobTargetErrorText } from '#shared/jobs/errors';
import type { JobTargetDetail, JobTargetPatch } from '#shared/jobs/job-target';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { useJobRead } from '../use-job-read';

/** Gives whether the server has taken the change. */
export type UpdateJob = (patch: JobTargetPatch, successText?: string) => Promise<boolean>;

/** One job with all that belongs to it. The page hears of each change. */
export function useJob(jobId: string, onChanged: () => void) {
  const { message } = App.useApp();
  const read = useJobRead<JobTargetDetail>(`job ${jobId}`, () => api.getJobTarget(jobId));

  function changed(): Promise<void> {
    onChanged();
    return read.reload();
  }

  const update: UpdateJob = async (patch, successText) => {
    try {
      await api.updateJobTarget(jobId, patch);
    } catch (error) {
      message.error(jobTargetErrorText(error, t('jobs.saveFailed')));
      return false;
    }
    if (successText) message.success(successText);
    read.amend((job) => ({ ...job, ...patch }));
    await changed();
    return true;
  };

  return { job: read.data, failed: read.failed, retry: read.reload, changed, update };
}
