import { useQuery } from '@tanstack/react-query';
import type { FeedbackCapabilities } from '#shared/api/capabilities';
import { isNotOffered } from '#shared/api/failure';
import { FEEDBACK_CAPS_OFF, normalizeFeedbackCapabilities } from '#shared/feedback/capabilities';
import { api } from '../frame/api/api';
import { useSignedInId } from '../frame/hooks/use-signed-in-id';
import { queryClient } from '../frame/query/query-client';
import { readAnew } from '../frame/query/read-anew';

const KEY = ['account', 'feedback', 'capabilities'];

/** All off until the server has said otherwise to this very user. An outage takes nothing away. */
export function useFeedbackCapabilities(): FeedbackCapabilities {
  const userId = useSignedInId();
  const { data = FEEDBACK_CAPS_OFF } = useQuery(
    { queryKey: [...KEY, userId], queryFn: readCapabilities, enabled: userId !== null },
    // The error screen has nothing around it that would name the client.
    queryClient,
  );
  return data;
}

export const readFeedbackCapabilitiesAnew = (): Promise<void> => readAnew(queryClient, KEY);

async function readCapabilities(): Promise<FeedbackCapabilities> {
  try {
    return normalizeFeedbackCapabilities(await api.getFeedbackCapabilities());
  } catch (error) {
    if (isNotOffered(error)) return FEEDBACK_CAPS_OFF;
    throw error;
  }
}
