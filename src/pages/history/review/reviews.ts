import { create } from 'zustand';
import { ApiFailure, isApiFailure, isLostReply } from '#shared/api/failure';
import type { InterviewReport } from '#shared/api/interview';
import { sendUntilAnswered } from '#shared/api/repeat';
import {
  afterTooFast,
  REVIEW_TOO_FAST_COOLDOWN_MS,
  reviewFailureInputFrom,
  reviewFailureReasonFor,
  type ShownReviewFailure,
  startReviewPoll,
} from '#shared/interview/review-failure';
import { api } from '../../frame/api/api';
import { signedInId, whileSignedIn } from '../../frame/hooks/use-signed-in-id';
import { onServerBack } from '../../frame/root/server-reach';
import { useAuthStore } from '../../frame/session/auth-store';
import { pageClock } from '../../frame/time/page-clock';

/** What has been done about a review. Whether there is one, the interview's record says. */
export type Review =
  | { kind: 'idle' }
  | { kind: 'generating' }
  | { kind: 'failed'; failure: ShownReviewFailure }
  /** No page has shown it yet. */
  | { kind: 'arrived'; report: InterviewReport };

const IDLE: Review = { kind: 'idle' };

/**
 * By user, server and interview. People may leave the page while the server makes a review, and find
 * it under way, or done, when they come back.
 */
const useReviews = create<Record<string, Review>>(() => ({}));

export type ReviewDesk = ReturnType<typeof reviewDesk>;

export function useReviewState({ key }: ReviewDesk): Review {
  return useReviews((reviews) => reviews[key] ?? IDLE);
}

/** The server makes the review, as far as anybody knows. */
export function isReviewUnderWay(review: Review): boolean {
  if (review.kind !== 'failed') return review.kind === 'generating';
  return review.failure.reason === 'still' && !review.failure.pollDone;
}

function failureOf(error: unknown): ShownReviewFailure {
  const reason = reviewFailureReasonFor(reviewFailureInputFrom(error, navigator.onLine));
  return { reason, pollDone: reason !== 'still' && !isLostReply(error) };
}

/** Asks for the review of one interview, and looks for it until it is there. */
export function reviewDesk(interviewId: string) {
  const ownerId = signedInId(useAuthStore.getState());
  const isSignedIn = whileSignedIn(ownerId);
  const key = [ownerId, api.getBaseURL(), interviewId].join();

  const now = (): Review => useReviews.getState()[key] ?? IDLE;
  /** Gives whether this is still the latest step. */
  function move(next: Review): () => boolean {
    useReviews.setState({ [key]: next });
    return () => now() === next;
  }

  async function look(): Promise<InterviewReport | undefined> {
    if (!isSignedIn()) throw new ApiFailure('aborted');
    return (await api.getInterview(interviewId)).report ?? undefined;
  }
  const lookForSure = () => sendUntilAnswered(pageClock, look);

  /**
   * Has the review made, unless the last request has done so, though it seemed to fail. While nobody
   * can tell, that failure stands.
   */
  async function order(last?: ShownReviewFailure): Promise<InterviewReport | ShownReviewFailure> {
    const earlier = last && (await lookForSure().catch(() => last));
    if (earlier) return earlier;
    try {
      await api.evaluateInterview(interviewId);
    } catch (error) {
      // After so long the server is at work on it.
      if (isApiFailure(error, 'timeout', 'idle')) throw error;
      const found = await lookForSure().catch(() => {
        throw error;
      });
      if (found) return found;
      if (!isLostReply(error)) throw error;
      // Perhaps it never arrived. A server that is at work on the review refuses a second.
      await api.evaluateInterview(interviewId);
    }
    const made = await lookForSure().catch(() => undefined);
    return made ?? { reason: 'still', pollDone: false };
  }

  async function generate(): Promise<void> {
    const last = now();
    if (isReviewUnderWay(last)) return;
    move({ kind: 'generating' });
    const before = last.kind === 'failed' ? last.failure : undefined;
    const outcome = await order(before).catch(failureOf);
    if ('pollDone' in outcome) fail(outcome, before);
    else move({ kind: 'arrived', report: outcome });
    // A login that has expired is no failure for whoever signs in again.
    if (!isSignedIn()) forget();
  }

  function fail(failure: ShownReviewFailure, before?: ShownReviewFailure): void {
    const isLatest = move({ kind: 'failed', failure });
    if (failure.reason === 'still' || !failure.pollDone) keepLooking(failure, isLatest);
    if (failure.reason !== 'too-fast') return;
    pageClock.setTimeout(() => {
      if (isLatest()) fail({ ...afterTooFast(before), pollDone: true });
    }, REVIEW_TOO_FAST_COOLDOWN_MS);
  }

  /** Looks now and then, and as soon as the server answers again, until the next step. */
  function keepLooking(failure: ShownReviewFailure, isLatest: () => boolean): void {
    const onReport = (report: InterviewReport | undefined): void => {
      if (report && isLatest()) move({ kind: 'arrived', report });
    };
    const lookNow = (): void => void look().then(onReport, () => {});
    const onGiveUp = () => move({ kind: 'failed', failure: { ...failure, pollDone: true } });
    const ends = [
      startReviewPoll({ clock: pageClock, hasReport: look, onReport, onGiveUp }),
      onServerBack(lookNow),
      useReviews.subscribe(() => {
        if (isLatest()) return;
        for (const end of ends) end();
      }),
    ];
    lookNow();
  }

  /** What has been shown is over, and so is a failure whose page is left, unless the review may come. */
  function forget(): void {
    const last = now();
    const mayCome = last.kind === 'failed' ? !last.failure.pollDone : last.kind === 'generating';
    if (!mayCome) move(IDLE);
  }

  return { key, generate: (): void => void generate(), forget };
}
