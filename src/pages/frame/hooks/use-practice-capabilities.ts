import { useCallback, useEffect, useState } from 'react';
import type { PracticeCapabilities } from '#shared/api/capabilities';
import {
  type PracticeProbe,
  practiceEntryVisible,
  practiceProbeFromError,
} from '#shared/practice/visibility';
import { api } from '../api/api';
import type { AsyncViewScope } from './async-view-scope';
import { useAsyncViewScope } from './use-async-view-scope';

interface PracticeAnswer {
  probe: PracticeProbe;
  caps?: PracticeCapabilities;
}

const PENDING: PracticeAnswer = { probe: { kind: 'pending' } };

/** Whether practice sessions are offered to the signed-in user, and with what. */
export function usePracticeCapabilities() {
  const scope = useAsyncViewScope('practice-capabilities');
  const [last, setLast] = useState<{ scope: AsyncViewScope; answer: PracticeAnswer }>();

  const refresh = useCallback(() => {
    const isWanted = scope.begin('capabilities');
    if (!isWanted()) return;
    void askServer().then((answer) => {
      if (isWanted()) setLast({ scope, answer });
    });
  }, [scope]);
  useEffect(refresh, [refresh]);

  const { probe, caps } = last?.scope === scope ? last.answer : PENDING;
  return { visible: practiceEntryVisible(probe), caps, refresh };
}

async function askServer(): Promise<PracticeAnswer> {
  try {
    const caps = await api.getPracticeCapabilities();
    return { probe: { kind: 'known', enabled: caps.enabled }, caps };
  } catch (error) {
    return { probe: practiceProbeFromError(error) };
  }
}
