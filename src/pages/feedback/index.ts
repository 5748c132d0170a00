export { useFeedbackDrawerStore } from './drawer-store';
export { PostInterviewFeedbackHint } from './post-interview-hint';
export { useFeedbackCapabilities } from './use-feedback-capabilities';
export { useFeedbackEntry } from './use-feedback-entry';
