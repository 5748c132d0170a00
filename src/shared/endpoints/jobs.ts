import type { JobTargetCapabilities } from '#shared/api/capabilities';
import type {
  JobMatchAnalysis,
  JobTarget,
  JobTargetCreateRequest,
  JobTargetDetail,
  JobTargetPatch,
} from '#shared/jobs/job-target';
import { readJobExtraction } from '#shared/jobs/new-job';
import type { TailoredResume, TailorSaveRequest } from '#shared/jobs/tailor';
import { at, checked, form, get, patch, post, put, recordsOnly, remove } from '../api/call';
import { AI_TIMEOUT_MS } from '../api/time-limits';

const byModel = { timeoutMs: AI_TIMEOUT_MS };

export const jobEndpoints = {
  getJobTargetCapabilities: () => get<JobTargetCapabilities>('/job-targets/capabilities'),
  listJobTargets: () => recordsOnly(get<JobTarget[]>('/job-targets')),
  getJobTarget: (id: string) => get<JobTargetDetail>(at`/job-targets/${id}`),
  createJobTarget: (body: JobTargetCreateRequest) => post<JobTarget>('/job-targets', body),
  updateJobTarget: (id: string, changes: JobTargetPatch) =>
    patch<JobTarget>(at`/job-targets/${id}`, changes),
  deleteJobTarget: (id: string) => remove(at`/job-targets/${id}`),

  extractJobFromText: (text: string) =>
    checked(post('/job-targets/extract/text', { text }, byModel), readJobExtraction),
  extractJobFromImage: (file: Blob, fileName = 'job.png') =>
    checked(
      post('/job-targets/extract/image', form({ image: { file, fileName } }), byModel),
      readJobExtraction,
    ),
  matchJobTarget: (id: string, resumeId: string) =>
    post<JobMatchAnalysis>(at`/job-targets/${id}/match`, { resumeId }, byModel),

  tailorJobTarget: (id: string, resumeId: string, requestKey: string) =>
    post<TailoredResume>(at`/job-targets/${id}/tailor`, { resumeId, requestKey }, byModel),
  getTailoredResume: (id: string) => get<TailoredResume>(at`/job-targets/tailored/${id}`),
  rephraseTailorLine: (id: string, lineId: string) =>
    post<TailoredResume>(at`/job-targets/tailored/${id}/rephrase`, { lineId }, byModel),
  saveTailoredResume: (id: string, body: TailorSaveRequest) =>
    put<TailoredResume>(at`/job-targets/tailored/${id}`, body),

  /** Dormant: nothing calls it. */
  getPrepReadiness: (interviewId: string) => get(at`/prep/interviews/${interviewId}/readiness`),
};
