import { useState } from 'react';

interface Opening<Subject> {
  /** Stays while the dialog fades; none before it has ever been open. */
  subject: Subject | null;
  /** Another one for each opening: as a `key` it lets the dialog begin afresh. */
  key: number;
}

/** For a dialog or a drawer that is open while it has a subject. */
export function useOpening<Subject>(subject: Subject | null): Opening<Subject> {
  const [last, setLast] = useState({ given: subject, subject, key: 0 });
  if (subject === last.given) return last;
  const next =
    subject === null ? { ...last, given: null } : { given: subject, subject, key: last.key + 1 };
  setLast(next);
  return next;
}
