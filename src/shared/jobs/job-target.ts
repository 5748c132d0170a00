import type { InterviewMode } from '#shared/api/interview';
import type { TextKey } from '#shared/text/i18n';
import type { PositionCategory } from './category';

/** In the order of the board's columns. */
export const BOARD_STATUSES = [
  'WISHLIST',
  'APPLIED',
  'WRITTEN_TEST',
  'INTERVIEWING',
  'OFFER',
  'CLOSED',
] as const;

/** In the order in which they are offered. */
export const JOB_TYPES = ['CAMPUS', 'INTERN', 'SOCIAL', 'UNKNOWN'] as const;
export const JOB_CATEGORIES = ['tech', 'product', 'business', 'other'] as const;

/** The most characters that each text of a job may have. */
export const JOB_TEXT_MAX = {
  company: 100,
  position: 100,
  city: 50,
  applyUrl: 1000,
  jdContent: 5000,
  nextEventNote: 100,
  note: 500,
} as const;

export type JobStatus = (typeof BOARD_STATUSES)[number];
export type JobType = (typeof JOB_TYPES)[number];
export type JobSourceType = 'PASTE' | 'SCREENSHOT' | 'LINK_ONLY';
export type MatchLevel = 'HIGH' | 'MEDIUM' | 'LOW';

export const JOB_TYPE_TEXTS: Readonly<Record<JobType, TextKey>> = {
  CAMPUS: 'jobs.type.campus',
  INTERN: 'jobs.type.intern',
  SOCIAL: 'jobs.type.social',
  UNKNOWN: 'jobs.type.unsure',
};

export const JOB_CATEGORY_TEXTS: Readonly<Record<PositionCategory, TextKey>> = {
  tech: 'jobs.category.tech',
  product: 'jobs.category.product',
  business: 'jobs.category.business',
  other: 'jobs.category.other',
};

/** A job that the candidate wants or applies for, as the list of all of them has it. */
export interface JobTarget {
  id: string;
  company?: string;
  position: string;
  city?: string;
  jobType: JobType;
  positionCategory: PositionCategory;
  jdContent?: string | null;
  sourceType: JobSourceType;
  applyUrl: string | null;
  /** A day of the local calendar: "2025-03-31". */
  deadline: string | null;
  status: JobStatus;
  statusChangedAt: string;
  /** The next written test or interview. */
  nextEventAt: string | null;
  nextEventNote: string | null;
  note: string | null;
  /** What interviews for this job use: the tailored version, once one is final. */
  defaultResumeId: string | null;
  matchLevel?: MatchLevel;
  tailoredCount: number;
  interviewCount: number;
  updatedAt: string;
}

/** A job read by itself comes with all that belongs to it. */
export interface JobTargetDetail extends JobTarget {
  analyses: JobMatchAnalysis[];
  tailored: TailoredVersion[];
  interviews: JobInterviewSummary[];
  /** Oldest first. */
  events: JobStatusEvent[];
}

/** How well one résumé fits the job's description. */
export interface JobMatchAnalysis {
  resumeId: string;
  createdAt: string;
  /** The résumé or the description has changed since. */
  stale: boolean;
  result: MatchResult;
}

export interface MatchResult {
  level: MatchLevel;
  matched: MatchItem[];
  /** The candidate has the experience, but the résumé doesn't say so. */
  unstated: MatchItem[];
  missing: MatchItem[];
}

export interface MatchItem {
  requirement: string;
  /** What the résumé says of it. */
  evidence?: string;
  suggestion?: string;
}

/** A tailored résumé as its job lists it. */
export interface TailoredVersion {
  id: string;
  fileName: string;
  finalized: boolean;
  createdAt: string;
}

export interface JobStatusEvent {
  /** None for the entry that put the job on the board. */
  fromStatus?: JobStatus | null;
  toStatus: JobStatus;
  at: string;
}

export interface JobInterviewSummary {
  id: string;
  mode: InterviewMode;
  round: string;
  startedAt: string;
  endedAt: string | null;
  reportId: string | null;
}

export type JobTargetCreateRequest = Pick<JobTarget, 'position' | 'sourceType'> &
  Partial<
    Pick<
      JobTarget,
      'company' | 'city' | 'jobType' | 'positionCategory' | 'jdContent' | 'applyUrl' | 'deadline'
    >
  >;

/** What is cleared is sent as null. */
export type JobTargetPatch = Partial<
  Pick<JobTarget, 'status' | 'nextEventAt' | 'nextEventNote' | 'note' | 'jdContent'>
>;

export function hasDescription({ jdContent }: Pick<JobTarget, 'jdContent'>): boolean {
  return Boolean(jdContent?.trim());
}

/** Sorts the job that was changed last to the front, and one without a readable time to the end. */
export function byLatestUpdate(a: JobTarget, b: JobTarget): number {
  return (Date.parse(b.updatedAt) || 0) - (Date.parse(a.updatedAt) || 0);
}
