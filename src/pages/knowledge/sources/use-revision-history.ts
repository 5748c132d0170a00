/*
 * Loads the list of an answer's versions page by page and fetches the one chosen for display.
 * `loadPage` must have succeeded before `show` can do anything, as `show` takes the version's
 * number from the list. The two have separate scopes and progress, so a failure of one leaves the
 * other's result standing.
 */
import { useState } from 'react';
import type { AnswerRevisionPage } from '#shared/knowledge/answers/revisions';
import { api } from '../../frame/api/api';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';

/** A version of an answer as it is shown. */
export interface AnswerVersion {
  /** Null for an answer from before revisions. */
  revisionId: string | null;
  question: string;
  answer: string;
}

type Progress = 'idle' | 'loading' | 'failed';

export function useRevisionHistory(interviewId: string, qaId: string, entry: AnswerVersion) {
  const scope = useAsyncViewScope(`answer-history:${interviewId}:${qaId}`);
  const [list, setList] = useState<Pick<AnswerRevisionPage, 'revisions' | 'nextBeforeRevision'>>();
  const [listing, setListing] = useState<Progress>('idle');
  // `entry` only gives the first value; `number` is missing until a version has been chosen.
  const [shown, setShown] = useState<AnswerVersion & { number?: number }>(entry);
  const [choosing, setChoosing] = useState<Progress>('idle');
  // What the server last said holds until the page learns of another revision by itself.
  const [told, setTold] = useState<{ forEntry: string | null; currentId: string | null }>();
  // Tied to the entry of the render that began the request, so a reply that comes after the entry
  // has changed doesn't count.
  const noteCurrent = (currentId: string | null) =>
    setTold({ forEntry: entry.revisionId, currentId });

  async function loadPage(before?: number): Promise<void> {
    const stillWanted = scope.begin('versions');
    // Without `before` the list starts over; with it the new page is appended.
    const earlier = before === undefined ? [] : (list?.revisions ?? []);
    setListing('loading');
    try {
      const page = await api.getAnswerRevisions(interviewId, qaId, before);
      if (!stillWanted()) return;
      const revisions = [...earlier, ...page.revisions];
      // For example, 20 known ids and one repeat make 21 entries but 20 distinct ids. The error
      // ends in `failed`, and the old list stays.
      if (new Set(revisions.map(({ id }) => id)).size < revisions.length)
        throw new Error('ANSWER_PAGE_OVERLAP');
      setList({ revisions, nextBeforeRevision: page.nextBeforeRevision });
      noteCurrent(page.currentAnswerRevisionId);
      setListing('idle');
    } catch {
      if (stillWanted()) setListing('failed');
    }
  }

  async function show(revisionId: string): Promise<void> {
    const number = list?.revisions.find(({ id }) => id === revisionId)?.revisionNumber;
    if (number === undefined) return;
    const stillWanted = scope.begin('answer');
    setChoosing('loading');
    try {
      const { qa, currentAnswerRevisionId } = await api.getAnswerRevision(
        interviewId,
        qaId,
        revisionId,
      );
      if (!stillWanted()) return;
      setShown({ revisionId, number, question: qa.questionText, answer: qa.aiAnswer });
      noteCurrent(currentAnswerRevisionId);
      setChoosing('idle');
    } catch {
      if (stillWanted()) setChoosing('failed');
    }
  }

  const currentId = told?.forEntry === entry.revisionId ? told.currentId : entry.revisionId;
  return { list, listing, shown, choosing, currentId, loadPage, show };
}
