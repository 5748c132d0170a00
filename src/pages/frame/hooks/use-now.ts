import { useEffect, useReducer } from 'react';
import { every } from '#shared/time/clock';
import { pageClock } from '../time/page-clock';

/** The present time, for a view that is drawn anew as it passes: people leave windows open overnight. */
export function useNow(refreshMs = 60_000): number {
  const [, redraw] = useReducer((times: number) => times + 1, 0);
  useEffect(() => every(pageClock, refreshMs, redraw), [refreshMs]);
  return pageClock.now();
}
