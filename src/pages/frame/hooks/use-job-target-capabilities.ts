import { useCallback, useEffect, useSyncExternalStore } from 'react';
import type { JobTargetCapabilities } from '#shared/api/capabilities';
import { api } from '../api/api';
import { useAuthStore } from '../session/auth-store';
import { followJobTargets } from './job-target-refresh';
import { createKeyedCache, keyedCacheKey } from './keyed-cache';
import { useAsyncViewScope } from './use-async-view-scope';

/** One answer for all views that ask; null where the server gave none. */
export const jobTargetCapabilityCache = createKeyedCache<JobTargetCapabilities | null>();

/** Which of the areas around job targets are open to the signed-in user. */
export function useJobTargetCapabilities() {
  const scope = useAsyncViewScope('job-target-capabilities');
  const key = useAuthStore(({ token, user }) =>
    token ? keyedCacheKey(api.getBaseURL(), user?.id) : null,
  );
  const entry = useSyncExternalStore(jobTargetCapabilityCache.subscribe, () =>
    key === null ? undefined : jobTargetCapabilityCache.get(key),
  );

  const refresh = useCallback(() => {
    const isWanted = scope.begin('capabilities');
    if (key === null || !isWanted()) return;
    api.getJobTargetCapabilities().then(
      (caps) => {
        if (isWanted()) jobTargetCapabilityCache.set(key, caps);
      },
      () => {
        // What was known before the failure still holds.
        if (isWanted() && !jobTargetCapabilityCache.get(key)) {
          jobTargetCapabilityCache.set(key, null);
        }
      },
    );
  }, [scope, key]);
  useEffect(refresh, [refresh]);
  useEffect(() => followJobTargets(refresh), [refresh]);

  const caps = entry?.value ?? null;
  return {
    visible: caps?.visible === true,
    boardVisible: caps?.visible === true || caps?.boardVisible === true,
    scheduleVisible: caps?.schedule?.visible === true,
    caps,
    ready: entry !== undefined,
    refresh,
  };
}
