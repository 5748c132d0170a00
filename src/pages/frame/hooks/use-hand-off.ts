import { useEffect, useEffectEvent, useLayoutEffect, useState } from 'react';
import { useLocation } from 'react-router-dom';
import { type FormName, useRecalledForm } from '../session/form-memory';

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

/**
 * For the page itself: what its last visit has left, and whether somebody comes back to that. The
 * same reminder pressed again asks for a new beginning; after an expired login it is the way back.
 */
export function useComingBack<State extends { readonly opening: Opening }>(name: FormName<State>) {
  const { key, state } = useLocation();
  const opening: Opening = { key, sent: state ? JSON.stringify(state) : undefined };
  const recalled = useRecalledForm(name);
  const [comesBack] = useState(() => {
    if (!recalled || !state) return recalled !== undefined;
    const before = recalled.state.opening;
    const isSameOrder = recalled.since !== 'visit elsewhere' && opening.sent === before.sent;
    return opening.key === before.key || isSameOrder;
  });
  return { opening, recalled, comesBack };
}

interface Work {
  isStarting: boolean;
  /** The last start has left something to read. */
  hasNews?: boolean;
}

/**
 * For the page itself. What comes during a start waits until that is over, and until its outcome
 * has been read.
 */
export function useHandOff({ isStarting, hasNews = false }: Work, reopen: () => void): void {
  const { key, state } = useLocation();
  const [last, setLast] = useState({ key, isHandOff: false, cameDuringStart: false });
  if (key !== last.key) {
    setLast({ key, isHandOff: Boolean(state), cameDuringStart: isStarting });
  }
  const waits = isStarting || (last.cameDuringStart && hasNews);
  const begin = useEffectEvent(reopen);
  useEffect(() => {
    if (last.isHandOff && !waits) begin();
  }, [last, waits]);
}
