import { useLayoutEffect, useMemo } from 'react';
import { api } from '../api/api';
import { AsyncViewScope } from './async-view-scope';
import { useSignedInId, whileSignedIn } from './use-signed-in-id';

/**
 * Guards a view against late answers. Another user or server gets another scope, so whatever is kept
 * together with its scope can be told from what belonged to somebody else. A renewed token changes
 * nothing of that. A view whose requests are bound to one token says so in its key.
 */
export function useAsyncViewScope(viewKey: string): AsyncViewScope {
  const userId = useSignedInId();
  const apiBase = api.getBaseURL();

  const scope = useMemo(() => {
    const isCurrent = whileSignedIn(userId);
    const isSignedIn = Boolean(viewKey && userId && apiBase);
    return new AsyncViewScope(() => isSignedIn && isCurrent());
  }, [viewKey, userId, apiBase]);

  useLayoutEffect(() => {
    scope.activate();
    return () => scope.dispose();
  }, [scope]);

  return scope;
}
