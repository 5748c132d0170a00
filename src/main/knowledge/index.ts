/*
 * Wires the knowledge operations to the running app's live context, clock and server.
 */
import { liveContext } from '../activity/live-context';
import { bareServer } from '../server/index';
import { backgroundClock } from '../time/system-clock';
import { journalRoot } from './journal-root';
import { KnowledgeOperations } from './operations';

export { invalidateKnowledgeHistory } from './history-requests';
export type { KnowledgeOperations };

export const knowledgeOperations = new KnowledgeOperations({
  live: liveContext,
  clock: backgroundClock,
  server: bareServer,
  journalRoot,
  // Wrapped, since the operations call notify detached from its object.
  notify: (name, ...args) => liveContext.notify(name, ...args),
});
