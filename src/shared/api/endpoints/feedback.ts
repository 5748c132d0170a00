/*
 * Pairs each feedback operation with its method, path and body, and leaves the request itself to
 * the helpers of `../call`. No reply goes through `checked` here, so the one type given is a claim
 * to the compiler alone.
 */
import type { FeedbackCapabilities } from '#shared/api/capabilities';
import type { RatingSubmission } from '#shared/feedback/rating';
import { at, get, post, put } from '../call';

export const feedbackEndpoints = {
  getFeedbackCapabilities: () => get<FeedbackCapabilities>('/feedbacks/capabilities'),
  createFeedback: (body: object) => post('/feedbacks', body),
  getMyFeedbacks: () => get('/feedbacks'),
  markFeedbackRead: (id: string) => post(at`/feedbacks/${id}/read`, {}),
  confirmFeedback: (id: string, resolved: boolean) =>
    post(at`/feedbacks/${id}/confirm`, { resolved }),
  getFeedbackShowcase: () => get('/feedbacks/showcase'),
  setFeedbackShowcaseName: (id: string, showNickname: boolean) =>
    put(at`/feedbacks/${id}/showcase-name`, { showNickname }),
  getInterviewRating: (interviewId: string) =>
    get<{ state: string }>(at`/feedbacks/ratings/${interviewId}`),
  // Shares its path with `getInterviewRating`; the interview's id is the only key.
  rateInterview: (interviewId: string, body: RatingSubmission) =>
    put(at`/feedbacks/ratings/${interviewId}`, body),
};
