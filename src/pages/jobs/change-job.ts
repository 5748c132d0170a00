import type { JobTarget, JobTargetPatch } from '#shared/jobs/job-target';
import { api } from '../frame/api/api';
import { writeInTurn } from '../frame/api/write-in-turn';
import type { CheckText } from '../frame/saved-text';

/** Every change to a job goes this way, from the board and from its drawer. */
export function changeJob(
  id: string,
  patch: JobTargetPatch,
  check: CheckText = async () => {},
): Promise<JobTarget> {
  return writeInTurn(`job ${id}`, () => check().then(() => api.updateJobTarget(id, patch)));
}
