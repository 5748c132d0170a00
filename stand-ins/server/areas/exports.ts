import type { Area } from '../routes';
import type { World } from '../world';

/** The data of an account, to take away. */
export function exports(_world: World) {
  return {
    endpoints: {},
  } satisfies Area;
}
