import type { Area } from '../routes';
import type { World } from '../world';

/** The feed of new versions. */
export function updates(_world: World) {
  return {
    endpoints: {},
  } satisfies Area;
}
