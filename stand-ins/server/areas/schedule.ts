import type { Area } from '../routes';
import { SEED_ACCOUNT } from '../seed';
import type { World } from '../world';

const ownerId = SEED_ACCOUNT.profile.id;

const SEED_ROUNDS = [
  {
    id: '3c6f08d9-e1b5-47a2-9d80-5f7e2a4bc613',
    ownerId,
    jobTargetId: '81d7c4e0-2b9a-4f65-8e13-6a0f5c9b7d42',
    roundLabel: '二面 · 技术面',
  },
];

export function seedRounds(_nowMs: number) {
  return structuredClone(SEED_ROUNDS);
}

/** The rounds that lie ahead. */
export function schedule(_world: World) {
  return {
    endpoints: {},
  } satisfies Area;
}
