import { useEffect, useEffectEvent } from 'react';
import { anyResumeParsing } from '#shared/resumes/resume';
import { Timer } from '#shared/time/timer';
import { pageClock } from '../frame/time/page-clock';
import { isWindowHidden } from '../frame/window-visibility';
import { useResumes } from './resume-list';

const FIRST_PAUSE_MS = 3000;
/** The longer the server has been at it, the less a moment more is noticed. */
const PAUSE_GROWTH = 1.2;
const LONGEST_PAUSE_MS = 30_000;

/** Asks again and again while the server is still reading a résumé and somebody can see the window. */
export function useResumeParsePolling(): void {
  const { resumes, refetch } = useResumes();
  const unread = resumes
    .filter((one) => anyResumeParsing([one]))
    .map(({ id, parseStatus }) => id + parseStatus)
    .join();
  const ask = useEffectEvent(() => void refetch({ cancelRefetch: false }));

  useEffect(() => {
    if (!unread) return;
    const next = new Timer(pageClock);
    const waitAndAsk = (pauseMs: number): void =>
      next.set(pauseMs, () => {
        ask();
        waitAndAsk(Math.min(pauseMs * PAUSE_GROWTH, LONGEST_PAUSE_MS));
      });
    const begin = (): void => (isWindowHidden() ? next.clear() : waitAndAsk(FIRST_PAUSE_MS));
    begin();
    document.addEventListener('visibilitychange', begin);
    return () => {
      next.clear();
      document.removeEventListener('visibilitychange', begin);
    };
  }, [unread]);
}
