import type { Area } from '../routes';
import type { World } from '../world';

/** What a person can change about the account. */
export function account(_world: World) {
  return {
    endpoints: {},
  } satisfies Area;
}
