import { type ReactNode, useEffect, useState } from 'react';
import { Navigate, useLocation } from 'react-router-dom';
import { BootView } from '../root/boot-view';
import { useServerReach } from '../root/server-reach';
import { useAuthStore } from '../session/auth-store';
import { pageClock } from '../time/page-clock';
import { SessionCheck } from './session-check';

const session = useAuthStore.getState;

/** One for the page: whoever has come in once moves freely between its routes. */
const sessionCheck = new SessionCheck(
  {
    probe: () => session().refreshProfile(),
    token: () => session().token,
    isLoggedIn: () => session().isLoggedIn,
    onUnauthorized: (errorCode) => session().handleUnauthorized(errorCode),
  },
  pageClock,
);

/** Lets only signed-in people through, and sends the others to sign in. */
export function AuthGate({ children }: { children: ReactNode }) {
  const location = useLocation();
  const isLoggedIn = useAuthStore((state) => state.isLoggedIn);
  const isServerSilent = useServerReach((reach) => reach.isSilent);
  const [passed, setPassed] = useState(() => sessionCheck.passed);

  useEffect(() => {
    if (isLoggedIn) return sessionCheck.run(() => setPassed(true));
    sessionCheck.forget();
    setPassed(false);
  }, [isLoggedIn]);
  // A slow server gets its time; from a silent one nothing is to be expected.
  useEffect(() => {
    if (isServerSilent) setPassed(true);
  }, [isServerSilent]);

  if (!isLoggedIn) return <Navigate to="/login" replace state={{ from: location }} />;
  return passed ? children : <BootView />;
}
