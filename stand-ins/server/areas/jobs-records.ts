import type {
  JobInterviewSummary,
  JobMatchAnalysis,
  JobStatus,
  JobStatusEvent,
  JobTarget,
  JobTargetDetail,
} from '#shared/jobs/job-target';
import { wireTime } from '../clock';
import { type Owned, ownRecord } from '../owned';
import type { Caller } from '../people/sessions';
import type { World } from '../world';
import { basisOf } from './jobs-matching';

/** A job as the server keeps it. What can be counted or looked up is not kept with it. */
export interface StoredJob
  extends Owned<Omit<JobTarget, 'matchLevel' | 'tailoredCount' | 'interviewCount'>> {
  events: JobStatusEvent[];
  /** Newest first, one for each résumé, each with what it was made from. */
  analyses: (Omit<JobMatchAnalysis, 'stale'> & { basis: string })[];
  interviewIds: string[];
  /** The tailored résumés that have been made final. */
  finalResumeIds: string[];
}

export function jobOf(world: World, caller: Caller, id: string | undefined): StoredJob {
  return ownRecord(caller, world.jobTargets, id, '岗位不存在');
}

export function moveJob(job: StoredJob, toStatus: JobStatus, nowMs: number): void {
  if (toStatus === job.status) return;
  const at = wireTime(nowMs);
  job.events.push({ fromStatus: job.status, toStatus, at });
  job.status = toStatus;
  job.statusChangedAt = at;
  job.updatedAt = at;
}

/** An interview or a practice was begun, for a job or for none. */
export function noteSessionOfJob(world: World, jobId: string | undefined, sessionId: string): void {
  world.jobTargets.find(({ id }) => id === jobId)?.interviewIds.unshift(sessionId);
}

export function jobDetail(world: World, stored: StoredJob): JobTargetDetail {
  const { ownerId: _, analyses, interviewIds, finalResumeIds, ...job } = stored;
  const tailored = world.resumes
    .filter(({ jobTargetId }) => jobTargetId === job.id)
    .map(({ id, fileName, createdAt }) => ({
      id,
      fileName,
      createdAt,
      finalized: finalResumeIds.includes(id),
    }));
  const interviews = interviewIds.flatMap((id) => sessionSummary(world, id));
  const [latest] = analyses;
  return {
    ...job,
    ...(latest && { matchLevel: latest.result.level }),
    tailoredCount: tailored.length,
    interviewCount: interviews.length,
    tailored,
    interviews,
    analyses: analyses.map(({ basis, ...analysis }) => {
      const resume = world.resumes.find(({ id }) => id === analysis.resumeId);
      return { ...analysis, stale: basis !== basisOf(job.jdContent, resume?.parsedData) };
    }),
  };
}

export function listedJob(world: World, stored: StoredJob): JobTarget {
  const { analyses, tailored, interviews, events, ...listed } = jobDetail(world, stored);
  return listed;
}

/** None of a session that was deleted. */
export function sessionSummary(world: World, id: string): JobInterviewSummary[] {
  const session = world.interviews.get(id);
  if (!session) return [];
  const { mode, round, startedAt, endedAt, report } = session;
  return [{ id, mode, round, startedAt, endedAt, reportId: report ? `report-${id}` : null }];
}
