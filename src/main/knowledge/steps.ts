/** What starting and quitting do for this area. */

export { registerKnowledgeHistoryIPC } from './history-requests';
