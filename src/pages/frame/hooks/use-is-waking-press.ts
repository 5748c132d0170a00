import { useRef, useState } from 'react';
import { useWindowEvent } from '../dom-events';

/** The press follows the focus within a few milliseconds, and nobody aims anew this fast. */
const WAKING_PRESS_MS = 200;

/**
 * Whether the newest press of the mouse has brought the window to the front. On Windows the page gets
 * that press, too, though nothing on it was meant. A press that only takes the focus back from a frame
 * inside the page comes before that focus, and so counts as meant.
 */
export function useIsWakingPress(): boolean {
  const [isWaking, setWaking] = useState(false);
  const focusedAt = useRef(Number.NEGATIVE_INFINITY);
  // The events say when they happened, however long a busy page lets them wait.
  useWindowEvent('focus', ({ timeStamp }) => {
    focusedAt.current = timeStamp;
  });
  useWindowEvent(
    'mousedown',
    ({ timeStamp }) => setWaking(timeStamp - focusedAt.current < WAKING_PRESS_MS),
    { first: true },
  );
  return isWaking;
}
