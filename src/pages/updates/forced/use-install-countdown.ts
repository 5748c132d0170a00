import { useEffect, useState } from 'react';
import { every } from '#shared/time/clock';
import { pageClock } from '../../frame/time/page-clock';
import { installUpdate } from '../update-actions';

const FORCED_COUNTDOWN_S = 60;

/** The seconds until the update installs by itself. It begins anew whenever it was interrupted. */
export function useInstallCountdown(runs: boolean): number | undefined {
  const [seconds, setSeconds] = useState<number>();
  useEffect(() => {
    if (!runs) return;
    let left = FORCED_COUNTDOWN_S;
    setSeconds(left);
    const end = every(pageClock, 1000, () => {
      setSeconds(--left);
      if (left > 0) return;
      end();
      installUpdate();
    });
    return () => {
      end();
      setSeconds(undefined);
    };
  }, [runs]);
  return seconds;
}
