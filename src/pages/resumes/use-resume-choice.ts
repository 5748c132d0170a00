import { useEffect, useEffectEvent, useState } from 'react';
import { useResumeStore } from './resume-store';
import { useResumeParsePolling } from './use-resume-parse-polling';

/** The résumés for a form that has one chosen: read as it opens, and on until all are parsed. */
export function useResumeChoice(onFailure?: () => void) {
  const { resumes, isKnown, loading, loadFailed, fetchResumes } = useResumeStore();
  const [hasAsked, setHasAsked] = useState(false);
  useResumeParsePolling(resumes, fetchResumes);
  const read = useEffectEvent(async () => {
    await fetchResumes().catch(() => onFailure?.());
    setHasAsked(true);
  });
  useEffect(() => void read(), []);
  return {
    resumes,
    /** The first answer has come, or has failed to. */
    hasAsked,
    /** The list is the server's of now; an earlier page may have left an older one. */
    fresh: hasAsked && isKnown && !loadFailed,
    /** None could be read yet, which isn't "none". */
    unread: hasAsked && !isKnown && !loading,
  };
}
