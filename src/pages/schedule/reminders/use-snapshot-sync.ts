import { useEffect, useState } from 'react';
import { buildSnapshot, remindableRounds } from '#shared/schedule/reminder-snapshot';
import { listWindow } from '#shared/schedule/round';
import { every } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';
import { api } from '../../frame/api/api';
import { core } from '../../frame/bridge';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';
import { onServerBack } from '../../frame/root/server-reach';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { pageClock } from '../../frame/time/page-clock';
import { followSchedule } from '../schedule-events';
import { DetailCache } from './detail-cache';

/** For what is changed on another device. */
const SCHEDULE_SYNC_INTERVAL_MS = 15 * 60_000;

/** After a failure, and twice as long after each further one, until it is the usual time. */
const FIRST_RETRY_MS = 3000;

/** Keeps the core's picture of the coming rounds up to date. What it has fetched ends with its component. */
export function useSnapshotSync(ownerId: string): void {
  const scope = useAsyncViewScope('reminder-snapshot');
  const prefs = usePreferencesStore((preferences) => preferences.reminders);
  const [cache] = useState(() => new DetailCache((id) => api.getJobSchedule(id)));

  useEffect(() => {
    const nextTry = new Timer(pageClock);
    let pauseMs = FIRST_RETRY_MS;

    /** Gives the rounds to the core, and says whether nothing that could be known is missing. */
    async function handOver(isWanted: () => boolean): Promise<boolean> {
      const nowMs = pageClock.now();
      const { schedules } = await api.listJobSchedules(listWindow(nowMs, 1, 31));
      const rounds = remindableRounds(schedules, nowMs);
      const details = await cache.detailsOf(rounds, isWanted);
      // After a sign-out this would put the person's interviews back on the screen and on the disk.
      if (!isWanted()) return false;
      const snapshot = buildSnapshot(ownerId, rounds, details, prefs, nowMs);
      await core().invoke('reminder:hand-over', snapshot);
      return details.size === rounds.length;
    }

    async function sync(): Promise<void> {
      const isWanted = scope.begin('snapshot');
      nextTry.clear();
      // After a failure the core goes on with what it has, until the next try.
      const isWhole = await handOver(isWanted).catch(() => false);
      if (!isWanted()) return;
      if (!isWhole) nextTry.set(pauseMs, sync);
      pauseMs = isWhole ? FIRST_RETRY_MS : Math.min(pauseMs * 2, SCHEDULE_SYNC_INTERVAL_MS);
    }

    void sync();
    const endFollowing = followSchedule(sync);
    const endCatchingUp = onServerBack(sync);
    const endTimer = every(pageClock, SCHEDULE_SYNC_INTERVAL_MS, sync);
    return () => {
      endFollowing();
      endCatchingUp();
      endTimer();
      nextTry.clear();
    };
  }, [scope, ownerId, prefs, cache]);
}
