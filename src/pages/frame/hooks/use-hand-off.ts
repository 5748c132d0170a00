import { useEffect, useEffectEvent, useLayoutEffect, useState } from 'react';
import { useLocation } from 'react-router-dom';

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
