import { useEffect } from 'react';
import { keysWithPrefix, readStoredJson, removeStored } from '#shared/base/page-storage';
import type { AnswerInHand } from '#shared/practice/core-link';
import { api } from '../api/api';
import { core, tryCore } from '../bridge';
import { lastingStorage } from '../lasting-storage';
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
        await handOverStoredAnswers(ownerId);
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

/** Earlier releases kept the answers that have to go before an end in page storage. */
async function handOverStoredAnswers(ownerId: string): Promise<void> {
  const scope = [api.getBaseURL(), ownerId].map(encodeURIComponent).join(':');
  const prefix = `practice-answer:v1:${scope}:`;
  for (const key of keysWithPrefix(localStorage, prefix)) {
    const answer = readStoredJson(localStorage, key) as AnswerInHand;
    await tryCore('practice:keep-answer', {
      ...answer,
      sessionId: key.slice(prefix.length),
      ownerId,
    });
    removeStored(lastingStorage, key);
  }
}
