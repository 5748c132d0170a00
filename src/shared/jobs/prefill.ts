import { isRecord } from '#shared/base/is-record';
import { joinPresent } from '#shared/text/join-present';
import { JOB_TYPES, type JobTarget, type JobType } from './job-target';

/** As much of a job description as the forms before an interview or a practice take. */
export const INTERVIEW_JD_UI_MAX = 2000;
const NAME_MAX = 100;
const ROUND_MAX = 30;

/** What a job hands to the launch page or the practice set-up, in the navigation state. */
export interface JobPrefill {
  jobTargetId: string;
  position: string;
  company: string;
  jd: string;
  positionCategory: string | null;
  jobType?: JobType;
  resumeId: string | null;
  /** The scheduled round that the session belongs to, and what that round is called. */
  jobScheduleId?: string;
  round?: string;
}

export function jobPrefill(
  job: JobTarget,
  resumeId?: string | null,
  jobScheduleId?: string,
): JobPrefill {
  return {
    jobTargetId: job.id,
    position: cut(job.position, NAME_MAX),
    company: cut(job.company, NAME_MAX),
    jd: cut(job.jdContent, INTERVIEW_JD_UI_MAX),
    // Whoever saves no more than a link is asked for no category: the title says more than "other".
    positionCategory: job.sourceType === 'LINK_ONLY' ? null : job.positionCategory,
    jobType: job.jobType,
    resumeId: resumeId ?? job.defaultResumeId,
    ...(jobScheduleId && { jobScheduleId }),
  };
}

export function readJobPrefill(navigationState: unknown): JobPrefill | undefined {
  const sent = isRecord(navigationState) ? navigationState.jobPrefill : undefined;
  if (!isRecord(sent) || typeof sent.jobTargetId !== 'string') return undefined;
  if (typeof sent.position !== 'string') return undefined;
  const jobType = JOB_TYPES.find((type) => type === sent.jobType);
  const jobScheduleId = textOrNull(sent.jobScheduleId);
  const round = cut(textOrNull(sent.round)?.trim(), ROUND_MAX);
  return {
    jobTargetId: sent.jobTargetId,
    position: cut(sent.position, NAME_MAX),
    company: cut(sent.company, NAME_MAX),
    jd: cut(sent.jd, INTERVIEW_JD_UI_MAX),
    positionCategory: textOrNull(sent.positionCategory),
    ...(jobType && { jobType }),
    resumeId: textOrNull(sent.resumeId),
    ...(jobScheduleId && { jobScheduleId }),
    ...(round && { round }),
  };
}

export function jobOptionLabel(
  { position, company }: Pick<JobTarget, 'position' | 'company'>,
  statusLabel: string,
): { title: string; sub: string } {
  return { title: position, sub: joinPresent([company, statusLabel]) };
}

function cut(value: unknown, max: number): string {
  return textOrNull(value)?.slice(0, max) ?? '';
}

function textOrNull(value: unknown): string | null {
  return typeof value === 'string' ? value : null;
}
