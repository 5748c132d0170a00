import type { Area } from '../routes';
import type { World } from '../world';

/** The two recognition providers, and the credentials for them. */
export function recognition(_world: World) {
  return {
    endpoints: {},
  } satisfies Area;
}
