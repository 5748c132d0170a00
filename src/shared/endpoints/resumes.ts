import { isRecord } from '#shared/base/is-record';
import type { Resume } from '#shared/resumes/resume';
import { at, checked, get, post, put, remove } from '../api/call';
import { AI_TIMEOUT_MS, RESUME_UPLOAD_TIMEOUT_MS } from '../api/time-limits';

/** Many pages walk through this list: a reply that is none counts as a failed read. */
function resumeList(data: unknown): Resume[] {
  if (Array.isArray(data)) return data.filter(isRecord) as unknown as Resume[];
  throw new Error('RESUME_LIST_INVALID');
}

export const resumeEndpoints = {
  uploadResume: (fileName: string, fileBase64: string) =>
    post<Resume>(
      '/resumes/upload',
      { fileName, fileBase64 },
      { timeoutMs: RESUME_UPLOAD_TIMEOUT_MS },
    ),
  getResumeCapabilities: () => get('/resumes/capabilities'),
  getResumes: () => checked(get('/resumes'), resumeList),
  // Dormant: nothing calls these two. The list brings each résumé whole.
  getResume: (id: string) => get<Resume>(at`/resumes/${id}`),
  updateParsedResume: (id: string, parsedData: unknown) =>
    put(at`/resumes/${id}/parsed`, { parsedData }),
  reparseResume: (id: string) =>
    post(at`/resumes/${id}/reparse`, undefined, { timeoutMs: AI_TIMEOUT_MS }),
  deleteResume: (id: string) => remove(at`/resumes/${id}`),
};
