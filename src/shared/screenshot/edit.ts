import type { QaRound } from '#shared/interview/qa-round';

/** Only a question that was recognised can be corrected, and only where we keep the answer. */
export function canEditScreenshotQuestion(row: QaRound): boolean {
  return (
    row.sourceType === 'screenshot' &&
    !row.knowledgeManaged &&
    !row.isAnswering &&
    !row.screenshotFailure &&
    row.question.trim() !== ''
  );
}
