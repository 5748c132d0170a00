import type { Area } from '../routes';
import type { World } from '../world';

/** Answers to pictures of the screen. */
export function screenshots(_world: World) {
  return {
    endpoints: {},
  } satisfies Area;
}
