/*
 * Builds the calls for feedback entries, their public showcase and the ratings of interviews. The
 * two lists pass through a reader before a caller sees them. Ratings are addressed by interview
 * id, the other single items by feedback id.
 */
import type { FeedbackCapabilities } from '#shared/api/capabilities';
import type { FeedbackPayload } from '#shared/feedback/draft';
import type { RatingSubmission } from '#shared/feedback/rating';
import { type FeedbackItem, readFeedbacks, sortShowcase } from '#shared/feedback/records';
import { at, checked, get, post, put } from '../api/call';
import { REQUEST_TIMEOUT_MS, uploadTimeMs } from '../api/time-limits';

export const feedbackEndpoints = {
  getFeedbackCapabilities: () => get<FeedbackCapabilities>('/feedbacks/capabilities'),
  createFeedback: (body: FeedbackPayload) => {
    // Screenshots are strings inside the body, so their joined length stands for the upload. Two
    // of 400,000 characters give 800,000, and the time for that is added to the usual limit;
    // without screenshots the size is 0.
    const size = body.screenshots?.join('').length ?? 0;
    return post('/feedbacks', body, { timeoutMs: REQUEST_TIMEOUT_MS + uploadTimeMs(size) });
  },
  getMyFeedbacks: () => checked(get('/feedbacks'), readFeedbacks),
  markFeedbackRead: (id: string) => post(at`/feedbacks/${id}/read`, {}),
  // The reply may be part of an item or nothing at all, so a caller can't replace its own copy
  // with it unseen.
  confirmFeedback: (id: string, resolved: boolean) =>
    post<Partial<FeedbackItem> | undefined>(at`/feedbacks/${id}/confirm`, { resolved }),
  getFeedbackShowcase: () => checked(get('/feedbacks/showcase'), sortShowcase),
  setFeedbackShowcaseName: (id: string, showNickname: boolean) =>
    put<{ showNickname?: boolean } | null>(at`/feedbacks/${id}/showcase-name`, { showNickname }),
  getInterviewRating: (interviewId: string) =>
    get<{ state: string }>(at`/feedbacks/ratings/${interviewId}`),
  rateInterview: (interviewId: string, body: RatingSubmission) =>
    put(at`/feedbacks/ratings/${interviewId}`, body),
};
