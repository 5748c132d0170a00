import { tryCore } from '../bridge';
import { useAuthStore } from '../session/auth-store';

/** Keeps the core informed whether somebody is signed in, first once the server has confirmed it. */
export function startLaunchAuthStateReporter(): () => void {
  const report = (isLoggedIn: boolean): void => void tryCore('launch:login-state', isLoggedIn);
  let active = true;
  void confirmSession().then((isLoggedIn) => {
    if (active) report(isLoggedIn);
  });
  const endFollowing = useAuthStore.subscribe((session, before) => {
    if (session.isLoggedIn !== before.isLoggedIn) report(session.isLoggedIn);
  });
  return () => {
    active = false;
    endFollowing();
  };
}

async function confirmSession(): Promise<boolean> {
  const session = useAuthStore.getState;
  try {
    if (session().isLoggedIn) {
      await session().refreshProfile();
      // Later, new tokens would mount a page anew under the hands of whoever types there. Before this
      // answer, a silent server would hold up every request that needs them.
      session().renewAgedLogin();
    }
  } catch {
    // Only a refusal ends a session, and the store has seen that one.
  }
  return session().isLoggedIn;
}
