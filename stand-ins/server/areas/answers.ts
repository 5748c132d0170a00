import type { Area } from '../routes';
import type { World } from '../world';

/** Answers to the questions of a live interview. */
export function answers(_world: World) {
  return {
    endpoints: {},
  } satisfies Area;
}
