export { copyResumeText, exportResumePdf, PdfAigcHint } from './resume-export';
export { useResumeStore } from './resume-store';
export { useResumeParsePolling } from './use-resume-parse-polling';
export { type ResumeUpload, useResumeUpload } from './use-resume-upload';
