import * as v from 'valibot';
import type { ApiFailure } from '#shared/api/failure';
import { answerEndpoints } from '#shared/endpoints/answers';
import { isReadable } from '#shared/interview/qa-round';
import { isRoundNumber } from '#shared/knowledge/answers/answer-session';
import { ExpansionRequest, type KnowledgeExpansionInput } from '#shared/knowledge/answers/clients';
import { readAnswerRevision } from '#shared/knowledge/answers/revisions';
import type { KnowledgeQA } from '#shared/knowledge/answers/status';
import { matchesKnowledgeExpansionParent } from '#shared/knowledge/answers/updates';
import type { ExpandChunkEvent, ExpandConceptRequest } from '#shared/questions/events';
import { t } from '#shared/text/i18n';
import { logged } from './answers';
import { expansionPrompt } from './expansion-prompts';
import { explanationOf, loginExpiredText, type StreamRecord, streamPlainly } from './plain-stream';
import { type AnswerRoad, type Asker, askerOf } from './road';

const PARENT_CHECK_MS = 10_000;

/**
 * Fills the card of a phrase. False is a refusal, which the window puts in its own words; a plain
 * expansion tells everything by events and gives no value.
 */
export async function handleExpandConcept(
  road: AnswerRoad,
  request: ExpandConceptRequest,
): Promise<boolean | undefined> {
  const asker = askerOf(road);
  if (!asker) return undefined;
  if (road.live.knowledgeScope) return expandFromKnowledge(road, asker, request).catch(() => false);
  await expandPlainly(road, asker, request);
  return undefined;
}

async function expandPlainly({ live }: AnswerRoad, asker: Asker, request: ExpandConceptRequest) {
  const { expansionId } = request;
  const tell = (event: Omit<ExpandChunkEvent, 'expansionId'>) =>
    asker.audience.tell('expansion:chunk', { expansionId, ...event });
  const fail = (chunk: string) => tell({ chunk, isEnd: true, errored: true });
  let hasText = false;
  let hasFailed = false;

  function finish(chunk: string): void {
    if (hasFailed || !hasText) fail(hasText ? chunk : t('system.answer.generateFailed'));
    else tell({ chunk, isEnd: true });
  }

  function show({ chunk, isEnd, errorCode, message }: StreamRecord): boolean {
    if (errorCode === 'CONTENT_BLOCKED') {
      const words = (typeof message === 'string' && message) || t('system.answer.contentBlocked');
      tell({ chunk: `[${words}]`, isEnd: true, errored: true, replace: true });
      return true;
    }
    hasText ||= isReadable(chunk);
    hasFailed ||= typeof errorCode === 'string' && errorCode !== '';
    if (isEnd) finish(chunk);
    else tell({ chunk, isEnd });
    return isEnd;
  }

  if (!live.interviewIdRef) return;
  const call = answerEndpoints.expandConcept(live.interviewIdRef, expansionPrompt(request));
  const end = await streamPlainly(asker, [live.expansionAborts, expansionId], call, show);
  if (end.kind === 'refused') {
    if (end.failure.status === 401) live.notifyAuthExpired(end.failure.errorCode);
    fail(refusalText(end.failure));
  } else if (end.kind === 'broke') {
    logged('expandConcept error')(end.error);
    fail(t('system.answer.processFailed'));
  } else if (end.kind === 'ran out') {
    finish('');
  }
}

function refusalText(failure: ApiFailure): string {
  if (failure.status === 401) return `[${loginExpiredText(failure)}]`;
  const words = failure.status === 429 ? failure.message : explanationOf(failure);
  return words ? `[${words}]` : t('system.answer.generateFailed');
}

/** The phrase must stand in the answer as the server has it now, not in one that was replaced. */
async function expandFromKnowledge(
  road: AnswerRoad,
  asker: Asker,
  request: ExpandConceptRequest,
): Promise<boolean> {
  const { live, clock, knowledge } = road;
  const { expansionId, roundNum } = request;
  const wanted = v.safeParse(ExpansionRequest, { ...request, action: request.actionType });
  if (!wanted.success || !isRoundNumber(roundNum)) return false;
  const input = { ...wanted.output, conceptText: wanted.output.conceptText.trim() };

  const check = knowledge.beginParentCheck(expansionId);
  const isLive = () => check.isLive() && !asker.audience.isGone();
  const timer = clock.setTimeout(check.abort, PARENT_CHECK_MS);
  try {
    const parent =
      heldParent(road, roundNum, input) ??
      (await currentParent(live, asker, input, { signal: check.signal, isCurrent: isLive }));
    if (!isLive() || !parent?.aiAnswer.includes(input.conceptText)) return false;
    clock.clearTimeout(timer);
    await knowledge.expansions().expand(expansionId, roundNum, input);
    return isLive();
  } finally {
    clock.clearTimeout(timer);
    check.end();
  }
}

function heldParent({ knowledge }: AnswerRoad, roundNum: number, input: KnowledgeExpansionInput) {
  const qa =
    knowledge.screenshotAnswer(input.parentQaId, input.parentAnswerRevisionId) ??
    knowledge.answers().snapshotOf(roundNum)?.status?.qa;
  return qa && matchesKnowledgeExpansionParent(qa, input) ? qa : undefined;
}

async function currentParent(
  live: AnswerRoad['live'],
  { server }: Asker,
  { parentQaId: qaId, parentAnswerRevisionId: revisionId }: KnowledgeExpansionInput,
  scope: { signal: AbortSignal; isCurrent(): boolean },
): Promise<KnowledgeQA | undefined> {
  const interviewId = live.interviewIdRef;
  if (!interviewId || !revisionId) return undefined;
  const onUnauthorized = (errorCode?: string) => live.notifyAuthExpired(errorCode);
  const read = { server, interviewId, qaId, revisionId, onUnauthorized, ...scope };
  const { isCurrent, qa } = await readAnswerRevision(read);
  return isCurrent ? qa : undefined;
}
