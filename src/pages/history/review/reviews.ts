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
  | {
      kind: 'failed';
      failure: ShownReviewFailure;
      /** What was on screen when the failed request began. */
      before?: ShownReviewFailure | undefined;
      /** The reply was lost: the server may be making the review all the same. */
      mayCome?: boolean;
    }
  /** No page has shown it yet. */
  | { kind: 'arrived'; report: InterviewReport };

type FailedReview = Extract<Review, { kind: 'failed' }>;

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

  /** Has the review made. Gives nothing where the server has made it and it can't be read yet. */
  async function order(): Promise<InterviewReport | undefined> {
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
    return lookForSure().catch(() => undefined);
  }

  async function generate(): Promise<void> {
    const last = now();
    if (isReviewUnderWay(last)) return;
    const isLatest = move({ kind: 'generating' });
    const before = last.kind === 'failed' ? last : undefined;
    if (before) {
      // The last request may have done its work, though it seemed to fail.
      const earlier = await lookForSure().catch(() => 'unread' as const);
      if (!isLatest()) return;
      if (earlier === 'unread') return fail(before.failure, before);
      if (earlier) return arrive(earlier);
    }
    try {
      const report = await order();
      if (!isLatest()) return;
      if (report) arrive(report);
      else fail({ reason: 'still', pollDone: false });
    } catch (error) {
      if (!isLatest()) return;
      const reason = reviewFailureReasonFor(reviewFailureInputFrom(error, navigator.onLine));
      fail({ reason, pollDone: false }, { before: before?.failure, mayCome: isLostReply(error) });
    }
  }

  function arrive(report: InterviewReport): void {
    move({ kind: 'arrived', report });
  }

  function fail(
    failure: ShownReviewFailure,
    { before, mayCome = false }: Pick<FailedReview, 'before' | 'mayCome'> = {},
  ): void {
    const failed: FailedReview = { kind: 'failed', failure, before, mayCome };
    const isLatest = move(failed);
    if (failure.reason === 'still' || mayCome) keepLooking(failed, isLatest);
    if (failure.reason !== 'too-fast') return;
    pageClock.setTimeout(() => {
      if (isLatest()) fail(afterTooFast(before));
    }, REVIEW_TOO_FAST_COOLDOWN_MS);
  }

  /** Looks now and then, and as soon as the server answers again, until the next step. */
  function keepLooking(failed: FailedReview, isLatest: () => boolean): void {
    let report: InterviewReport | undefined;
    const hasReport = async (): Promise<boolean> => {
      const found = await look();
      report ??= found;
      return report !== undefined;
    };
    const onReport = (): void => {
      if (report && isLatest()) arrive(report);
    };
    const lookNow = (): void => void hasReport().then(onReport, () => {});
    const ends = [
      startReviewPoll({
        clock: pageClock,
        hasReport,
        onReport,
        onGiveUp: () => move({ ...failed, failure: { ...failed.failure, pollDone: true } }),
      }),
      onServerBack(lookNow),
      useReviews.subscribe(() => {
        if (isLatest()) return;
        for (const end of ends) end();
      }),
    ];
    lookNow();
  }

  return {
    key,
    generate: (): void => void generate(),
    /** What has been shown is over, and so is a failure whose page is left, unless the review may come. */
    forget(): void {
      const last = now();
      const mayCome = last.kind === 'failed' && last.mayCome && !last.failure.pollDone;
      if (!mayCome && !isReviewUnderWay(last)) move(IDLE);
    },
  };
}
