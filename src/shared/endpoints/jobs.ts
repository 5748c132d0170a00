/*
 * Builds the calls for job targets: keeping them, extracting one from a text or picture, matching
 * it with a résumé, and tailoring a résumé to it. The constants at the top describe the blanks of
 * each reply and are built out of one another, so one shape serves several calls. Calls that wait
 * for a model get the longer AI time limit, the rest the usual one.
 */
import type { JobTargetCapabilities } from '#shared/api/capabilities';
import type {
  JobMatchAnalysis,
  JobTarget,
  JobTargetCreateRequest,
  JobTargetDetail,
  JobTargetPatch,
  MatchItem,
} from '#shared/jobs/job-target';
import { readJobExtraction } from '#shared/jobs/new-job';
import type { TailoredResume, TailorSaveRequest } from '#shared/jobs/tailor';
import {
  at,
  type Blanks,
  checked,
  form,
  get,
  patch,
  post,
  put,
  remove,
  withBlanks,
} from '../api/call';
import { AI_TIMEOUT_MS, uploadTimeMs } from '../api/time-limits';

const byModel = { timeoutMs: AI_TIMEOUT_MS };

/**
 * Serves the list and, spread into `JOB`, the single job, so both treat these four fields alike.
 */
const TEXTS: Blanks<JobTarget> = { company: null, position: null, city: null, jdContent: null };
const ITEM: Blanks<MatchItem> = { requirement: null, evidence: null, suggestion: null };
/**
 * Used both for the reply of `matchJobTarget` and for each entry of `analyses` in `JOB`. A field
 * added here reaches both.
 */
const ANALYSIS: Blanks<JobMatchAnalysis> = {
  result: {
    matched: [ITEM, 'requirement'],
    unstated: [ITEM, 'requirement'],
    missing: [ITEM, 'requirement'],
  },
};
const JOB: Blanks<JobTargetDetail> = {
  ...TEXTS,
  analyses: [ANALYSIS],
  tailored: [{}],
  interviews: [{}],
  events: [{}],
};
const TAILORED: Blanks<TailoredResume> = {
  tailor: { lines: [{ original: null, suggested: null, reason: null }] },
};

export const jobEndpoints = {
  getJobTargetCapabilities: () => get<JobTargetCapabilities>('/job-targets/capabilities'),
  listJobTargets: () => withBlanks(get<JobTarget[]>('/job-targets'), [TEXTS]),
  getJobTarget: (id: string) => withBlanks(get<JobTargetDetail>(at`/job-targets/${id}`), JOB),
  createJobTarget: (body: JobTargetCreateRequest) => post<JobTarget>('/job-targets', body),
  updateJobTarget: (id: string, changes: JobTargetPatch) =>
    patch<JobTarget>(at`/job-targets/${id}`, changes),
  deleteJobTarget: (id: string) => remove(at`/job-targets/${id}`),

  extractJobFromText: (text: string) =>
    checked(post('/job-targets/extract/text', { text }, byModel), readJobExtraction),
  // The upload comes before the model's work, so its time is added to the AI limit by the size of
  // the file. A plain Blob has no name, hence the default one.
  extractJobFromImage: (file: Blob, fileName = 'job.png') =>
    checked(
      post('/job-targets/extract/image', form({ image: { file, fileName } }), {
        timeoutMs: AI_TIMEOUT_MS + uploadTimeMs(file.size),
      }),
      readJobExtraction,
    ),
  matchJobTarget: (id: string, resumeId: string) =>
    withBlanks(
      post<JobMatchAnalysis>(at`/job-targets/${id}/match`, { resumeId }, byModel),
      ANALYSIS,
    ),

  // `id` is the job's here, while the calls on `/job-targets/tailored/` below take the id of the
  // tailored résumé. The caller brings the `requestKey`; none is made here.
  tailorJobTarget: (id: string, resumeId: string, requestKey: string) =>
    withBlanks(
      post<TailoredResume>(at`/job-targets/${id}/tailor`, { resumeId, requestKey }, byModel),
      TAILORED,
    ),
  getTailoredResume: (id: string) =>
    withBlanks(get<TailoredResume>(at`/job-targets/tailored/${id}`), TAILORED),
  // Sends the id of a single line, but the reply is typed as the whole tailored résumé.
  rephraseTailorLine: (id: string, lineId: string) =>
    withBlanks(
      post<TailoredResume>(at`/job-targets/tailored/${id}/rephrase`, { lineId }, byModel),
      TAILORED,
    ),
  saveTailoredResume: (id: string, body: TailorSaveRequest) =>
    withBlanks(put<TailoredResume>(at`/job-targets/tailored/${id}`, body), TAILORED),

  /** Dormant: nothing calls it. */
  getPrepReadiness: (interviewId: string) => get(at`/prep/interviews/${interviewId}/readiness`),
};
