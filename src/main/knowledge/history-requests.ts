/*
 * Answers two requests from the page: one recovers a knowledge answer from history, the other
 * calls off the recoveries under way. Nothing is cancelled directly: each recovery notes the
 * shared epoch when it is asked, and once that number has risen its isCurrent check is false for
 * good. The work itself is left to recoverFromHistory, which gets its checks from here.
 */
import type { IpcMainInvokeEvent } from 'electron';
import * as v from 'valibot';
import { isMainFrameOf } from '#shared/app-route';
import type { KnowledgeHistoryRequest } from '#shared/knowledge/answers/recovery';
import { demand } from '#shared/knowledge/checks';
import { liveContext } from '../activity/live-context';
import { answer } from '../bridge/answer';
import { getMainWindow } from '../bridge/open-windows';
import { tell } from '../bridge/tell';
import { bareServer } from '../server/index';
import { backgroundClock } from '../time/system-clock';
import { onPageGone } from '../windows/page-gone';
import { recoverFromHistory } from './history-recovery';
import { journalRoot } from './journal-root';

const MAX_RUNNING_RECOVERIES = 4;
const KNOWLEDGE_CODE = /^KNOWLEDGE_[A-Z_]+$/;

/** The recovery reads its request by itself, since each way of being wrong has its own code. */
const AsSent = v.custom<KnowledgeHistoryRequest>(() => true);

let epoch = 0;
let running = 0;

/** The login or the page has changed: every recovery under way stops at its next step. */
export function invalidateKnowledgeHistory(): void {
  epoch++;
}

export function registerKnowledgeHistoryIPC(): void {
  answer('knowledge-history:invalidate', {
    refused: { ok: false },
    reply() {
      invalidateKnowledgeHistory();
      return { ok: true };
    },
  });
  answer('knowledge-history:recover', { read: [AsSent], reply: recoverFor });
}

async function recoverFor(request: unknown, event: IpcMainInvokeEvent) {
  const window = getMainWindow();
  const page = event.sender;
  if (!window || page.isDestroyed()) return null;
  demand(isMainFrameOf(event, window), 'KNOWLEDGE_HISTORY_SENDER_FORBIDDEN');
  demand(running < MAX_RUNNING_RECOVERIES, 'KNOWLEDGE_HISTORY_BUSY');

  const askedIn = epoch;
  const isCurrent = () =>
    epoch === askedIn &&
    getMainWindow() === window &&
    !page.isDestroyed() &&
    isMainFrameOf(event, window);
  const isRunning = (interviewId: string) => liveContext.interviewIdRef === interviewId;
  const onUnauthorized = () => isCurrent() && tell(window, 'interview:login-expired', {});
  const options = { root: journalRoot(), clock: backgroundClock, server: bareServer };
  // Nothing is awaited between the check of the limit and this line, so two requests can't both
  // take the last place: with 4 running, the next is refused.
  running++;
  const stopWatching = onPageGone(page, invalidateKnowledgeHistory);
  try {
    // The await keeps the place taken until the recovery has ended, and lets the catch see its
    // rejection.
    return await recoverFromHistory({ ...options, isCurrent, isRunning, onUnauthorized }, request);
  } catch (error) {
    // A message such as KNOWLEDGE_HISTORY_BUSY would pass unchanged, while "fetch failed" becomes
    // KNOWLEDGE_HISTORY_FAILED.
    const hasOwnCode = error instanceof Error && KNOWLEDGE_CODE.test(error.message);
    throw hasOwnCode ? error : new Error('KNOWLEDGE_HISTORY_FAILED');
  } finally {
    running--;
    stopWatching();
  }
}
