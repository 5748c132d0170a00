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
 * to. Any button of the same job leads back to what was `begun` for it, and fills that in anew. A
 * reminder asks for a new beginning; after an expired login the same one is the way back.
 */
export function useComingBack<State extends Kept>(name: FormName<State>) {
  const { key, state: sent } = useLocation();
  const opening: Opening = { key, sent: sent ? JSON.stringify(sent) : undefined };
  const recalled = useRecalledForm(name);
  const [back] = useState((): { left?: Recalled<State>; begun?: Said<State['brought']> } => {
    if (!recalled) return {};
    const { state, since } = recalled;
    const isSameOrder = since !== 'visit elsewhere' && opening.sent === state.opening.sent;
    if (!sent || opening.key === state.opening.key || isSameOrder) return { left: recalled };
    const job = sent.beginsAnew ? undefined : readJobPrefill(sent);
    const begun = job && goOnFor(state, job);
    return begun ? { begun } : {};
  });
  return { opening, recalled, ...back };
}

interface Work {
  isStarting: boolean;
  /** The last start has left something to read. */
  hasNews?: boolean;
}

/**
 * For the page itself. What comes during a start waits until that is over, and until its outcome
 * has been read. The order that the page was opened by changes nothing when it comes once more,
 * unless it asks for a new beginning.
 */
export function useHandOff({ isStarting, hasNews = false }: Work, reopen: () => void): void {
  const { key, state } = useLocation();
  const [opened] = useState(() => JSON.stringify(state));
  const [last, setLast] = useState({ key, isHandOff: false, cameDuringStart: false });
  if (key !== last.key) {
    const isHandOff = Boolean(state) && (state.beginsAnew || JSON.stringify(state) !== opened);
    setLast({ key, isHandOff, cameDuringStart: isStarting });
  }
  const waits = isStarting || (last.cameDuringStart && hasNews);
  const begin = useEffectEvent(reopen);
  useEffect(() => {
    if (last.isHandOff && !waits) begin();
  }, [last, waits]);
}
