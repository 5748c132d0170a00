import { type ReactNode, useEffect } from 'react';
import { type Blocker, useBlocker } from 'react-router-dom';
import { signedInId } from './hooks/use-signed-in-id';
import { useAuthStore } from './session/auth-store';

interface LeavingGuardProps {
  holdsUnsaved: boolean;
  /** Draws the question whether to leave. */
  children: (leaving: Extract<Blocker, { state: 'blocked' }>) => ReactNode;
}

/**
 * For a form that goes with its page: a reminder or the tray may open another page over it. Who is
 * signed out under the form has to leave in any case.
 */
export function LeavingGuard({ holdsUnsaved, children }: LeavingGuardProps) {
  const blocker = useBlocker(
    ({ currentLocation: from, nextLocation: to }) =>
      holdsUnsaved && from.pathname !== to.pathname && signedInId(useAuthStore.getState()) !== null,
  );
  // What has been saved meanwhile holds nobody up.
  useEffect(() => {
    if (!holdsUnsaved) blocker.proceed?.();
  }, [holdsUnsaved, blocker]);
  return holdsUnsaved && blocker.state === 'blocked' && children(blocker);
}
