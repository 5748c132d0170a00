import { useFeedbackCapabilitiesSync } from './use-feedback-capabilities';

export function FeedbackDrawerHost() {
  useFeedbackCapabilitiesSync();
  return null;
}
