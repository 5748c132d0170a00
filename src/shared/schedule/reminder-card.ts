import { t } from '#shared/text/i18n';
import { calendarDaysBetween } from '#shared/time/local-time';
import type { ReminderEntry } from './reminder-snapshot';
import { minutesUntil, nearDayWord, timeRange } from './time-texts';

export const REMINDER_CARD_ACTIONS = [
  'start',
  'join',
  'practice',
  'snooze',
  'checklist',
  'dismiss',
  'open',
] as const;

/** From here on it is time to go in, and too late to practise. */
const NEAR_MIN = 60;

export type ReminderCardAction = (typeof REMINDER_CARD_ACTIONS)[number];

export interface ReminderCardData extends Pick<ReminderEntry, 'title' | 'modeLine' | 'prepLine'> {
  scheduleId: string;
  badge: string;
  timeRange: string;
  hasMeeting: boolean;
  near: boolean;
}

/** What a card or a notification leaves to the main window. */
export interface OpenRound {
  scheduleId: string;
  action: Exclude<ReminderCardAction, 'join' | 'snooze' | 'dismiss'>;
}

/** The reminders that were not shown: found too late, or held back during an interview or a practice. */
export interface ReminderSummary {
  reason: 'missed' | 'quiet';
  items: ReminderSummaryItem[];
}

export interface ReminderSummaryItem extends Pick<ReminderEntry, 'title' | 'modeLine'> {
  scheduleId: string;
  when: string;
}

export function buildCard(entry: ReminderEntry, nowMs: number): ReminderCardData {
  const { id, title, modeLine, prepLine, meetingUrl } = entry;
  return {
    scheduleId: id,
    badge: cardBadge(entry, nowMs),
    timeRange: timeRange(entry),
    title,
    modeLine,
    prepLine,
    hasMeeting: meetingUrl !== null,
    near: minutesUntil(entry, nowMs) <= NEAR_MIN,
  };
}

function cardBadge(entry: ReminderEntry, nowMs: number): string {
  const minutes = minutesUntil(entry, nowMs);
  if (minutes <= 0) return t('schedule.relative.ongoing');
  if (minutes < 60) return t('schedule.relative.minutes', { n: minutes });
  const days = calendarDaysBetween(nowMs, entry.startAt);
  if (days === 0) return t('schedule.relative.hours', { n: Math.round(minutes / 60) });
  return nearDayWord(entry.startAt, nowMs, 2) ?? t('schedule.relative.days', { n: days });
}
