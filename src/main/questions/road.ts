import type { Connection } from '#shared/api/connection';
import type { EventArgs, EventName } from '#shared/bridge/app-bridge';
import type { Clock } from '#shared/time/clock';
import type { LiveContext } from '../activity/live-context';
import type { KnowledgeOperations } from '../knowledge/index';

/** The floating window that was open when a request began. A later one hears nothing of it. */
export interface Audience {
  isGone(): boolean;
  tell<Name extends EventName>(name: Name, ...args: EventArgs<Name>): void;
}

/** What lies between a question and its answer on screen. */
export interface AnswerRoad {
  readonly live: LiveContext;
  readonly clock: Clock;
  readonly knowledge: KnowledgeOperations;
  server(token: string): Connection;
  audience(): Audience | undefined;
}

export interface Asker {
  readonly server: Connection;
  readonly audience: Audience;
}

/** Nothing when there is no login to ask with, or nobody to see the answer. */
export function askerOf(road: AnswerRoad): Asker | undefined {
  const { authToken, authExpiredTerminated } = road.live;
  const audience = road.audience();
  if (authExpiredTerminated || !authToken || !audience) return undefined;
  return { server: road.server(authToken), audience };
}
