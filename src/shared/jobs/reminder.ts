import { type TextKey, t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { calendarDaysBetween, clockText, HOUR_MS } from '#shared/time/local-time';
import type { JobTarget } from './job-target';

const REMINDER_WINDOW_MS = 36 * HOUR_MS;

/** Holds "1" in page storage once the reminder was shown. An event that moves is a new one. */
export function jobReminderKey({ id, nextEventAt }: JobTarget): string {
  return `qv:job-reminder:${id}:${nextEventAt}`;
}

/** The jobs whose next event is near and wasn't announced yet, soonest first. */
export function dueReminders(
  jobs: readonly JobTarget[],
  seen: (key: string) => boolean,
  nowMs: number,
): JobTarget[] {
  return jobs
    .filter(({ status }) => status !== 'CLOSED' && status !== 'OFFER')
    .filter((job) => eventMs(job) > nowMs && eventMs(job) <= nowMs + REMINDER_WINDOW_MS)
    .filter((job) => !seen(jobReminderKey(job)))
    .sort((a, b) => eventMs(a) - eventMs(b));
}

export function reminderText(job: JobTarget, nowMs: number): string {
  const day = t(dayWord(calendarDaysBetween(nowMs, eventMs(job))));
  const what = job.nextEventNote?.trim() || t('jobs.reminder.interview');
  return joinPresent([day, clockText(eventMs(job)), job.company, job.position, what], ' ');
}

function dayWord(daysAhead: number): TextKey {
  if (daysAhead <= 0) return 'jobs.reminder.today';
  return daysAhead === 1 ? 'jobs.reminder.tomorrow' : 'schedule.day.dayAfter';
}

function eventMs({ nextEventAt }: JobTarget): number {
  return Date.parse(nextEventAt ?? '');
}
