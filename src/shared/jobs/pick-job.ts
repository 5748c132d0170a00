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

export function prefillSummary({ position, company, jd, resume }: PrefillFill): string {
  const parts = [
    position.trim() && t('jobs.position'),
    company.trim() && t('jobs.company'),
    jd.trim() && t('jobs.jd'),
    resume && t(resume === 'tailored' ? 'jobs.pick.tailoredResume' : 'jobs.pick.resume'),
  ];
  return t('jobs.pick.filled', { parts: joinPresent(parts, t('jobs.pick.separator')) });
}
