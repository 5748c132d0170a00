import { useEffect, useState } from 'react';
import { buildSnapshot, remindableRounds } from '#shared/schedule/reminder-snapshot';
import { listWindow } from '#shared/schedule/round';
import { every } from '#shared/time/clock';
import { api } from '../../frame/api/api';
import { core } from '../../frame/bridge';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { pageClock } from '../../frame/time/page-clock';
import { followSchedule } from '../schedule-events';
import { DetailCache } from './detail-cache';

/** For what is changed on another device. */
export const SCHEDULE_SYNC_INTERVAL_MS = 15 * 60_000;

/** Keeps the core's picture of the coming rounds up to date. What it has fetched ends with its component. */
export function useSnapshotSync(ownerId: string): void {
  const scope = useAsyncViewScope('reminder-snapshot');
  const prefs = usePreferencesStore((preferences) => preferences.reminders);
  const [cache] = useState(() => new DetailCache((id) => api.getJobSchedule(id)));

  useEffect(() => {
    async function handOver(): Promise<void> {
      const isWanted = scope.begin('snapshot');
      const nowMs = pageClock.now();
      const { schedules } = await api.listJobSchedules(listWindow(nowMs, 1, 31));
      const rounds = remindableRounds(schedules, nowMs);
      const details = await cache.detailsOf(rounds, isWanted);
      // After a sign-out this would put the person's interviews back on the screen and on the disk.
      if (!isWanted()) return;
      const snapshot = buildSnapshot(ownerId, rounds, details, prefs, nowMs);
      await core().invoke('reminder:hand-over', snapshot);
    }
    // After a failure the core goes on with what it has, until the next occasion.
    const sync = (): void => void handOver().catch(() => {});

    sync();
    const endFollowing = followSchedule(sync);
    const endTimer = every(pageClock, SCHEDULE_SYNC_INTERVAL_MS, sync);
    return () => {
      endFollowing();
      endTimer();
    };
  }, [scope, ownerId, prefs, cache]);
}
