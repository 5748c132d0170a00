import type { Area } from '../routes';
import type { World } from '../world';

/** Answers that draw on knowledge bases. */
export function knowledgeAnswers(_world: World) {
  return {
    endpoints: {},
  } satisfies Area;
}
