export { copyResumeText, exportResumePdf, PdfAigcHint } from './resume-export';
export { lastReadResumes, readResumes, readResumesAnew, useResumes } from './resume-list';
export { ResumesMissing } from './resumes-missing';
export { useResumeChoice } from './use-resume-choice';
export { useResumeParsePolling } from './use-resume-parse-polling';
export { useResumeUpload } from './use-resume-upload';
