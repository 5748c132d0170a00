import type { Area } from '../routes';
import type { World } from '../world';

/** Past interviews and their reviews. */
export function history(_world: World) {
  return {
    endpoints: {},
  } satisfies Area;
}
