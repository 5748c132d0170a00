import type { JobTarget, JobTargetCreateRequest } from '#shared/jobs/job-target';
import { isMadeBy } from '#shared/jobs/new-job';
import { api } from './api';
import { doOnce } from './do-once';

/** Makes one job, also when the reply is lost. */
export function addJob(wanted: JobTargetCreateRequest): Promise<JobTarget> {
  return doOnce(
    wanted,
    () => api.createJobTarget(wanted),
    async () => (await api.listJobTargets()).find((job) => isMadeBy(wanted, job)),
  );
}
