import { useEffect } from 'react';
import { api } from '../api/api';
import { core } from '../bridge';
import { onServerBack } from '../root/server-reach';
import { useAuthStore } from '../session/auth-store';

/** For whom the core has been asked since the page loaded, and since the server was last away. */
let replayedFor: string | undefined;

/** Has the core send the practice ends that it still holds, once for every session. */
export function usePracticeReplay(): void {
  const token = useAuthStore((session) => session.token);
  const ownerId = useAuthStore((session) => session.user?.id);

  useEffect(() => {
    if (!token || !ownerId) return;
    const scope = [api.getBaseURL(), ownerId, token].join('|');
    const replay = async (): Promise<void> => {
      if (scope === replayedFor) return;
      replayedFor = scope;
      try {
        await core().invoke('practice:replay-ends', { token, ownerId });
      } catch {
        if (replayedFor === scope) replayedFor = undefined;
      }
    };
    void replay();
    return onServerBack(() => {
      replayedFor = undefined;
      void replay();
    });
  }, [token, ownerId]);
}
