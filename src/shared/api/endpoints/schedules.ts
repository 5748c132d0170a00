/*
 * Describes the calls for job schedules, the reading of invites and the calendar's holidays.
 * Bodies are passed on as given.
 */
import { at, get, patch, post, remove } from '../call';
import { AI_TIMEOUT_MS } from '../time-limits';

/** Times as the server writes them; each end may stay open. */
export interface ScheduleRange {
  from?: string;
  to?: string;
}

export const scheduleEndpoints = {
  // With both ends open the address is plain `/job-schedules`, as undefined values are dropped.
  listJobSchedules: ({ from, to }: ScheduleRange = {}) =>
    get('/job-schedules', { query: { from, to } }),
  listPendingJobScheduleResults: () => get('/job-schedules/pending-result'),
  getJobSchedule: (id: string) => get(at`/job-schedules/${id}`),
  createJobSchedule: (body: object) => post('/job-schedules', body),
  updateJobSchedule: (id: string, changes: object) => patch(at`/job-schedules/${id}`, changes),
  // Differs from `updateJobSchedule` by this header alone; method and path are the same.
  rescheduleJobSchedule: (id: string, changes: object) =>
    patch(at`/job-schedules/${id}`, changes, {
      headers: { 'X-Client-Capabilities': 'schedule-calendar-v1' },
    }),
  setJobScheduleResult: (id: string, body: object) => post(at`/job-schedules/${id}/result`, body),
  deleteJobSchedule: (id: string) => remove(at`/job-schedules/${id}`),
  parseJobScheduleInvite: (body: object) =>
    post('/job-schedules/parse-invite', body, { timeoutMs: AI_TIMEOUT_MS }),
  // The years 2025 and 2026 become one value, sent as `years=2025%2C2026`.
  getCalendarHolidays: (years: readonly number[]) =>
    get('/calendar/holidays', { query: { years: years.join() } }),
};
