import { api } from '../api/api';
import { useAuthStore } from '../session/auth-store';
import type { Session } from '../session/session-record';

/*
 * The token is renewed whenever it is due, also in the middle of a form or of an answer. What
 * somebody has begun belongs to them and their server, whichever token they have.
 */

/** The signed-in user's id; null while nobody is signed in. */
export function useSignedInId(): string | null {
  return useAuthStore(signedInId);
}

export function signedInId({ token, user }: Pick<Session, 'token' | 'user'>): string | null {
  return (token && user?.id) || null;
}

/** Holds for as long as this user is signed in at this server: whoever is now, unless one is named. */
export function whileSignedIn(userId = signedInId(useAuthStore.getState())): () => boolean {
  const base = api.getBaseURL();
  return () => signedInId(useAuthStore.getState()) === userId && api.getBaseURL() === base;
}
