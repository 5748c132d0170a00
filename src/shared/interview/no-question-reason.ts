/** A longer interview without a question wasn't given up for lack of sound. */
const NO_QUESTION_ASK_MAX_SECONDS = 180;

export const NO_QUESTION_REASONS = ['no-sound', 'just-trying', 'other'] as const;
export type NoQuestionReason = (typeof NO_QUESTION_REASONS)[number];

/** Page storage holds "1" here once the question was put for an interview. */
export const noQuestionAskedKey = (interviewId: string): string =>
  `qv:no-question-asked:${interviewId}`;

export function shouldAskNoQuestionReason(interview: {
  status: string;
  questionCount: number;
  durationSeconds: number | null | undefined;
}): boolean {
  const { status, questionCount, durationSeconds: seconds } = interview;
  const wasShort =
    typeof seconds === 'number' && seconds >= 0 && seconds <= NO_QUESTION_ASK_MAX_SECONDS;
  return status === 'COMPLETED' && questionCount === 0 && wasShort;
}

/** Makes a list of an advice such as "……。请确认：甲；乙。": its last words before the colon, and the items. */
export function splitCheckList(advice: string): { lead: string; items: string[] } | null {
  const restAt = advice.indexOf('：') + 1;
  if (restAt === 0) return null;
  const head = advice.slice(0, restAt);
  const items = advice
    .slice(restAt)
    .split('；')
    .map((item) => item.trim().replace(/。$/, ''))
    .filter(Boolean)
    .map((item, at, all) => item + (at < all.length - 1 ? '；' : '。'));
  return items.length > 0 ? { lead: head.slice(head.lastIndexOf('。') + 1), items } : null;
}
