import { clockText, monthDay } from '#shared/time/local-time';
import { isTailoredResume, type Resume } from './resume';

export interface ResumeGroup {
  /** An uploaded résumé, or a tailored version whose base is gone. */
  resume: Resume;
  tailored: Resume[];
}

/** Puts each tailored version under the résumé that it was made from; the order stays the list's. */
export function groupResumes(resumes: readonly Resume[]): ResumeGroup[] {
  const uploaded = new Set(resumes.filter((one) => !isTailoredResume(one)).map(({ id }) => id));
  const baseOf = (resume: Resume): string | undefined =>
    isTailoredResume(resume) && uploaded.has(resume.baseResumeId ?? '')
      ? resume.baseResumeId
      : undefined;
  return resumes
    .filter((resume) => baseOf(resume) === undefined)
    .map((resume) => ({ resume, tailored: resumes.filter((one) => baseOf(one) === resume.id) }));
}

/** The base goes last: a failure on the way leaves no version without it. */
export function deleteOrder(
  baseId: string,
  tailoredIds: readonly string[],
  withTailored: boolean,
): string[] {
  return withTailored ? [...tailoredIds, baseId] : [baseId];
}

/** "03-31 09:05"; empty for a time that can't be read. */
export function shortTimeText(time: string | null | undefined): string {
  const atMs = Date.parse(time ?? '');
  return Number.isNaN(atMs) ? '' : `${monthDay(atMs)} ${clockText(atMs)}`;
}
