import type { JobInterviewSummary, JobStatus } from '#shared/jobs/job-target';
import { addDays, MINUTE_MS, startOfDay } from '#shared/time/local-time';
import type { ReminderItem } from './reminder-prefs';

export const SCHEDULE_LIMITS = {
  maxRoundsPerJob: 20,
  maxSchedulesPerUser: 500,
  /** The least that people need between two interviews. */
  conflictBufferMin: 15,
  defaultDurationMin: 60,
  minDurationMin: 5,
  maxDurationMin: 600,
  /** So long after a round the server keeps its meeting details and its address. */
  meetingRetentionDays: 30,
  dailyParseLimit: 20,
  inviteTextMaxChars: 4000,
  listDefaultPastDays: 1,
  listDefaultFutureDays: 60,
  listMaxSpanDays: 400,
  checklistMaxItems: 20,
} as const;

/** The most characters that each text of a round may have. */
export const ROUND_TEXT_MAX = {
  roundLabel: 20,
  meetingUrl: 1000,
  meetingCode: 40,
  passcode: 20,
  address: 200,
  interviewer: 60,
  prepNote: 1000,
  resultNote: 200,
  nextStep: 100,
  checklistItem: 100,
} as const;

/** These three lists are in the order in which they are offered. */
export const SCHEDULE_RESULTS = ['PENDING', 'PASSED', 'FAILED', 'WITHDRAWN'] as const;
export const SCHEDULE_MODES = ['VIDEO', 'PHONE', 'ONSITE'] as const;
export const MEETING_PLATFORMS = [
  'TENCENT_MEETING',
  'FEISHU',
  'DINGTALK',
  'ZOOM',
  'TEAMS',
  'WECHAT',
  'OTHER',
] as const;

/** Only the server sets "RESCHEDULED". */
export type ScheduleStatus = 'SCHEDULED' | 'DONE' | 'CANCELLED' | 'RESCHEDULED' | 'NO_SHOW';
export type ScheduleResult = (typeof SCHEDULE_RESULTS)[number];
export type ScheduleMode = (typeof SCHEDULE_MODES)[number];
export type MeetingPlatform = (typeof MEETING_PLATFORMS)[number];

/** These two go into calendar files, and are the same in every language. */
export const MODE_LABELS: Readonly<Record<ScheduleMode, string>> = {
  VIDEO: '视频面试',
  PHONE: '电话面试',
  ONSITE: '现场面试',
};

export const PLATFORM_LABELS: Readonly<Record<MeetingPlatform, string>> = {
  TENCENT_MEETING: '腾讯会议',
  FEISHU: '飞书',
  DINGTALK: '钉钉',
  ZOOM: 'Zoom',
  TEAMS: 'Teams',
  WECHAT: '微信',
  OTHER: '其他',
};

export interface RoundJob {
  id: string;
  company: string | null;
  position: string;
  status?: JobStatus;
}

export interface ChecklistItem {
  id: string;
  text: string;
  done: boolean;
}

/** One booked interview: what both its row in the list and its detail say. */
export interface Round {
  id: string;
  jobTargetId: string;
  job: RoundJob;
  roundNo: number;
  /** "二面", or with its type "二面 · 技术面". */
  roundLabel: string | null;
  startAt: string;
  durationMin: number;
  /** The other side's zone. Where it is named, the round's times are those of its clocks. */
  timeZone: string;
  /** Such a round starts at the local midnight of `startDate`, "2026-10-21", and lasts the day. */
  allDay?: boolean;
  startDate?: string;
  status: ScheduleStatus;
  result: ScheduleResult;
  mode: ScheduleMode | null;
  platform: MeetingPlatform | null;
  /** Empty when the user's default reminders apply. */
  reminderOffsets: number[];
  /** "off", "custom", or anything else for the defaults. It wins over `reminderOffsets`. */
  reminder?: { mode: string; items: ReminderItem[] };
  /** Null for the job's default résumé. */
  resumeId: string | null;
  resultNote: string | null;
  checklist: ChecklistItem[];
  /** Counts the changes, for calendars. */
  sequence: number;
  updatedAt: string;
}

/** A round as the list has it. */
export interface JobSchedule extends Round {
  meeting: { hasUrl: boolean };
}

export interface Meeting {
  url: string | null;
  code: string | null;
  passcode: string | null;
  dialIn: string | null;
  platform: MeetingPlatform | null;
}

/** Only a round read by itself says how to get there. */
export interface JobScheduleDetail extends Round {
  meeting: Meeting | null;
  address: string | null;
  meetingPurgedAt: string | null;
  interviewer: string | null;
  prepNote: string | null;
  nextStep: string | null;
  resumeName?: string;
  interviews: ScheduleInterviewLink[];
}

/** An interview or a practice that was started from a round. */
export type ScheduleInterviewLink = Omit<JobInterviewSummary, 'round'>;

export interface ScheduleConflictPair {
  aId: string;
  bId: string;
}

export interface ScheduleList {
  schedules: JobSchedule[];
  conflicts: ScheduleConflictPair[];
}

export type ScheduleConflict = Pick<RoundJob, 'company' | 'position'> &
  Pick<Round, 'roundNo' | 'roundLabel'>;

/** Some servers say no more than that a round is saved. */
export type ScheduleSaveResult = {
  schedule?: JobScheduleDetail | null;
  conflicts?: ScheduleConflict[];
} | null;

export interface RoundBody
  extends Pick<Round, 'roundNo' | 'roundLabel' | 'startAt' | 'durationMin' | 'timeZone'>,
    Pick<Round, 'mode' | 'platform' | 'resumeId' | 'reminderOffsets'>,
    Pick<JobScheduleDetail, 'address' | 'interviewer' | 'prepNote'> {
  meeting: Pick<Meeting, 'url' | 'code' | 'passcode'> | null;
}

export type RoundPatch = Partial<RoundBody & Pick<Round, 'checklist'>>;

export type RoundOutcome = Partial<
  Pick<JobScheduleDetail, 'result' | 'resultNote' | 'nextStep'>
> & {
  status?: Exclude<ScheduleStatus, 'RESCHEDULED'>;
};

export type TimeSpan = Pick<Round, 'startAt' | 'durationMin'>;

export function startMs({ startAt }: Pick<Round, 'startAt'>): number {
  return Date.parse(startAt);
}

export function endMs(span: TimeSpan): number {
  return startMs(span) + span.durationMin * MINUTE_MS;
}

/** A round without a time of its own lasts its whole day. */
export function isOver(round: TimeSpan & Pick<Round, 'allDay'>, nowMs: number): boolean {
  return (round.allDay ? addDays(startMs(round), 1) : endMs(round)) <= nowMs;
}

/** One that is going on counts too. */
export function isUpcoming(round: Round, nowMs: number): boolean {
  return round.status === 'SCHEDULED' && endMs(round) > nowMs;
}

export function needsResult(round: Round, nowMs: number): boolean {
  if (round.status === 'DONE') return round.result === 'PENDING';
  return round.status === 'SCHEDULED' && endMs(round) <= nowMs;
}

/** After an offer, or once its job has ended, nobody need fill in what came of a round. */
export function isOfOpenJob({ job }: Round): boolean {
  return job.status !== 'OFFER' && job.status !== 'CLOSED';
}

export function asksForResult(round: Round, nowMs: number): boolean {
  return isOfOpenJob(round) && needsResult(round, nowMs);
}

/** It doesn't take place, at least not at its time. */
export function isCalledOff({ status }: Pick<Round, 'status'>): boolean {
  return status === 'CANCELLED' || status === 'RESCHEDULED';
}

export function byStart(a: Round, b: Round): number {
  return startMs(a) - startMs(b) || a.id.localeCompare(b.id);
}

/** The order of the rounds of one job. */
export function byTurn(a: Round, b: Round): number {
  return startMs(a) - startMs(b) || a.roundNo - b.roundNo;
}

/** Whole days around today, as the list is asked for them. */
export function listWindow(
  nowMs: number,
  pastDays = 45,
  futureDays = 120,
): { from: string; to: string } {
  const midnight = (days: number) => new Date(startOfDay(addDays(nowMs, days))).toISOString();
  return { from: midnight(-pastDays), to: midnight(futureDays + 1) };
}
