import { sendOnce } from '#shared/api/repeat';
import type { JobTarget, JobTargetCreateRequest } from '#shared/jobs/job-target';
import { isMadeBy } from '#shared/jobs/new-job';
import { pageClock } from '../time/page-clock';
import { api } from './api';

/** Makes one job, also when the reply is lost. */
export function addJob(wanted: JobTargetCreateRequest): Promise<JobTarget> {
  return sendOnce(
    pageClock,
    () => api.createJobTarget(wanted),
    async () => (await api.listJobTargets()).find((job) => isMadeBy(wanted, job)),
    `job ${JSON.stringify(wanted)}`,
  );
}
