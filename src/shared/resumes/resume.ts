import { entries, text } from './fields';

export type ParseStatus = 'PENDING' | 'PARSING' | 'COMPLETED' | 'FAILED';

/** A file that the candidate uploaded, or a version that the server tailored from one for a job. */
export interface Resume {
  id: string;
  fileName: string;
  parseStatus: ParseStatus;
  parsedData?: ParsedResume;
  /** "TAILORED" for a tailored version; anything else marks an uploaded file. */
  origin?: string;
  /** Only in a tailored version: the résumé it was made from, and the job it was made for. */
  baseResumeId?: string;
  jobTargetId?: string;
  createdAt: string;
  updatedAt?: string;
}

/** What the server made of a file. Readers take a field of the wrong kind for an empty one. */
export interface ParsedResume {
  basic?: { name?: string; phone?: string; email?: string; workYears?: string | number };
  education?: { school?: string; major?: string; degree?: string; period?: string }[];
  experience?: { company?: string; title?: string; period?: string; description?: string }[];
  projects?: {
    name?: string;
    role?: string;
    period?: string;
    techStack?: string[];
    achievement?: string;
    description?: string;
  }[];
  skills?: string[];
}

/** Only these are offered for interviews, practice, matching and tailoring. */
export function isParsedResume({ parseStatus }: Pick<Resume, 'parseStatus'>): boolean {
  return parseStatus === 'COMPLETED';
}

export function anyResumeParsing(resumes: readonly Pick<Resume, 'parseStatus'>[]): boolean {
  return resumes.some(({ parseStatus }) => parseStatus === 'PENDING' || parseStatus === 'PARSING');
}

export function isTailoredResume({ origin }: Pick<Resume, 'origin'>): boolean {
  return origin === 'TAILORED';
}

function isImageResume(fileName: string): boolean {
  return /\.(jpe?g|png)$/i.test(fileName);
}

export function canReparse(resume: Pick<Resume, 'origin' | 'fileName'>): boolean {
  return !isTailoredResume(resume) && !isImageResume(resume.fileName);
}

/** The longest position that the forms take. */
export const POSITION_MAX = 100;

/** The newest job title that a résumé names; empty where it names none. */
export function positionFromResume(parsed: ParsedResume | undefined): string {
  const titles = entries(parsed?.experience).map(({ title }) => text(title));
  return titles.find(Boolean)?.slice(0, POSITION_MAX) ?? '';
}
