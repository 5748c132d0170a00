export { useResumeStore } from './resume-store';
export { useResumeParsePolling } from './use-resume-parse-polling';
