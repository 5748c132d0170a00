import { useEffect } from 'react';
import { useBlocker } from 'react-router-dom';
import { signedInId } from './hooks/use-signed-in-id';
import { useAuthStore } from './session/auth-store';
import { DiscardQuestion } from './widgets/discard-question';

/**
 * For a form that goes with its page: a reminder or the tray may open another page over it, and asks
 * first. Who is signed out under the form has to leave in any case.
 */
export function LeavingGuard({ holdsUnsaved }: { holdsUnsaved: boolean }) {
  const { state, proceed, reset } = useBlocker(
    ({ currentLocation: from, nextLocation: to }) =>
      holdsUnsaved && from.pathname !== to.pathname && signedInId(useAuthStore.getState()) !== null,
  );
  // What has been saved meanwhile holds nobody up.
  useEffect(() => {
    if (!holdsUnsaved) proceed?.();
  }, [holdsUnsaved, proceed]);
  return (
    <DiscardQuestion
      open={holdsUnsaved && state === 'blocked'}
      onConfirm={() => proceed?.()}
      onCancel={() => reset?.()}
    />
  );
}
