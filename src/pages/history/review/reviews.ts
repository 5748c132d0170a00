import { create } from 'zustand';
import { isApiFailure, isLostReply } from '#shared/api/failure';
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
  /** `before` was on screen when the failed request began. */
  | { kind: 'failed'; failure: ShownReviewFailure; before?: ShownReviewFailure | undefined }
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
    return (isSignedIn() && (await api.getInterview(interviewId)).report) || undefined;
  }
  const lookForSure = () => sendUntilAnswered(pageClock, look);

  /** Gives the review, or nothing where the server has made it and it can't be read yet. */
  async function order(isRepeat: boolean): Promise<InterviewReport | undefined> {
    // The last request may have done its work, though it seemed to fail.
    const earlier = isRepeat && (await lookForSure());
    if (earlier) return earlier;
    try {
      await api.evaluateInterview(interviewId);
    } catch (error) {
      const found = await lookForSure().catch(() => {
        throw error;
      });
      if (found) return found;
      if (!isApiFailure(error, 'network')) throw error;
      // The line broke, and is there again. A server that is at work on the review refuses a second.
      await api.evaluateInterview(interviewId);
    }
    return lookForSure().catch(() => undefined);
  }

  async function generate(): Promise<void> {
    const last = now();
    if (isReviewUnderWay(last)) return;
    const before = last.kind === 'failed' ? last.failure : undefined;
    const isLatest = move({ kind: 'generating' });
    try {
      const report = await order(before !== undefined);
      if (!isLatest()) return;
      if (report) move({ kind: 'arrived', report });
      else fail({ reason: 'still', pollDone: false });
    } catch (error) {
      if (!isLatest()) return;
      const reason = reviewFailureReasonFor(reviewFailureInputFrom(error, navigator.onLine));
      fail({ reason, pollDone: false }, { before, mayCome: isLostReply(error) });
    }
  }

  function fail(
    failure: ShownReviewFailure,
    {
      before,
      mayCome = false,
    }: { before?: ShownReviewFailure | undefined; mayCome?: boolean } = {},
  ): void {
    const isLatest = move({ kind: 'failed', failure, before });
    if (failure.reason === 'still' || mayCome) keepLooking(failure, isLatest);
    if (failure.reason !== 'too-fast') return;
    pageClock.setTimeout(() => {
      if (isLatest()) fail(afterTooFast(before));
    }, REVIEW_TOO_FAST_COOLDOWN_MS);
  }

  /** Looks now and then, and as soon as the server answers again, until the next step. */
  function keepLooking(failure: ShownReviewFailure, isLatest: () => boolean): void {
    let report: InterviewReport | undefined;
    const hasReport = async (): Promise<boolean> => {
      report = await look();
      return report !== undefined;
    };
    const onReport = (): void => {
      if (report && isLatest()) move({ kind: 'arrived', report });
    };
    const ends = [
      startReviewPoll({
        clock: pageClock,
        hasReport,
        onReport,
        onGiveUp: () => move({ kind: 'failed', failure: { ...failure, pollDone: true } }),
      }),
      onServerBack(() => void hasReport().then(onReport, () => {})),
      useReviews.subscribe(() => {
        if (isLatest()) return;
        for (const end of ends) end();
      }),
    ];
  }

  return {
    key,
    generate: (): void => void generate(),
    /** What has been shown is over, and so is a failure whose page is left. */
    forget(): void {
      if (!isReviewUnderWay(now())) move(IDLE);
    },
  };
}
