/*
 * Declares the calls for knowledge history, answers and expansions. Answers and expansions follow
 * one pattern: `state` gives the session, `recover` and `cancel` take an operation id and reply
 * with a snapshot, and an event carries later updates. Dismissing an expansion goes by card id
 * instead and replies with nothing.
 */
import { event, mainWindow, ownRule, trustedPage } from '#shared/bridge/rows';
import type {
  KnowledgeHistoryReply,
  KnowledgeHistoryRequest,
} from '#shared/knowledge/answers/recovery';
import type { KnowledgeSessionState } from '#shared/knowledge/answers/snapshot';
import type {
  KnowledgeAnswerUpdate,
  KnowledgeExpansionUpdate,
} from '#shared/knowledge/answers/updates';

/**
 * The same type as in the update event, so a page can handle a reply and an event with the same
 * code.
 */
type AnswerSnapshot = KnowledgeAnswerUpdate['snapshot'];
/**
 * Kept apart from the answer's, since the two updates are separate types.
 */
type ExpansionSnapshot = KnowledgeExpansionUpdate['snapshot'];

/** Answers that draw on knowledge bases. */
export const knowledge = {
  requests: {
    /** For the main window's main frame; null when that window or the page that asked is gone. */
    'knowledge-history:recover': ownRule<[KnowledgeHistoryRequest], KnowledgeHistoryReply | null>(),
    'knowledge-history:invalidate': mainWindow<[], { ok: boolean }>(),
    'knowledge-answer:state': trustedPage<[], KnowledgeSessionState<KnowledgeAnswerUpdate>>(),
    'knowledge-answer:recover': trustedPage<[operationId: string], AnswerSnapshot>(),
    'knowledge-answer:cancel': trustedPage<[operationId: string], AnswerSnapshot>(),
    'knowledge-expansion:state': trustedPage<[], KnowledgeSessionState<KnowledgeExpansionUpdate>>(),
    'knowledge-expansion:recover': trustedPage<[operationId: string], ExpansionSnapshot>(),
    'knowledge-expansion:cancel': trustedPage<[operationId: string], ExpansionSnapshot>(),
    'knowledge-expansion:dismiss': trustedPage<[cardId: string], void>(),
  },
  messages: {},
  events: {
    'knowledge-answer:update': event<[KnowledgeAnswerUpdate]>(),
    'knowledge-expansion:update': event<[KnowledgeExpansionUpdate]>(),
  },
};
