/** What starting and quitting do for this area. */

export function registerKnowledgeHistoryIPC(): void {}
