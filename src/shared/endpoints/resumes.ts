/*
 * Builds the calls that upload, list, parse again and delete résumés, giving more time to those
 * that carry a file or wait for a model.
 */
import type { Resume } from '#shared/resumes/resume';
import { at, get, post, put, remove, withBlanks } from '../api/call';
import { AI_TIMEOUT_MS, RESUME_UPLOAD_TIMEOUT_MS, uploadTimeMs } from '../api/time-limits';

export const resumeEndpoints = {
  // Base64 turns 3 bytes into 4 characters, and the time is reckoned from the characters: a file
  // of 3,000,000 bytes counts as 4,000,000.
  uploadResume: (fileName: string, fileBase64: string) =>
    post<Resume>(
      '/resumes/upload',
      { fileName, fileBase64 },
      { timeoutMs: RESUME_UPLOAD_TIMEOUT_MS + uploadTimeMs(fileBase64.length) },
    ),
  getResumeCapabilities: () => get('/resumes/capabilities'),
  getResumes: () => withBlanks(get<Resume[]>('/resumes'), [{}]),
  // Dormant: nothing calls these two. The list brings each résumé whole.
  getResume: (id: string) => get<Resume>(at`/resumes/${id}`),
  updateParsedResume: (id: string, parsedData: unknown) =>
    put(at`/resumes/${id}/parsed`, { parsedData }),
  reparseResume: (id: string) =>
    post(at`/resumes/${id}/reparse`, undefined, { timeoutMs: AI_TIMEOUT_MS }),
  deleteResume: (id: string) => remove(at`/resumes/${id}`),
};
