import { useEffect, useEffectEvent, useLayoutEffect, useState } from 'react';
import { useLocation } from 'react-router-dom';
import { readJobPrefill } from '#shared/jobs/prefill';
import { goOnFor, type Said } from '#shared/launch/job-form';
import { type FormName, type Recalled, useRecalledForm } from '../session/form-memory';

/**
 * Some pages are filled from the navigation state as they open. A reminder's card can send them
 * another one while they are open: then they are left, and opened again for that.
 */

/** For the route of such a page, which draws it only while `isOpen`. */
export function useReopening(): { isOpen: boolean; reopen(): void } {
  const [isOpen, setOpen] = useState(true);
  useLayoutEffect(() => {
    if (isOpen) return;
    // Measured while it is empty, the column scrolls back to its top.
    document.body.getBoundingClientRect();
    setOpen(true);
  }, [isOpen]);
  return { isOpen, reopen: () => setOpen(false) };
}

/** The navigation that has filled such a page. */
export interface Opening {
  readonly key: string;
  /** Its state, as text. */
  readonly sent: string | undefined;
}

/** What such a page keeps for its next visit. */
interface Kept extends Said {
  readonly opening: Opening;
}

/**
 * For the page itself: what its last visit has left, and as `left` what of that somebody comes back
 * to. Any button of the same job leads back to what was `begun` for it, and fills that in anew.
 */
export function useComingBack<State extends Kept>(name: FormName<State>) {
  const { key, state: sent } = useLocation();
  const recalled = useRecalledForm(name);
  const [back] = useState((): Back<State> => {
    const opening: Opening = { key, sent: sent ? JSON.stringify(sent) : undefined };
    if (!recalled) return { opening };
    const { state, since } = recalled;
    // A start goes on for its own job, and what has been sent since still waits for its end.
    if (since === 'new token') return { opening: state.opening, left: recalled };
    const isSameOrder = since === 'new login' && opening.sent === state.opening.sent;
    const isWayBack = key === state.opening.key || (isSameOrder && !sent?.fromReminder);
    if (!sent || isWayBack) return { opening, left: recalled };
    const job = readJobPrefill(sent);
    const begun = job && goOnFor(state, job, sent.fromReminder);
    return { opening, ...(begun && { begun }) };
  });
  return { recalled, ...back };
}

interface Back<State extends Kept> {
  readonly opening: Opening;
  readonly left?: Recalled<State>;
  readonly begun?: Said<State['brought']>;
}

interface Work {
  isStarting: boolean;
  /** The last start has left something to read. */
  hasNews?: boolean;
}

/**
 * For the page itself. What comes during a start waits until that is over, and until its outcome
 * has been read. The order that the page was opened by changes nothing when it comes once more,
 * except from a reminder: that is about its own round, whatever was typed since.
 */
export function useHandOff(
  opening: Opening,
  { isStarting, hasNews = false }: Work,
  reopen: () => void,
): void {
  const { key, state } = useLocation();
  const [last, setLast] = useState({ key, cameDuringStart: key !== opening.key });
  if (key !== last.key) setLast({ key, cameDuringStart: isStarting });
  const isNew = state && (state.fromReminder || JSON.stringify(state) !== opening.sent);
  const isDue = key !== opening.key && Boolean(isNew);
  const waits = isStarting || (last.cameDuringStart && hasNews);
  const begin = useEffectEvent(reopen);
  useEffect(() => {
    if (isDue && !waits) begin();
  }, [isDue, waits]);
}
