import { type UseQueryResult, useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { isRefusal } from '#shared/api/failure';
import type { JobTarget } from '#shared/jobs/job-target';
import { type JobSchedule, listWindow, type ScheduleList } from '#shared/schedule/round';
import { api } from '../frame/api/api';
import { readAnew } from '../frame/query/read-anew';
import { pageClock } from '../frame/time/page-clock';
import { followSchedule } from './schedule-events';

export interface ScheduleData extends ScheduleList {
  /** The rounds whose result is still to be filled in, however long ago they were. */
  pending: JobSchedule[];
}

interface JobSchedules {
  /** Null until they are known. A failure keeps what was there. */
  data: ScheduleData | null;
  /** Nothing until they are known. */
  jobs: JobTarget[] | undefined;
  /** Nothing could be read, and nothing is under way. */
  failed: boolean;
  reload(): void;
}

export const NO_ROUNDS: ScheduleData = { schedules: [], conflicts: [], pending: [] };

/** The rounds of the weeks around today, and where wanted the jobs beside them. */
export function useJobSchedules(enabled: boolean, withJobs = false): JobSchedules {
  const rounds = useScheduleRead('rounds', loadRounds, enabled);
  const jobs = useScheduleRead('jobs', () => api.listJobTargets(), enabled && withJobs);
  // Without the jobs, an invitation from a known company would make a second job of it.
  const hasEnded = enabled && !(withJobs && jobs.isPending);
  return {
    data: (hasEnded && rounds.data) || null,
    jobs: jobs.data,
    failed: hasEnded && rounds.isError && rounds.data === undefined,
    reload() {
      void rounds.refetch();
      if (withJobs) void jobs.refetch();
    },
  };
}

/** A read that is made anew at every visit, and after every change to the schedule. */
export function useScheduleRead<Data>(
  name: string,
  read: () => Promise<Data>,
  enabled = true,
): UseQueryResult<Data> {
  const client = useQueryClient();
  useEffect(() => {
    return followSchedule(() => void readAnew(client, keyOf(name)));
  }, [client, name]);
  return useQuery({
    queryKey: keyOf(name),
    queryFn: read,
    staleTime: 0,
    enabled,
    // Also what came in too quick a row is worth another try.
    retry: (failures, error) => failures === 0 && !isRefusal(error),
  });
}

function keyOf(name: string): string[] {
  return ['account', 'schedule', name];
}

async function loadRounds(): Promise<ScheduleData> {
  const [list, pending] = await Promise.all([
    api.listJobSchedules(listWindow(pageClock.now())),
    api.listPendingJobScheduleResults().catch(() => []),
  ]);
  return { ...list, pending };
}
