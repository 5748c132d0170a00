import type { Resume } from '#shared/resumes/resume';
import { ownedBy } from '../owned';
import type { Area } from '../routes';
import type { World } from '../world';
import { SEED_RESUMES } from './resumes-seed';

export function seedResumes(_nowMs: number) {
  return structuredClone(SEED_RESUMES);
}

/** The library of résumés. */
export function resumes(world: World) {
  return {
    endpoints: {
      'GET /resumes': (call): Resume[] => ownedBy(world.sessions.callerOf(call), world.resumes),
    },
  } satisfies Area;
}
