import { isParsedResume, type Resume } from '#shared/resumes/resume';
import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { byLatestUpdate, type JobTarget } from './job-target';

/** What a picked job has put into a form. */
interface PrefillFill {
  position: string;
  company: string;
  jd: string;
  resume: 'tailored' | 'plain' | null;
}

export function pickableJobs(jobs: readonly JobTarget[]): JobTarget[] {
  return jobs.filter(({ status }) => status !== 'CLOSED').sort(byLatestUpdate);
}

/** The wanted résumé, if it is there and can be used. */
export function prefillResume(
  wantedId: string | null | undefined,
  resumes: readonly Resume[],
): Resume | undefined {
  return resumes.find((resume) => resume.id === wantedId && isParsedResume(resume));
}

/** Nothing to say where all fields were set by hand: the job has brought none of them. */
export function prefillSummary({ position, company, jd, resume }: PrefillFill): string | null {
  const filled = [
    position.trim() && t('jobs.position'),
    company.trim() && t('jobs.company'),
    jd.trim() && t('jobs.jd'),
    resume && t(resume === 'tailored' ? 'jobs.pick.tailoredResume' : 'jobs.pick.resume'),
  ];
  const parts = joinPresent(filled, t('jobs.pick.separator'));
  return parts ? t('jobs.pick.filled', { parts }) : null;
}
