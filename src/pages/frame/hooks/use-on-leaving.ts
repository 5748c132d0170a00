import { useEffectEvent, useLayoutEffect } from 'react';
import { useAuthStore } from '../session/auth-store';

/** Calls `leave` when somebody goes to another page, and not when the session changes under this one. */
export function useOnLeaving(leave: () => void): void {
  const token = useAuthStore((session) => session.token);
  const onLeaving = useEffectEvent(leave);
  useLayoutEffect(
    () => () => {
      if (useAuthStore.getState().token === token) onLeaving();
    },
    [token],
  );
}
