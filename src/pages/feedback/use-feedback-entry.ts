import { isAppRouteHash } from '#shared/app-route';
import { feedbackEntryAllowed } from '#shared/feedback/paths';
import { useUpdateStore } from '../frame/stores/update-store';
import { currentRoutePath, useFeedbackDrawerStore } from './drawer-store';
import { useFeedbackCapabilities } from './use-feedback-capabilities';

/** For a screen that leads to the feedback drawer: it shows its control only while `enabled`. */
export function useFeedbackEntry(pathname = currentRoutePath()) {
  const { v2 } = useFeedbackCapabilities();
  const interviewActive = useUpdateStore((store) => store.interviewActive);
  const open = useFeedbackDrawerStore((store) => store.openDrawer);
  const isAllowed = feedbackEntryAllowed({ pathname, interviewActive });
  return { enabled: v2 && isAppRouteHash(location.hash) && isAllowed, open };
}
