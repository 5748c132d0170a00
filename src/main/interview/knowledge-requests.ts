import * as v from 'valibot';
import { answer } from '../bridge/answer';
import { knowledgeOperations as operations } from '../knowledge/index';

/** The operations judge an id themselves, and fail with their own code for one that is none. */
const Id = v.fallback(v.string(), '');
const read = [Id] as const;

const RetryInput = v.object({ qaId: Id, expectedAnswerRevisionId: Id });

/** What the floating page asks about the operations of an interview with knowledge bases. */
export function registerKnowledgeRequests(): void {
  answer('knowledge-answer:state', () => operations.answerState());
  answer('knowledge-answer:recover', { read, reply: (id) => operations.recoverAnswer(id) });
  answer('knowledge-answer:cancel', { read, reply: (id) => operations.cancelAnswer(id) });

  answer('knowledge-expansion:state', () => operations.expansionState());
  answer('knowledge-expansion:recover', { read, reply: (id) => operations.recoverExpansion(id) });
  answer('knowledge-expansion:cancel', { read, reply: (id) => operations.cancelExpansion(id) });
  answer('knowledge-expansion:dismiss', {
    read: [v.string()],
    unreadable: undefined,
    reply: (cardId) => operations.dismissExpansion(cardId),
  });

  answer('knowledge-screenshot:state', () => operations.screenshotState());
  answer('knowledge-screenshot:recover', { read, reply: (id) => operations.recoverScreenshot(id) });
  answer('knowledge-screenshot:cancel', { read, reply: (id) => operations.cancelScreenshot(id) });
  answer('knowledge-screenshot:select', {
    read: [Id, Id],
    reply: (id, questionId) => operations.selectScreenshot(id, questionId),
  });
  answer('knowledge-screenshot:generate', {
    read,
    reply: (id) => operations.generateScreenshot(id),
  });

  answer('knowledge-screenshot-retry:state', () => operations.screenshotRetryState());
  answer('knowledge-screenshot-retry:generate', {
    read: [RetryInput],
    unreadable: new Error('KNOWLEDGE_REQUEST_INVALID'),
    reply: (input) => operations.generateScreenshotRetry(input),
  });
  answer('knowledge-screenshot-retry:recover', {
    read,
    reply: (id) => operations.recoverScreenshotRetry(id),
  });
  answer('knowledge-screenshot-retry:cancel', {
    read,
    reply: (id) => operations.cancelScreenshotRetry(id),
  });
}
