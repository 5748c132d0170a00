import { useEffect, useEffectEvent } from 'react';
import { useResumes } from './resume-list';
import { useResumeParsePolling } from './use-resume-parse-polling';

/** The résumés for a form that has one chosen: read as it opens, and on until all are parsed. */
export function useResumeChoice(onFailure?: () => void) {
  const list = useResumes();
  const { resumes, data, isSuccess, isError, isMissing, isFetchedAfterMount: hasAsked } = list;
  useResumeParsePolling();
  const tellFailure = useEffectEvent(() => isError && onFailure?.());
  useEffect(() => {
    if (hasAsked) tellFailure();
  }, [hasAsked]);
  return {
    resumes,
    /** The first answer has come, or has failed to. */
    hasAsked,
    /** The list is the server's of now; an earlier page may have left an older one. */
    fresh: hasAsked && isSuccess,
    /** There is nothing to choose from, because the server didn't give it. */
    isMissing,
    /** It has failed to, and was never read before. It may be asked once more just now. */
    unread: list.errorUpdateCount > 0 && data === undefined,
  };
}
