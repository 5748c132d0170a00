import { isRecord } from '#shared/base/is-record';

interface ReviewFacts {
  mode?: string | undefined;
  qaCount: number;
  hasReport: boolean;
}

/** A practice ends in a report of its own. */
export function shouldPromptReview({ mode, qaCount, hasReport }: ReviewFacts): boolean {
  return mode !== 'PRACTICE' && qaCount >= 1 && !hasReport;
}

export function isReviewPending(facts: ReviewFacts & { status: string }): boolean {
  return facts.status !== 'IN_PROGRESS' && shouldPromptReview(facts);
}

/** What an ended interview's page is opened with. */
interface InterviewEndRouteState {
  startReview?: true;
}

export function readInterviewEndRouteState(state: unknown): InterviewEndRouteState {
  return isRecord(state) && state.startReview === true ? { startReview: true } : {};
}
