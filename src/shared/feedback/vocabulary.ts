export type FeedbackType =
  'BUG' | 'SUGGESTION' | 'FEATURE' | 'COMPETITOR' | 'ACCOUNT' | 'AI_CONTENT' | 'OTHER';

/** The part of the product that a feedback is about. */
export type FeedbackModule =
  | 'interview'
  | 'practice'
  | 'review'
  | 'resume'
  | 'knowledge'
  | 'jobs'
  | 'account'
  | 'settings'
  | 'other';

export type FeedbackImpact = 'BLOCKER' | 'ANNOYING' | 'SUGGESTION';
