import { randomUUID } from 'node:crypto';
import * as v from 'valibot';
import { at, get } from '#shared/api/call';
import type { Connection } from '#shared/api/connection';
import { readKnowledgeEnvelope } from '#shared/knowledge/answers/body';
import {
  KnowledgeExpansionClient,
  KnowledgeGenerationClient,
  KnowledgeScreenshotRetryClient,
} from '#shared/knowledge/answers/clients';
import { HistoryRequest, type KnowledgeHistoryReply } from '#shared/knowledge/answers/recovery';
import { Identifier, knowledgeObject } from '#shared/knowledge/answers/strict';
import { demand, readReply } from '#shared/knowledge/checks';
import { KnowledgeScreenshotClient } from '#shared/screenshot/knowledge-client';
import { type Clock, sleep } from '#shared/time/clock';
import { fileKnowledgeJournal } from './file-journal';

/** By then a server finds again what it had lost, and has what was still on its way. */
const SECOND_LOOK_MS = 5000;

const SCOPE_LIMIT_MS = 15_000;
const MAX_SCOPE_BYTES = 16_384;
const SCOPE_INVALID = 'KNOWLEDGE_HISTORY_SCOPE_INVALID';

const CLIENTS = {
  answer: KnowledgeGenerationClient,
  expansion: KnowledgeExpansionClient,
  screenshot: KnowledgeScreenshotClient,
  screenshotRetry: KnowledgeScreenshotRetryClient,
};

const RecoveryScope = v.object({
  protocolVersion: v.literal(1),
  interviewId: v.string(),
  ownerId: Identifier,
});

interface HistoryRecoveryOptions {
  readonly root: string;
  readonly clock: Clock;
  server(token: string): Connection;
  /** Whether the page that asked is still there, with the login that it asked with. */
  isCurrent(): boolean;
  /** Whether the core is in this interview just now, and may still be sending its questions. */
  isRunning(interviewId: string): boolean;
  onUnauthorized(): void;
}

/** Lists the pending operations of a stored interview, or settles one. Nothing is kept in between. */
export async function recoverFromHistory(
  options: HistoryRecoveryOptions,
  raw: unknown,
): Promise<KnowledgeHistoryReply> {
  const request = readReply(
    HistoryRequest,
    knowledgeObject(raw),
    'KNOWLEDGE_HISTORY_REQUEST_INVALID',
  );
  const { interviewId, kind } = request;
  const server = options.server(request.token);
  const ownerId = await ownerOf(interviewId, server, options);
  const scope = { apiBase: server.base, ownerId, interviewId, kind };
  const journal = fileKnowledgeJournal(options.root, scope);
  const pendingOperationIds = journal.load();
  if (request.action === 'state') return { pendingOperationIds, updates: [] };

  const { action, operationId } = request;
  demand(pendingOperationIds.includes(operationId), 'KNOWLEDGE_HISTORY_OPERATION_NOT_PENDING');
  let misses = 0;
  const silent = {
    onChange: () => {},
    newOperationId: () => randomUUID(),
    mayClose: () => !options.isRunning(interviewId) && ++misses > 1,
  };
  const client = new CLIENTS[kind]({ ...options, ...silent, server, interviewId, journal });
  try {
    let reply = client[action](operationId);
    await reply.catch(() => {});
    // One look may miss what is there, so only a second one closes the operation.
    if (misses > 0) {
      await sleep(options.clock, SECOND_LOOK_MS);
      reply = client[action](operationId);
    }
    const result = await reply;
    checkCurrent(options);
    return result;
  } finally {
    client.dispose();
  }
}

function checkCurrent(options: HistoryRecoveryOptions): void {
  demand(options.isCurrent(), 'KNOWLEDGE_HISTORY_SCOPE_CHANGED');
}

/** The server says whose journal it is: a page's word would open anybody's. */
async function ownerOf(interviewId: string, server: Connection, options: HistoryRecoveryOptions) {
  checkCurrent(options);
  const reply = await server.open(
    get(at`/knowledge/interviews/${interviewId}/recovery-scope`, {
      timeoutMs: SCOPE_LIMIT_MS,
      maxBytes: MAX_SCOPE_BYTES,
      redirect: 'error',
    }),
  );
  try {
    checkCurrent(options);
    if (reply.status === 401) options.onUnauthorized();
    demand(reply.ok, 'KNOWLEDGE_HISTORY_SCOPE_UNAVAILABLE');
    const envelope = await readKnowledgeEnvelope(reply, () => checkCurrent(options));
    const scope = readReply(RecoveryScope, knowledgeObject(envelope.data), SCOPE_INVALID);
    demand(envelope.code === 0 && scope.interviewId === interviewId, SCOPE_INVALID);
    return scope.ownerId;
  } finally {
    reply.discard();
  }
}
