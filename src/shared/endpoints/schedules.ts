import { type InviteRequest, readInviteReply } from '#shared/schedule/invite/fields';
import type {
  JobSchedule,
  JobScheduleDetail,
  RoundBody,
  RoundOutcome,
  RoundPatch,
  ScheduleList,
  ScheduleSaveResult,
} from '#shared/schedule/round';
import { at, checked, get, patch, post, recordsOnly, remove } from '../api/call';
import { AI_TIMEOUT_MS } from '../api/time-limits';

/** Tells the server that a round is moved by a client that knows its calendar's rules. */
export const SCHEDULE_CALENDAR_CAPABILITY = 'schedule-calendar-v1';

/** Times as the server writes them; each end may stay open. */
export interface ScheduleRange {
  from?: string;
  to?: string;
}

export const scheduleEndpoints = {
  listJobSchedules: ({ from, to }: ScheduleRange = {}) =>
    recordsOnly(
      get<ScheduleList>('/job-schedules', { query: { from, to } }),
      'schedules',
      'conflicts',
    ),
  listPendingJobScheduleResults: () =>
    recordsOnly(get<JobSchedule[]>('/job-schedules/pending-result')),
  getJobSchedule: (id: string) => get<JobScheduleDetail>(at`/job-schedules/${id}`),
  createJobSchedule: (body: RoundBody & { jobTargetId: string }) =>
    post<ScheduleSaveResult>('/job-schedules', body),
  updateJobSchedule: (id: string, changes: RoundPatch) =>
    patch<ScheduleSaveResult>(at`/job-schedules/${id}`, changes),
  /** Dormant: a round is moved like any other change of it, by `updateJobSchedule`. */
  rescheduleJobSchedule: (id: string, changes: RoundPatch) =>
    patch<ScheduleSaveResult>(at`/job-schedules/${id}`, changes, {
      headers: { 'X-Client-Capabilities': SCHEDULE_CALENDAR_CAPABILITY },
    }),
  setJobScheduleResult: (id: string, body: RoundOutcome) =>
    post<{ schedule: JobScheduleDetail }>(at`/job-schedules/${id}/result`, body),
  deleteJobSchedule: (id: string) => remove(at`/job-schedules/${id}`),
  parseJobScheduleInvite: (body: InviteRequest) =>
    checked(
      post('/job-schedules/parse-invite', body, { timeoutMs: AI_TIMEOUT_MS }),
      readInviteReply,
    ),
  /** Dormant: the calendar shows no public holidays. */
  getCalendarHolidays: (years: readonly number[]) =>
    get('/calendar/holidays', { query: { years: years.join() } }),
};
