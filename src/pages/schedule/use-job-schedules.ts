import { type UseQueryResult, useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { isRefusal } from '#shared/api/failure';
import type { JobTarget } from '#shared/jobs/job-target';
import { monthGrid } from '#shared/schedule/calendar';
import {
  asksForResult,
  isOfOpenJob,
  type JobSchedule,
  listWindow,
  type ScheduleList,
} from '#shared/schedule/round';
import { addDays } from '#shared/time/local-time';
import { api } from '../frame/api/api';
import { readAnew } from '../frame/query/read-anew';
import { pageClock } from '../frame/time/page-clock';
import { followSchedule } from './schedule-events';

/** As far back as the server gives it at once, less a day: one with a change of the clocks is longer. */
const PAST_DAYS = 278;
const FUTURE_DAYS = 120;

type Span = ReturnType<typeof listWindow>;

export interface ScheduleData extends ScheduleList {
  /** What lies outside hasn't been read. */
  span: Span;
  /**
   * The rounds whose result is still to be filled in, however long ago they were. Those whose owner
   * has said that they wait for it come last.
   */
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

/** The rounds of the months around today, and where wanted the jobs beside them. */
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

/** The rounds of the month around a day, with the whole weeks at its ends. Null where `known` has them. */
export function useFarMonth(
  dayMs: number,
  known: ScheduleData | null,
): UseQueryResult<ScheduleList> | null {
  const days = monthGrid(dayMs).flat();
  const midnight = (day = 0, daysLater = 0) => new Date(addDays(day, daysLater)).toISOString();
  const span: Span = { from: midnight(days[0]), to: midnight(days.at(-1), 1) };
  const isFar = known !== null && (span.from < known.span.from || span.to > known.span.to);
  const rounds = useScheduleRead(`from ${span.from}`, () => api.listJobSchedules(span), isFar);
  return isFar ? rounds : null;
}

/** A read that is made anew at every visit, and after every change to the schedule. */
function useScheduleRead<Data>(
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
  const nowMs = pageClock.now();
  const span = listWindow(nowMs, PAST_DAYS, FUTURE_DAYS);
  const [list, pending] = await Promise.all([
    api.listJobSchedules(span),
    api.listPendingJobScheduleResults().catch(() => undefined),
  ]);
  // The server's clock says what is over, as this computer's may be wrong.
  const waiting =
    pending?.filter(isOfOpenJob) ?? list.schedules.filter((round) => asksForResult(round, nowMs));
  const isAnswered = ({ status }: JobSchedule): number => Number(status === 'DONE');
  return { ...list, span, pending: waiting.toSorted((a, b) => isAnswered(a) - isAnswered(b)) };
}
