import { useEffect, useEffectEvent } from 'react';
import { anyResumeParsing, type Resume } from '#shared/resumes/resume';
import { every } from '#shared/time/clock';
import { pageClock } from '../frame/time/page-clock';

const RESUME_POLL_MS = 3000;

/** Asks again and again while the server is still reading one of the résumés. */
export function useResumeParsePolling(
  resumes: readonly Resume[],
  refresh: () => Promise<unknown>,
): void {
  const isParsing = anyResumeParsing(resumes);
  const poll = useEffectEvent(() => {
    refresh().catch(() => {
      // The next poll is a moment away.
    });
  });
  useEffect(() => {
    if (isParsing) return every(pageClock, RESUME_POLL_MS, () => poll());
  }, [isParsing]);
}
