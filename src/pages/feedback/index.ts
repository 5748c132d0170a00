export { useFeedbackDrawerStore } from './drawer-store';
export { useFeedbackCapabilities } from './use-feedback-capabilities';
export { useFeedbackEntry } from './use-feedback-entry';
