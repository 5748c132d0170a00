import { keysWithPrefix, type PageStorage } from '#shared/base/page-storage';
import { parseUrl } from '#shared/base/parse-url';
import { isCanonicalUuid } from '#shared/base/uuid';
import { allDistinct, demand } from '#shared/knowledge/checks';

export const MAX_PENDING_OPERATIONS = 50;

const KEY_PREFIX = 'quorvel-knowledge-operation-v1:';
const MAX_OWNER_CHARS = 100;
export const MAX_STORAGE_ITEMS = 10_000;

/**
 * The ids of the operations that may exist on the server and whose outcome is not known. An id is
 * added before its request leaves, and is safe from a crash when `add` returns.
 */
export interface OperationJournal {
  load(): string[];
  add(operationId: string): void;
  remove(operationId: string): void;
}

export function isPendingList(value: unknown): value is string[] {
  return (
    Array.isArray(value) &&
    value.length <= MAX_PENDING_OPERATIONS &&
    value.every(isCanonicalUuid) &&
    allDistinct(value)
  );
}

/** One spelling for each server, so that its journals are found again. */
export function knowledgeApiBase(apiBase: string): string {
  const url = parseUrl(apiBase);
  const isWeb = url?.protocol === 'http:' || url?.protocol === 'https:';
  demand(
    url && isWeb && !(url.username || url.password || url.search || url.hash),
    'KNOWLEDGE_SCOPE_INVALID',
  );
  return url.href.replace(/\/$/, '');
}

/**
 * The journal of a page: an entry of its storage for each operation.
 * Dormant: the core asks for these answers, and keeps its journal in files.
 */
export function knowledgeOperationJournal(
  storage: PageStorage,
  apiBase: string,
  ownerId: string,
  interviewId: string,
): OperationJournal {
  const isSound = ownerId && ownerId.length <= MAX_OWNER_CHARS && isCanonicalUuid(interviewId);
  demand(isSound, 'KNOWLEDGE_SCOPE_INVALID');
  const scope = JSON.stringify([knowledgeApiBase(apiBase), ownerId, interviewId]);
  const prefix = `${KEY_PREFIX}${encodeURIComponent(scope)}:`;

  function keyOf(id: string): string {
    demand(isCanonicalUuid(id) && id === id.toLowerCase(), 'KNOWLEDGE_OPERATION_INVALID');
    return prefix + id;
  }

  function load(): string[] {
    demand(storage.length <= MAX_STORAGE_ITEMS, 'KNOWLEDGE_JOURNAL_INVALID');
    return keysWithPrefix(storage, prefix).map((key, at) => {
      const id = key.slice(prefix.length);
      demand(storage.getItem(keyOf(id)) === '1', 'KNOWLEDGE_JOURNAL_INVALID');
      demand(at < MAX_PENDING_OPERATIONS, 'KNOWLEDGE_RECOVERY_REQUIRED');
      return id;
    });
  }

  return {
    load,
    add(id) {
      const key = keyOf(id);
      demand(storage.getItem(key) === null, 'KNOWLEDGE_OPERATION_EXISTS');
      demand(load().length < MAX_PENDING_OPERATIONS, 'KNOWLEDGE_RECOVERY_REQUIRED');
      storage.setItem(key, '1');
      demand(storage.getItem(key) === '1', 'KNOWLEDGE_JOURNAL_UNAVAILABLE');
    },
    remove: (id) => storage.removeItem(keyOf(id)),
  };
}
