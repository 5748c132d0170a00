import type { Area } from '../routes';
import type { World } from '../world';

/** Usage statistics. */
export function statistics(_world: World) {
  return {
    endpoints: {},
  } satisfies Area;
}
