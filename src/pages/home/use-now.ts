import { useEffect, useState } from 'react';
import { every } from '#shared/time/clock';
import { pageClock } from '../frame/time/page-clock';

const REFRESH_MS = 30_000;

/** The present time, for what a page shows by the hour: people leave the window open overnight. */
export function useNow(): Date {
  const [nowMs, setNowMs] = useState(() => pageClock.now());
  useEffect(() => every(pageClock, REFRESH_MS, () => setNowMs(pageClock.now())), []);
  return new Date(nowMs);
}
