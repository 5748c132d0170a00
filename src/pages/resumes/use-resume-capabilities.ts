/*
 * Gives the upload its formats and size limit from a cached query, and the fallback until an
 * answer is there.
 */
import { useQuery } from '@tanstack/react-query';
import { QK } from '#shared/query/keys';
import {
  capabilityMissing,
  parseResumeFormats,
  RESUME_FALLBACK_FORMATS,
  type ResumeFormats,
} from '#shared/resumes/formats';
import { api } from '../frame/api/api';
import { useAuthStore } from '../frame/session/auth-store';

/** The files that the server takes, asked for once a login. No upload waits for the answer. */
export function useResumeCapabilities(): ResumeFormats {
  const token = useAuthStore((session) => session.token);
  // Server address and token are in the key, so another server or login asks anew. The default
  // also covers a failed read.
  const { data = RESUME_FALLBACK_FORMATS } = useQuery({
    queryKey: [...QK.resumeCapabilities, api.getBaseURL(), token],
    queryFn: readFormats,
    enabled: Boolean(token),
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: Number.POSITIVE_INFINITY,
    retry: false,
  });
  return data;
}

async function readFormats(): Promise<ResumeFormats> {
  try {
    return parseResumeFormats(await api.getResumeCapabilities());
  } catch (error) {
    // Returned as an answer, this is kept for the whole login. An error that is thrown isn't, so
    // the next page to mount asks again.
    if (capabilityMissing(error)) return RESUME_FALLBACK_FORMATS;
    throw error;
  }
}
