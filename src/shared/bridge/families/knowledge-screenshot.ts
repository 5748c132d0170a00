/*
 * Declares two sets of calls side by side, one for picture answers and one for their retries. In
 * both, `state` lists the pending operations, while `recover` and `cancel` each take one operation
 * id. They differ in `generate`: the first takes an operation id, the retry a whole input.
 * Progress arrives through one update event for each set.
 */
import { event, trustedPage } from '#shared/bridge/rows';
import type { KnowledgeScreenshotRetryInput } from '#shared/knowledge/answers/clients';
import type { KnowledgeScreenshotRetryUpdate } from '#shared/knowledge/answers/screenshot-retry';
import type { KnowledgeStatus } from '#shared/knowledge/answers/status';
import type {
  KnowledgeScreenshotResolution,
  KnowledgeScreenshotStatus,
  KnowledgeScreenshotUpdate,
} from '#shared/screenshot/knowledge-protocol';

type Pending = { pendingOperationIds: string[] };
/**
 * A tuple, because a row takes its arguments as a list.
 */
type OfOperation = [operationId: string];
/**
 * Read from the update's type, so that the replies to a retry and the event can't drift apart.
 */
type RetrySnapshot = KnowledgeScreenshotRetryUpdate['snapshot'];

/** Answers to pictures that draw on knowledge bases. */
export const knowledgeScreenshot = {
  requests: {
    'knowledge-screenshot:state': trustedPage<[], Pending>(),
    'knowledge-screenshot:recover': trustedPage<
      OfOperation,
      KnowledgeScreenshotResolution | undefined
    >(),
    'knowledge-screenshot:select': trustedPage<
      [operationId: string, questionId: string],
      KnowledgeScreenshotStatus
    >(),
    'knowledge-screenshot:generate': trustedPage<OfOperation, KnowledgeStatus>(),
    'knowledge-screenshot:cancel': trustedPage<OfOperation, KnowledgeScreenshotResolution>(),
    'knowledge-screenshot-retry:state': trustedPage<[], Pending>(),
    'knowledge-screenshot-retry:generate': trustedPage<
      [KnowledgeScreenshotRetryInput],
      RetrySnapshot
    >(),
    'knowledge-screenshot-retry:recover': trustedPage<OfOperation, RetrySnapshot>(),
    'knowledge-screenshot-retry:cancel': trustedPage<OfOperation, RetrySnapshot>(),
  },
  messages: {},
  events: {
    'knowledge-screenshot:update': event<[KnowledgeScreenshotUpdate]>(),
    'knowledge-screenshot-retry:update': event<[KnowledgeScreenshotRetryUpdate]>(),
  },
};
