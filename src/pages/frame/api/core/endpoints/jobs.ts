import { at, get, post, put } from '../../call';
import { feedbackEndpoints } from '../../endpoints/feedback';
import { jobEndpoints } from '../../endpoints/jobs';
import { scheduleEndpoints } from '../../endpoints/schedules';
import { AI_TIMEOUT_MS } from '../../time-limits';
import { multipartFilePart, type PlatformFile } from '../file-part';
import type { CoreCall } from '../transport';

/** Which questions to prepare for; each member narrows them down. */
export interface PrepQuestionFilter {
  jobTargetId?: string;
  scheduleId?: string;
  resumeId?: string;
  round?: string;
  role?: string;
  hiring?: string;
  cursor?: string;
  limit?: number;
}

export const coreJobEndpoints = {
  getJobCapabilities: jobEndpoints.getJobTargetCapabilities,
  listJobTargets: jobEndpoints.listJobTargets,
  getJobTarget: jobEndpoints.getJobTarget,
  createJobTarget: jobEndpoints.createJobTarget,
  updateJobTarget: jobEndpoints.updateJobTarget,
  deleteJobTarget: jobEndpoints.deleteJobTarget,
  extractJobText: jobEndpoints.extractJobFromText,
  extractJobImage: (
    file: PlatformFile,
    fileName = 'job.jpg',
    mediaType?: string,
  ): CoreCall<unknown> => ({
    ...post('/job-targets/extract/image', undefined, { timeoutMs: AI_TIMEOUT_MS }),
    form: { image: { file: multipartFilePart(file, fileName, mediaType), fileName } },
  }),
  matchJob: jobEndpoints.matchJobTarget,

  listJobSchedules: (from?: string, to?: string) => get('/job-schedules', { query: { from, to } }),
  listPendingJobScheduleResults: scheduleEndpoints.listPendingJobScheduleResults,
  getJobSchedule: scheduleEndpoints.getJobSchedule,
  createJobSchedule: scheduleEndpoints.createJobSchedule,
  updateJobSchedule: scheduleEndpoints.updateJobSchedule,
  setJobScheduleResult: scheduleEndpoints.setJobScheduleResult,
  deleteJobSchedule: scheduleEndpoints.deleteJobSchedule,
  parseJobScheduleInvite: scheduleEndpoints.parseJobScheduleInvite,

  getPrepCapabilities: () => get('/prep/capabilities'),
  listPrepQuestions: (filter: PrepQuestionFilter = {}) =>
    get('/prep/questions', { query: { ...filter } }),
  getPrepQuestion: (id: string) => get(at`/prep/questions/${id}`),
  markPrepQuestion: (id: string, body: object) => put(at`/prep/questions/${id}/mark`, body),
  getPrepToday: () => get('/prep/today'),
  setPrepChecklistItem: (id: string, body: object) => put(at`/prep/checklist/items/${id}`, body),
  getPrepStreak: () => get('/prep/streak'),
  recordPrepActivity: (body: object) => post('/prep/activities', body),
  getPrepInterviewReadiness: jobEndpoints.getPrepReadiness,
  listPrepReviews: (cursor?: string, limit?: number) =>
    get('/prep/reviews', { query: { cursor, limit } }),

  getFeedbackCapabilities: feedbackEndpoints.getFeedbackCapabilities,
  createFeedback: feedbackEndpoints.createFeedback,
  listMyFeedbacks: feedbackEndpoints.getMyFeedbacks,
  markFeedbackRead: feedbackEndpoints.markFeedbackRead,
  confirmFeedback: feedbackEndpoints.confirmFeedback,
};
