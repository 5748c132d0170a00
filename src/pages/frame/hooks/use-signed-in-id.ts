import { useAuthStore } from '../session/auth-store';
import type { Session } from '../session/session-record';

/** The signed-in user's id; null while nobody is signed in. */
export function useSignedInId(): string | null {
  return useAuthStore(signedInId);
}

export function signedInId({ token, user }: Pick<Session, 'token' | 'user'>): string | null {
  return (token && user?.id) || null;
}
