import { type InviteRequest, readInviteReply } from '#shared/schedule/invite/fields';
import type {
  JobSchedule,
  JobScheduleDetail,
  Round,
  RoundBody,
  RoundOutcome,
  RoundPatch,
  ScheduleList,
  ScheduleSaveResult,
} from '#shared/schedule/round';
import { at, type Blanks, checked, get, patch, post, remove, withBlanks } from '../api/call';
import { AI_TIMEOUT_MS } from '../api/time-limits';

/** Tells the server that a round is moved by a client that knows its calendar's rules. */
export const SCHEDULE_CALENDAR_CAPABILITY = 'schedule-calendar-v1';

/** Times as the server writes them; each end may stay open. */
export interface ScheduleRange {
  from?: string;
  to?: string;
}

const ROUND: Blanks<Round> = {
  reminderOffsets: [],
  checklist: [{}],
};
const DETAIL: Blanks<JobScheduleDetail> = { ...ROUND, interviews: [{}] };
const SAVED: Blanks<ScheduleSaveResult> = { schedule: DETAIL, conflicts: [{}] };

export const scheduleEndpoints = {
  listJobSchedules: ({ from, to }: ScheduleRange = {}) =>
    withBlanks(get<ScheduleList>('/job-schedules', { query: { from, to } }), {
      schedules: [ROUND],
      conflicts: [{}],
    }),
  listPendingJobScheduleResults: () =>
    withBlanks(get<JobSchedule[]>('/job-schedules/pending-result'), [ROUND]),
  getJobSchedule: (id: string) =>
    withBlanks(get<JobScheduleDetail>(at`/job-schedules/${id}`), DETAIL),
  createJobSchedule: (body: RoundBody & { jobTargetId: string }) =>
    withBlanks(post<ScheduleSaveResult>('/job-schedules', body), SAVED),
  updateJobSchedule: (id: string, changes: RoundPatch) =>
    withBlanks(patch<ScheduleSaveResult>(at`/job-schedules/${id}`, changes), SAVED),
  /** Dormant: a round is moved like any other change of it, by `updateJobSchedule`. */
  rescheduleJobSchedule: (id: string, changes: RoundPatch) =>
    patch<ScheduleSaveResult>(at`/job-schedules/${id}`, changes, {
      headers: { 'X-Client-Capabilities': SCHEDULE_CALENDAR_CAPABILITY },
    }),
  setJobScheduleResult: (id: string, body: RoundOutcome) =>
    withBlanks(post<{ schedule: JobScheduleDetail }>(at`/job-schedules/${id}/result`, body), {
      schedule: DETAIL,
    }),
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
