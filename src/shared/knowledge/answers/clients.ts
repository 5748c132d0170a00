/*
 * Turns three kinds of wish into server operations: an answer to a question, the expansion of a
 * concept and the retry of a screenshot answer. Each `begin` checks its input, then passes it to
 * the inherited `start`, while the codec given to the constructor names the resource and the
 * parser of its status. Expansion and retry also pass `echoes`, which tells whether a status
 * speaks of the very request that was made.
 */
import * as v from 'valibot';
import { at } from '#shared/api/call';
import { filledText, readReply } from '#shared/knowledge/checks';
import { type AskedSource, EXPANSION_ACTIONS } from '#shared/questions/events';
import { pairRoundHeader } from '#shared/questions/round-header';
import {
  KnowledgeRequestClient,
  type KnowledgeRequestCodec,
  type KnowledgeRequestOptions,
  type StartedOperation,
} from './request-client';
import {
  type KnowledgeExpansionStatus,
  type KnowledgeScreenshotRetryStatus,
  type KnowledgeStatus,
  MAX_CONCEPT_CHARS,
  MAX_QUESTION_CHARS,
  parseKnowledgeExpansionStatus,
  parseKnowledgeScreenshotRetryStatus,
  parseKnowledgeStatus,
} from './status';
import { Identifier } from './strict';

const REQUEST_INVALID = 'KNOWLEDGE_REQUEST_INVALID';

/**
 * Only these two sources are accepted; a screenshot answer is redone through the retry client
 * instead.
 */
export const AnswerRequest = v.object({
  question: filledText(MAX_QUESTION_CHARS),
  sourceType: v.picklist(['voice', 'manual']),
});

export const ExpansionRequest = v.object({
  parentQaId: Identifier,
  conceptText: filledText(MAX_CONCEPT_CHARS),
  action: v.picklist(EXPANSION_ACTIONS),
  parentAnswerRevisionId: v.optional(Identifier),
});

const RetryRequest = v.object({ qaId: Identifier, expectedAnswerRevisionId: Identifier });

export type KnowledgeExpansionInput = v.InferOutput<typeof ExpansionRequest>;
export type KnowledgeScreenshotRetryInput = v.InferOutput<typeof RetryRequest>;

/** The three families of operations that one request begins. */
export const CODECS = {
  answer: { resource: 'generations', kind: 'TEXT', parse: parseKnowledgeStatus },
  expansion: { resource: 'expansions', kind: 'EXPANSION', parse: parseKnowledgeExpansionStatus },
  screenshotRetry: {
    resource: 'screenshot-regenerations',
    kind: 'SCREENSHOT_RETRY',
    parse: parseKnowledgeScreenshotRetryStatus,
  },
} as const satisfies Record<string, KnowledgeRequestCodec<unknown>>;

/**
 * Its `begin` passes no `echoes`, unlike the other two clients.
 */
export class KnowledgeGenerationClient extends KnowledgeRequestClient<KnowledgeStatus> {
  constructor(options: KnowledgeRequestOptions<KnowledgeStatus>) {
    super(options, CODECS.answer);
  }

  /**
   * The round number travels in a header, not in the checked input. Invalid input throws here at
   * once and not through `completion`, which lets the answer session put the previous operation of
   * the round back.
   */
  begin(question: string, sourceType: AskedSource, roundNum: number) {
    const input = readReply(AnswerRequest, { question, sourceType }, REQUEST_INVALID);
    return this.start({ input, headers: pairRoundHeader(roundNum) });
  }
}

export class KnowledgeExpansionClient extends KnowledgeRequestClient<KnowledgeExpansionStatus> {
  constructor(options: KnowledgeRequestOptions<KnowledgeExpansionStatus>) {
    super(options, CODECS.expansion);
  }

  begin(wanted: KnowledgeExpansionInput): StartedOperation<KnowledgeExpansionStatus> {
    const input = readReply(ExpansionRequest, wanted, REQUEST_INVALID);
    // Trimmed before sending, because `echoes` compares the status with this exact text: for `
    // cache ` both the request and the comparison use `cache`.
    input.conceptText = input.conceptText.trim();
    const revisionId = input.parentAnswerRevisionId;
    return this.start({
      input,
      // The parent revision is optional in the request. When it was left out, whichever revision
      // the status names is accepted; when it was given, the two must agree.
      echoes: (status) =>
        status.parentQaId === input.parentQaId &&
        (revisionId === undefined || status.parentAnswerRevisionId === revisionId) &&
        status.conceptText === input.conceptText &&
        status.action === input.action,
    });
  }
}

export class KnowledgeScreenshotRetryClient extends KnowledgeRequestClient<KnowledgeScreenshotRetryStatus> {
  constructor(options: KnowledgeRequestOptions<KnowledgeScreenshotRetryStatus>) {
    super(options, CODECS.screenshotRetry);
  }

  /**
   * The answer's id goes into the path and only the expected revision into the body, so `echoes`
   * has to check both: a status for another answer, or one that replaced a different revision,
   * does not match.
   */
  begin(wanted: KnowledgeScreenshotRetryInput): StartedOperation<KnowledgeScreenshotRetryStatus> {
    const { qaId, expectedAnswerRevisionId } = readReply(RetryRequest, wanted, REQUEST_INVALID);
    return this.start({
      input: { expectedAnswerRevisionId },
      parentPath: at`/qa/${qaId}`,
      echoes: (status) =>
        status.qaId === qaId && status.previousRevisionId === expectedAnswerRevisionId,
    });
  }
}
