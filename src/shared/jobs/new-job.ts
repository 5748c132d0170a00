import * as v from 'valibot';
import { fieldsOf } from '#shared/base/is-record';
import { guessPositionCategory } from '#shared/launch/answer-profile';
import type { TextKey } from '#shared/text/i18n';
import { calendarDate } from '#shared/time/timestamp';
import type { PositionCategory } from './category';
import {
  JOB_TYPES,
  type JobSourceType,
  type JobTarget,
  type JobTargetCreateRequest,
  type JobType,
} from './job-target';

const JOB_IMAGE_MAX_BYTES = 5 * 1024 * 1024;
export const JOB_IMAGE_TYPES = ['image/png', 'image/jpeg', 'image/webp'];
export const APPLY_URL = /^https?:\/\/\S+$/i;

const text = v.fallback(v.string(), '');
const textOrNull = v.fallback(v.nullable(v.string()), null);

/** A model has written it, so each field may be of the wrong kind; the others still count. */
const EXTRACTION = v.object({
  company: textOrNull,
  position: text,
  city: textOrNull,
  jobType: v.fallback(v.picklist(JOB_TYPES), 'UNKNOWN'),
  jdContent: text,
  deadline: v.fallback(v.nullable(v.custom<string>(calendarDate)), null),
  applyUrl: textOrNull,
  /** How many of a recruiter's contact details the server took out. */
  redactedCount: v.fallback(v.pipe(v.number(), v.safeInteger(), v.minValue(0)), 0),
});

/** What the server found in a pasted text or a picture. */
export type JobExtraction = v.InferOutput<typeof EXTRACTION>;

/** A job on its way to the board, as its fields show it: what is unknown is empty. */
export interface NewJobForm {
  company: string;
  position: string;
  city: string;
  jobType: JobType;
  positionCategory: PositionCategory;
  deadline: string;
  applyUrl: string;
  jdContent: string;
  redactedCount: number;
  sourceType: JobSourceType;
}

export const EMPTY_LINK_FORM: NewJobForm = {
  company: '',
  position: '',
  city: '',
  jobType: 'UNKNOWN',
  positionCategory: 'other',
  deadline: '',
  applyUrl: '',
  jdContent: '',
  redactedCount: 0,
  sourceType: 'LINK_ONLY',
};

export function readJobExtraction(reply: unknown): JobExtraction {
  return v.parse(EXTRACTION, fieldsOf(reply));
}

export function newJobFormFromExtraction(
  found: JobExtraction,
  sourceType: JobSourceType,
): NewJobForm {
  return {
    ...found,
    company: found.company ?? '',
    city: found.city ?? '',
    deadline: found.deadline ?? '',
    applyUrl: found.applyUrl ?? '',
    positionCategory: guessPositionCategory(found.position, found.jdContent),
    sourceType,
  };
}

/** Why a picture isn't taken; nothing when it is. */
export function jobImageFault({ type, size }: { type: string; size: number }): TextKey | undefined {
  if (![...JOB_IMAGE_TYPES, 'image/jpg'].includes(type)) return 'jobs.add.imageType';
  return size > JOB_IMAGE_MAX_BYTES ? 'jobs.add.imageSize' : undefined;
}

/** Why a job can't be saved yet; nothing when it can. */
export function newJobFault(form: NewJobForm): TextKey | undefined {
  if (!form.position.trim()) return 'jobs.add.positionRequired';
  const link = form.applyUrl.trim();
  if (link && !APPLY_URL.test(link)) return 'jobs.add.urlInvalid';
  if (form.deadline && !calendarDate(form.deadline)) return 'jobs.add.deadlineInvalid';
  const lacksDescription = form.sourceType !== 'LINK_ONLY' && !form.jdContent.trim();
  return lacksDescription ? 'jobs.add.jdRequired' : undefined;
}

/** Whether this is the job that a request has made; its reply may have been lost. */
export function isMadeBy(wanted: JobTargetCreateRequest, job: JobTarget): boolean {
  const same = (name: 'company' | 'position' | 'jdContent' | 'applyUrl'): boolean =>
    (job[name] ?? '') === (wanted[name] ?? '');
  const names = ['company', 'position', 'jdContent', 'applyUrl'] as const;
  return job.status === 'WISHLIST' && names.every(same);
}

export function newJobRequest({ redactedCount: _, ...form }: NewJobForm): JobTargetCreateRequest {
  const texts = Object.entries(form).map(([name, text]) => [name, text.trim()]);
  const filled: typeof form = Object.fromEntries(texts.filter(([, text]) => text));
  return { ...filled, applyUrl: filled.applyUrl || null, deadline: filled.deadline || null };
}
