import { useEffect, useState } from 'react';
import type { RequestReply } from '#shared/bridge/app-bridge';
import { tryCore } from '../frame/bridge';

type BuildFact = 'app:version' | 'update:release-notes' | 'update:system';

/** Something about the running build, which never changes. Nothing until the core has told it. */
export function useBuildFact<N extends BuildFact>(name: N): RequestReply<N> | undefined {
  const [fact, setFact] = useState<RequestReply<BuildFact>>();
  useEffect(() => {
    void tryCore<BuildFact>(name).then(setFact);
  }, [name]);
  return fact as RequestReply<N> | undefined;
}
