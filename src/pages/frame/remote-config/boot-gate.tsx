import { type ReactNode, useEffect, useLayoutEffect, useState } from 'react';
import { BOOT_FADE_MS } from '#shared/remote-config/boot';
import { useServerReach } from '../root/server-reach';
import { useAuthStore } from '../session/auth-store';
import { pageClock } from '../time/page-clock';
import { isBootWaiting, startBoot } from './boot';
import { useRemoteConfigStore } from './remote-config-store';

/** The animation is taken away again once it has surely run. */
const FADE_REMOVED_AFTER_MS = BOOT_FADE_MS + 50;

interface BootGateProps {
  /** The first screen, while nobody knows what the pages may offer. */
  fallback: ReactNode;
  children: ReactNode;
}

export function BootGate({ fallback, children }: BootGateProps) {
  const [hadToWait] = useState(isBootWaiting);
  const [ready, setReady] = useState(!hadToWait);
  const isServerSilent = useServerReach((reach) => reach.isSilent);

  useEffect(() => startBoot(pageClock, () => setReady(true)), []);
  useEffect(() => {
    if (isServerSilent) setReady(true);
  }, [isServerSilent]);
  useEffect(refreshForNewUsers, []);
  // Before the page is painted, or it would show for a moment, vanish and fade in.
  useLayoutEffect(() => {
    if (ready && hadToWait) return fadeIn();
  }, [ready, hadToWait]);

  return ready ? children : fallback;
}

function refreshForNewUsers(): () => void {
  return useAuthStore.subscribe((session, before) => {
    const userId = session.user?.id;
    if (userId && userId !== before.user?.id) void useRemoteConfigStore.getState().refreshAccount();
  });
}

function fadeIn(): () => void {
  const root = document.getElementById('root');
  if (!root) return () => {};
  root.style.animation = `qv-fade-in ${BOOT_FADE_MS}ms ease-out`;
  const remove = (): void => {
    root.style.animation = '';
  };
  const timer = pageClock.setTimeout(remove, FADE_REMOVED_AFTER_MS);
  return () => {
    pageClock.clearTimeout(timer);
    remove();
  };
}
