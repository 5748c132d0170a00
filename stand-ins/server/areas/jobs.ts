import type { JobTargetCapabilities } from '#shared/api/capabilities';
import type { Area } from '../routes';
import { SEED_ACCOUNT } from '../seed';
import type { World } from '../world';

const ownerId = SEED_ACCOUNT.profile.id;

export const SEED_JOB_TARGETS = [
  {
    id: '81d7c4e0-2b9a-4f65-8e13-6a0f5c9b7d42',
    ownerId,
    company: '云杉智造',
    position: '高级前端工程师',
  },
  {
    id: 'e2a95b16-7c08-4d3f-a1e4-93b6d07f8c5a',
    ownerId,
    company: '半夏科技',
    position: '前端架构师',
  },
];

export function seedJobTargets(_nowMs: number) {
  return structuredClone(SEED_JOB_TARGETS);
}

/** The jobs that a person aims at, and the board. */
export function jobs({ sessions }: World) {
  return {
    endpoints: {
      'GET /job-targets/capabilities': (call): JobTargetCapabilities => {
        sessions.callerOf(call);
        return {
          visible: false,
          boardVisible: false,
          schedule: { visible: false },
          generationAvailable: false,
        };
      },
    },
  } satisfies Area;
}
