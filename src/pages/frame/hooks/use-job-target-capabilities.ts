import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useCallback, useEffect } from 'react';
import { isNotOffered } from '#shared/api/failure';
import { QK } from '#shared/query/keys';
import { api } from '../api/api';
import { readAnew } from '../query/read-anew';
import { followJobTargets } from './job-target-refresh';
import { useSignedInId } from './use-signed-in-id';

/** Which of the areas around job targets are open to the signed-in user. */
export function useJobTargetCapabilities() {
  const client = useQueryClient();
  const userId = useSignedInId();
  const { data: caps = null, error } = useQuery({
    queryKey: [...QK.jobTargetCapabilities, userId],
    queryFn: () => api.getJobTargetCapabilities(),
    staleTime: 0,
    enabled: userId !== null,
  });
  const refresh = useCallback(() => void readAnew(client, QK.jobTargetCapabilities), [client]);
  useEffect(() => followJobTargets(refresh), [refresh]);

  return {
    visible: caps?.visible === true,
    boardVisible: caps?.visible === true || caps?.boardVisible === true,
    scheduleVisible: caps?.schedule?.visible === true,
    /** Null until the server has said it. */
    caps,
    /** So are they where this server has none of them. */
    isKnown: caps !== null || isNotOffered(error),
    /** The first answer has come, or has failed to. */
    ready: caps !== null || error !== null,
    refresh,
  };
}
