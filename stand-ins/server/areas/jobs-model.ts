import { isParsedResume, type ParsedResume, type Resume } from '#shared/resumes/resume';
import { type Clock, sleep } from '#shared/time/clock';
import { Refusal } from '../routes';
import type { StoredJob } from './jobs-records';

/** Long enough for a page to show that it waits. */
const THINKING_MS = 300;

/** What all work of a model on jobs has in common: it takes a while, and it can be switched off. */
export function jobModel(clock: Clock, isAvailable: () => boolean) {
  async function think(): Promise<void> {
    if (!isAvailable()) throw new Refusal(503, 'paused', { errorCode: 'JOB_TARGET_PAUSED' });
    await sleep(clock, THINKING_MS);
  }

  /** Reads a job's description beside a résumé. */
  async function study(
    job: StoredJob,
    resume: Resume,
  ): Promise<{ jd: string; parsed: ParsedResume }> {
    const jd = job.jdContent?.trim();
    if (!jd) throw new Refusal(409, 'no description', { errorCode: 'JOB_TARGET_NO_JD' });
    if (!isParsedResume(resume)) throw new Refusal(409, '这份简历还没有解析完成');
    await think();
    return { jd, parsed: structuredClone(resume.parsedData ?? {}) };
  }

  return { think, study };
}

export type JobModel = ReturnType<typeof jobModel>;
