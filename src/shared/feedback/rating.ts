export const RATING_COMMENT_MAX = 200;

/** After so many dismissals in a row nobody is asked any more. */
export const RATING_MUTE_THRESHOLD = 3;
export const RATING_DISMISS_STORAGE_KEY = 'qv-feedback-rating-dismiss-streak';

export type Rating = 'UP' | 'DOWN' | 'DISMISSED';

/** Whether an interview or a practice helped. Only "DOWN" has reasons and a comment. */
export interface RatingSubmission {
  rating: Rating;
  reasons?: string[];
  comment?: string;
  appVersion?: string;
  platform: string;
}

export function parseDismissStreak(raw: string | null): number {
  const streak = Number(raw);
  return Number.isInteger(streak) && streak > 0 ? Math.min(streak, RATING_MUTE_THRESHOLD) : 0;
}

export function nextDismissStreak(previous: number, rating: Rating): number {
  return rating === 'DISMISSED' ? Math.min(Math.max(0, previous) + 1, RATING_MUTE_THRESHOLD) : 0;
}

export function isRatingMuted(streak: number): boolean {
  return streak >= RATING_MUTE_THRESHOLD;
}

export function shouldShowRating(facts: {
  enabled: boolean;
  /** What the server says of this interview; nothing until it has answered. */
  state: string | undefined;
  streak: number;
  interviewActive: boolean;
}): boolean {
  const { enabled, state, streak, interviewActive } = facts;
  return !interviewActive && enabled && state === 'ASK' && !isRatingMuted(streak);
}
