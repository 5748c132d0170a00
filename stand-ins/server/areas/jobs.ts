import type { JobTargetCapabilities } from '#shared/api/capabilities';
import type { JobTarget, JobTargetDetail } from '#shared/jobs/job-target';
import { ownedBy } from '../owned';
import { type Area, Refusal } from '../routes';
import type { World } from '../world';

/** The jobs that a person aims at, and the board. */
export function jobs({ sessions, jobTargets }: World) {
  return {
    endpoints: {
      'GET /job-targets/capabilities': (call): JobTargetCapabilities => {
        sessions.callerOf(call);
        return {
          visible: true,
          boardVisible: true,
          schedule: { visible: false },
          generationAvailable: false,
        };
      },

      'GET /job-targets': (call): JobTarget[] =>
        ownedBy(sessions.callerOf(call), jobTargets).map(
          ({ analyses, tailored, interviews, events, ...listed }) => listed,
        ),

      'GET /job-targets/{id}': (call): JobTargetDetail => {
        const job = ownedBy(sessions.callerOf(call), jobTargets).find(
          ({ id }) => id === call.params.id,
        );
        if (!job) throw new Refusal(404, '岗位不存在');
        return job;
      },
    },
  } satisfies Area;
}
