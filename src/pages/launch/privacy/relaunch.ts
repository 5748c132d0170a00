import { App } from 'antd';
import { useState } from 'react';
import type { RequestReply } from '#shared/bridge/app-bridge';
import { draftToStore } from '#shared/launch/stored-draft';
import {
  clearRelaunchMarkers,
  markRelaunchResume,
  markScreenSettingsVisited,
} from '#shared/permissions/relaunch-markers';
import { t } from '#shared/text/i18n';
import { sleep } from '#shared/time/clock';
import { onMac, tryCore } from '../../frame/bridge';
import { lastingStorage } from '../../frame/lasting-storage';
import { useAuthStore } from '../../frame/session/auth-store';
import { readKeptForm } from '../../frame/session/form-memory';
import { pageClock } from '../../frame/time/page-clock';
import { LAUNCH_FORM } from '../form/launch-draft';

const RELAUNCH_RETRY_DELAY_MS = 400;

const DECIDED: readonly unknown[] = ['interview-active', 'practice-active', 'user-stays'];

type Reply = RequestReply<'permission:relaunch'> | undefined;
type Toasts = ReturnType<typeof App.useApp>['message'];

/** After the restart, the start of the interview goes on where it was left, with the same form. */
export function markRelaunch({ settingsVisited }: { settingsVisited: boolean }): void {
  const userId = useAuthStore.getState().user?.id;
  const draft = readKeptForm(LAUNCH_FORM);
  const form = userId && draft && draftToStore(userId, draft);
  markRelaunchResume(lastingStorage, pageClock.now(), form);
  if (settingsVisited) markScreenSettingsVisited(lastingStorage, pageClock.now());
}

/**
 * Gives whether the application is on its way out. When it isn't, people have been told why, or have
 * said so themselves.
 */
export async function relaunchWithRetry(toasts: Toasts): Promise<boolean> {
  let reply = await askToRelaunch();
  if (!reply?.ok && !isDecided(reply)) {
    await sleep(pageClock, RELAUNCH_RETRY_DELAY_MS);
    reply = await askToRelaunch();
  }
  if (reply?.ok) return true;

  clearRelaunchMarkers(localStorage);
  if (onMac() && reply?.reason !== 'user-stays') {
    const why = isDecided(reply) ? 'relaunchBlocked' : 'relaunchFailed';
    void toasts.warning({
      key: 'permission-relaunch-failed',
      content: t(`privacy.permGuide.${why}`),
    });
  }
  return false;
}

/** For a button. It stays `running` once the restart is accepted: the page is about to end. */
export function useRelaunchAction() {
  const { message } = App.useApp();
  const [running, setRunning] = useState(false);
  async function relaunch(): Promise<void> {
    setRunning(true);
    markRelaunch({ settingsVisited: true });
    setRunning(await relaunchWithRetry(message));
  }
  return { running, relaunch };
}

async function askToRelaunch(): Promise<Reply> {
  const reply = await tryCore('permission:relaunch');
  if (!reply?.ok)
    console.warn('[permission:relaunch] not accepted:', reply?.reason ?? 'no-response');
  return reply;
}

/** Asking again would change nothing: an interview or a practice runs, or somebody has said no. */
function isDecided(reply: Reply): boolean {
  return !reply?.ok && DECIDED.includes(reply?.reason);
}
