/*
 * Asks the server about practice sessions, apart for each user id, and turns the outcome into a
 * flag for the entry. An area that is absent is kept as an ordinary answer, while other failures
 * are thrown on, so that the query counts them and keeps any earlier data.
 */
import { useQuery } from '@tanstack/react-query';
import type { PracticeCapabilities } from '#shared/api/capabilities';
import {
  type PracticeProbe,
  practiceEntryVisible,
  practiceProbeFromError,
} from '#shared/practice/visibility';
import { QK } from '#shared/query/keys';
import { api } from '../api/api';
import { useSignedInId } from './use-signed-in-id';

interface PracticeAnswer {
  probe: PracticeProbe;
  caps?: PracticeCapabilities;
}

/** Whether practice sessions are offered to the signed-in user, and with what. */
export function usePracticeCapabilities() {
  const userId = useSignedInId();
  const { data, errorUpdateCount } = useQuery({
    queryKey: [...QK.practiceCapabilities, userId],
    queryFn: askServer,
    staleTime: 0,
    enabled: userId !== null,
  });
  // The count outlasts a new fetch, which clears the error while there is no data. Judged by the
  // error, the probe would fall back to pending at each new try.
  const { probe, caps }: PracticeAnswer = data ?? {
    // Also while it is asked again after a failure.
    probe: { kind: errorUpdateCount > 0 ? 'unknown' : 'pending' },
  };
  return { visible: practiceEntryVisible(probe), caps };
}

async function askServer(): Promise<PracticeAnswer> {
  try {
    const caps = await api.getPracticeCapabilities();
    return { probe: { kind: 'known', enabled: caps.enabled }, caps };
  } catch (error) {
    const probe = practiceProbeFromError(error);
    if (probe.kind === 'absent') return { probe };
    throw error;
  }
}
