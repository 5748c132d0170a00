/*
 * Describes the calls for resumes, with longer limits of their own for upload and reparse. An
 * upload travels as base64 inside JSON, not as a form, which makes it about a third larger than
 * the file.
 */
import type { Resume } from '#shared/resumes/resume';
import { at, get, post, put, remove } from '../call';
import { AI_TIMEOUT_MS, RESUME_UPLOAD_TIMEOUT_MS } from '../time-limits';

export const resumeEndpoints = {
  uploadResume: (fileName: string, fileBase64: string) =>
    post<Resume>(
      '/resumes/upload',
      { fileName, fileBase64 },
      { timeoutMs: RESUME_UPLOAD_TIMEOUT_MS },
    ),
  getResumeCapabilities: () => get('/resumes/capabilities'),
  getResumes: () => get<Resume[]>('/resumes'),
  getResume: (id: string) => get<Resume>(at`/resumes/${id}`),
  updateParsedResume: (id: string, parsedData: unknown) =>
    put(at`/resumes/${id}/parsed`, { parsedData }),
  // The undefined body holds the place before the options; `requestOf` then sends no body.
  reparseResume: (id: string) =>
    post(at`/resumes/${id}/reparse`, undefined, { timeoutMs: AI_TIMEOUT_MS }),
  deleteResume: (id: string) => remove(at`/resumes/${id}`),
};
