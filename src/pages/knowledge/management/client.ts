import { demand } from '#shared/knowledge/checks';
import { KnowledgeManagementClient } from '#shared/knowledge/management/client';
import { knowledgeManagementJournal } from '#shared/knowledge/management/journal';
import { api } from '../../frame/api/api';
import { renewSession } from '../../frame/api/renew-session';
import { lastingStorage } from '../../frame/lasting-storage';
import { onAccountChanged, onSignedIn, onSignedOut } from '../../frame/session/auth-store';
import { pageClock } from '../../frame/time/page-clock';

/** Somebody has signed in or out, here or in another window. A new token is no such change. */
export function onSessionChanged(listener: () => void): () => void {
  const ends = [onSignedIn(listener), onSignedOut(listener), onAccountChanged(listener)];
  return () => {
    for (const end of ends) end();
  };
}

/** A client for this user and the token of this moment. It is disposed when their session ends. */
export function createKnowledgeManagementClient(
  ownerId: string,
  onDispose: () => void,
): KnowledgeManagementClient {
  const scope = api.signInScope();
  demand(scope?.owner === ownerId, 'KNOWLEDGE_SCOPE_CHANGED');
  const client = new KnowledgeManagementClient({
    ownerId,
    server: scope.server.with(api.getClientIdentity()),
    clock: pageClock,
    journal: knowledgeManagementJournal(lastingStorage, scope.base, ownerId),
    isCurrent: scope.isCurrent,
    onUnauthorized: renewSession,
    onDispose() {
      stopListening();
      onDispose();
    },
  });
  const stopListening = onSessionChanged(() => {
    if (!scope.isCurrent()) client.dispose();
  });
  return client;
}
