import type { Area } from '../routes';
import { SEED_ACCOUNT } from '../seed';
import type { World } from '../world';

const ownerId = SEED_ACCOUNT.profile.id;

/** What an interview can be started with. */
export const SEED_RESUMES = [
  { id: '5b0e6d8a-3f42-4c1e-9a57-d2c8f6b1e073', ownerId, fileName: '林知夏-前端开发-2026.pdf' },
  { id: 'c9f1a2b7-60d4-4e8b-b3c5-184e7ad95f26', ownerId, fileName: '林知夏-英文简历.pdf' },
];

export function seedResumes(_nowMs: number) {
  return structuredClone(SEED_RESUMES);
}

/** The library of résumés. */
export function resumes(_world: World) {
  return {
    endpoints: {},
  } satisfies Area;
}
