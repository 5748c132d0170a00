import type { InterviewEndedNotice } from '#shared/interview/live-state';

interface Destination {
  path: string;
  state?: { startReview?: true };
}

interface AfterInterview {
  /** None when the window only looks for ends that it has missed. */
  notice?: InterviewEndedNotice | undefined;
  /** An interview that has ended and whose user hasn't heard of it yet. */
  endedId: string | null;
  /** The page that is open. */
  path: string;
}

/** Where the main window goes once an interview is over; it stays when there is nothing new to see. */
export function destinationAfterInterview({
  notice,
  endedId,
  path,
}: AfterInterview): Destination | undefined {
  if (notice?.home) return { path: '/' };
  if (notice?.again) return { path: '/interview-config' };
  if (endedId) {
    return { path: `/history/${endedId}`, state: notice?.review ? { startReview: true } : {} };
  }
  return notice && !path.startsWith('/history') ? { path: '/history' } : undefined;
}
