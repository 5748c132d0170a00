import { useLayoutEffect, useMemo } from 'react';
import { api } from '../api/api';
import { useAuthStore } from '../session/auth-store';
import { AsyncViewScope } from './async-view-scope';

/**
 * Guards a view against late answers. Another user, token or server gets another scope, so whatever
 * is kept together with its scope can be told from what belonged to somebody else.
 */
export function useAsyncViewScope(viewKey: string): AsyncViewScope {
  const userId = useAuthStore((session) => session.user?.id);
  const token = useAuthStore((session) => session.token);
  const apiBase = api.getBaseURL();

  const scope = useMemo(() => {
    const isCurrent = (): boolean => {
      const session = useAuthStore.getState();
      return session.user?.id === userId && session.token === token && api.getBaseURL() === apiBase;
    };
    const isSignedIn = Boolean(viewKey && userId && token);
    return new AsyncViewScope(() => isSignedIn && isCurrent());
  }, [viewKey, userId, token, apiBase]);

  useLayoutEffect(() => {
    scope.activate();
    return () => scope.dispose();
  }, [scope]);

  return scope;
}
