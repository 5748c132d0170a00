import { at, type Call, post, put, type Speech } from '../../call';
import { interviewEndpoints } from '../../endpoints/interviews';
import { practiceEndpoints } from '../../endpoints/practice';
import { resumeEndpoints } from '../../endpoints/resumes';
import { AI_TIMEOUT_MS, RESUME_UPLOAD_TIMEOUT_MS } from '../../time-limits';

export const coreInterviewEndpoints = {
  listResumes: resumeEndpoints.getResumes,
  getResume: resumeEndpoints.getResume,
  uploadResume: (body: object) =>
    post('/resumes/upload', body, { timeoutMs: RESUME_UPLOAD_TIMEOUT_MS }),
  deleteResume: resumeEndpoints.deleteResume,

  listInterviews: interviewEndpoints.getInterviews,
  getInterview: interviewEndpoints.getInterview,
  endInterview: interviewEndpoints.endInterview,
  evaluateInterview: interviewEndpoints.evaluateInterview,

  getPracticeCapabilities: practiceEndpoints.getPracticeCapabilities,
  createPracticeSession: (body: object) => post('/practice/sessions', body),
  getPracticeSession: practiceEndpoints.getPracticeSession,
  submitPracticeAnswer: (id: string, turnId: string, body: object) =>
    post(at`/practice/sessions/${id}/turns/${turnId}/answer`, body, { timeoutMs: AI_TIMEOUT_MS }),
  skipPracticeTurn: (id: string, turnId: string, body: object) =>
    post(at`/practice/sessions/${id}/turns/${turnId}/skip`, body, { timeoutMs: AI_TIMEOUT_MS }),
  getPracticeSpeech: (
    id: string,
    turnId: string,
    rate?: number,
    signal?: AbortSignal,
  ): Call<Speech> => ({
    ...practiceEndpoints.getPracticeSpeech(id, turnId, rate),
    ...(signal && { signal }),
  }),
  endPracticeSession: (id: string, body: object = {}) =>
    put(at`/practice/sessions/${id}/end`, body),
  getPracticeReport: practiceEndpoints.getPracticeReport,
  retryPracticeReport: (id: string) => post(at`/practice/sessions/${id}/report`),
  deletePracticeSession: practiceEndpoints.deletePracticeSession,
};
