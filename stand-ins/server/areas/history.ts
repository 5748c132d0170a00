import type { Area, Endpoints } from '../routes';
import type { World } from '../world';
import { interviewOf } from './interviews';

/** Past interviews and their reviews. */
export function history(world: World) {
  const endpoints: Endpoints = {
    'GET /interviews/{id}': (call) =>
      interviewOf(world, world.sessions.callerOf(call), call.params.id ?? ''),
  };
  return { endpoints } satisfies Area;
}
