import { isCanonicalUuid } from '#shared/base/uuid';
import type { KnowledgeQA } from './status';

/** Which answer was on screen, down to its revision. */
interface AnswerSelectionScope {
  interviewId: string | undefined;
  roundNum: number;
  qaId?: string | undefined;
  answerRevisionId?: string | undefined;
}

/** Whether text that was selected in a knowledge answer still belongs to what is shown. */
export function matchesAnswerSelection(
  seen: AnswerSelectionScope | undefined,
  current: AnswerSelectionScope,
): boolean {
  if (!isCanonicalUuid(seen?.qaId) || !isCanonicalUuid(seen.answerRevisionId)) return false;
  const fields = ['interviewId', 'roundNum', 'qaId', 'answerRevisionId'] as const;
  return fields.every((field) => seen[field] === current[field]);
}

/** The newest revision of each screenshot answer, so that an expansion finds its parent unasked. */
export class KnowledgeScreenshotAnswerCache {
  readonly #answers = new Map<string, KnowledgeQA>();

  /** A revision takes another's place only by naming it, so a late reply can't turn time back. */
  remember(answer: KnowledgeQA, previousRevisionId?: string): void {
    if (answer.sourceType !== 'screenshot' || !isCanonicalUuid(answer.answerRevisionId)) return;
    const held = this.#answers.get(answer.id);
    const isSuccessor =
      held?.answerRevisionId === previousRevisionId &&
      held?.answerRevisionId !== answer.answerRevisionId &&
      held?.roundNumber === answer.roundNumber &&
      held.questionText === answer.questionText;
    if (!held || isSuccessor) this.#answers.set(answer.id, { ...answer });
  }

  read(qaId: string, revisionId: string | undefined): KnowledgeQA | undefined {
    const held = this.#answers.get(qaId);
    return held && held.answerRevisionId === revisionId ? { ...held } : undefined;
  }
}
