import type { QaRound } from '#shared/interview/qa-round';
import { withKnowledgePatch } from '#shared/interview/round-folds';
import {
  type KnowledgeScreenshotRetryUpdate,
  knowledgeScreenshotRetryPatch,
} from '#shared/knowledge/answers/screenshot-retry';
import {
  type KnowledgeAnswerUpdate,
  knowledgeAnswerPatch,
} from '#shared/knowledge/answers/updates';
import {
  type KnowledgeScreenshotViewState,
  knowledgeScreenshotAnswerPatch,
} from '#shared/screenshot/knowledge-state';
import { core } from '../../frame/bridge';
import { dropOutdatedCards } from './expansions';
import { type Live, together } from './live';
import { appendRound, changeRound } from './round-list';
import { isKnowledgeScreenshot } from './rounds';
import { findRound } from './state';

/**
 * A screenshot's answer comes with the server's round number, which may be that of a question that
 * hasn't reached the server. Here it is kept this far above the numbers of questions.
 */
const SCREENSHOT_ROUND_OFFSET = 1_000_000;

/** Answers that the server keeps, revision by revision. An update may arrive twice, or late. */
export function followKnowledgeAnswers(live: Live): () => void {
  return together(
    core().on('knowledge-answer:update', (update) => applyAnswerUpdate(live, update)),
    core().on('knowledge-screenshot-retry:update', (update) => applyRetryUpdate(live, update)),
  );
}

export function applyAnswerUpdate(live: Live, update: KnowledgeAnswerUpdate): void {
  const { roundNum, revision, snapshot } = update;
  const { interviewId, rounds } = live.get();
  if (update.interviewId !== interviewId || !Number.isSafeInteger(roundNum)) return;
  const known = findRound(rounds, roundNum);
  if (isAtRevision(known, revision)) return;

  const fields = knowledgeAnswerPatch(update);
  const cause = snapshot.blockedMessage ? 'blocked' : 'server';
  const patch = { ...fields, failureReason: fields.errored ? cause : undefined } as const;
  if (!known) appendRound(live, { roundNum, isMarked: false, ...patch });
  else changeRound(live, roundNum, (round) => withKnowledgePatch(round, patch, snapshot.phase));
  dropOutdatedCards(live, roundNum);
}

export function applyScreenshotAnswer(live: Live, operation: KnowledgeScreenshotViewState): void {
  const { interviewId, rounds } = live.get();
  const fields = knowledgeScreenshotAnswerPatch(operation);
  if (operation.interviewId !== interviewId || !fields) return;
  const patch = { ...fields, roundNum: fields.roundNum + SCREENSHOT_ROUND_OFFSET };
  const known = rounds.find(({ qaId }) => qaId === patch.qaId);
  if (!known) {
    appendRound(live, { ...patch, isMarked: false });
    return;
  }
  // A retry may have moved the round on to another revision of its answer.
  const isOutdated = known.answerRevisionId !== patch.answerRevisionId;
  if (isOutdated || isAtRevision(known, patch.knowledgeRevision)) return;
  changeRound(live, known.roundNum, (round) => ({ ...round, ...patch }));
}

function applyRetryUpdate(live: Live, update: KnowledgeScreenshotRetryUpdate): void {
  const { interviewId, rounds } = live.get();
  try {
    for (const round of rounds.filter(isKnowledgeScreenshot)) {
      const asSaved = { ...round, roundNum: round.roundNum - SCREENSHOT_ROUND_OFFSET };
      const patch = knowledgeScreenshotRetryPatch(asSaved, update, interviewId);
      if (!patch) continue;
      changeRound(live, round.roundNum, () => ({ ...round, ...patch }));
      dropOutdatedCards(live, round.roundNum);
    }
  } catch {
    // The panel of the retries reads the same update, and says that it couldn't be confirmed.
  }
}

function isAtRevision(round: QaRound | undefined, revision: number): boolean {
  return round?.knowledgeRevision !== undefined && round.knowledgeRevision >= revision;
}
