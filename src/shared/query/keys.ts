/**
 * The server data that several places read. What belongs to the signed-in user begins with
 * "account", what is the same for everybody with "global".
 */
export const QK = {
  authProviders: ['global', 'auth-providers'],
  profile: ['account', 'profile'],
  jobTargetCapabilities: ['account', 'job-target', 'capabilities'],
  practiceCapabilities: ['account', 'practice', 'capabilities'],
  resumes: ['account', 'resumes'],
  resumeCapabilities: ['account', 'resume', 'capabilities'],
} as const;
