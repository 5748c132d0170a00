import { useEffect, useEffectEvent } from 'react';
import { useLocation, useNavigate } from 'react-router-dom';
import { clearRelaunchResume, peekRelaunchResume } from '#shared/permissions/relaunch-markers';
import { pageClock } from '../frame/time/page-clock';

/** An application that was restarted in the middle of a start opens on the launch page. */
export function RelaunchResume(): null {
  const { pathname } = useLocation();
  const navigate = useNavigate();
  const resume = useEffectEvent(() => {
    if (!peekRelaunchResume(localStorage, pageClock.now())) clearRelaunchResume(localStorage);
    else if (pathname === '/') void navigate('/interview-config', { replace: true });
  });
  useEffect(() => resume(), []);
  return null;
}
