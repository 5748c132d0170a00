import { useEffect, useEffectEvent, useState } from 'react';
import { useNavigate } from 'react-router-dom';
import { core, tryCore } from '../frame/bridge';
import { useAuthStore } from '../frame/session/auth-store';
import { pageClock } from '../frame/time/page-clock';

/** Follows a link to the jobs that has reached the core: at once, or as soon as somebody signs in. */
export function JobsLinkOpener(): null {
  const navigate = useNavigate();
  const isSignedIn = useAuthStore(({ token }) => Boolean(token));
  const [isWaiting, setWaiting] = useState(false);

  useEffect(() => {
    const ask = async (): Promise<void> => {
      if (await tryCore('jobs:take-link')) setWaiting(true);
    };
    void ask();
    return core().on('jobs:link-arrived', ask);
  }, []);

  const follow = useEffectEvent(() => {
    setWaiting(false);
    void navigate('/jobs');
  });
  useEffect(() => {
    if (!isWaiting || !isSignedIn) return;
    // After the login page has led the way home, which would otherwise have the last word.
    const timer = pageClock.setTimeout(() => follow(), 0);
    return () => pageClock.clearTimeout(timer);
  }, [isWaiting, isSignedIn]);

  return null;
}
