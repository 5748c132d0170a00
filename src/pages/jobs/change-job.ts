import type { JobTarget, JobTargetPatch } from '#shared/jobs/job-target';
import { api } from '../frame/api/api';
import { writeInTurn } from '../frame/api/write-in-turn';

/** Every change to a job goes this way, from the board and from its drawer. */
export function changeJob(id: string, patch: JobTargetPatch): Promise<JobTarget> {
  return writeInTurn(`job ${id}`, () => api.updateJobTarget(id, patch));
}
