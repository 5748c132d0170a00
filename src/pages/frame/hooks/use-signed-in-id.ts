import { useAuthStore } from '../session/auth-store';

/** The signed-in user's id; null while nobody is signed in. */
export function useSignedInId(): string | null {
  return useAuthStore(({ token, user }) => (token && user?.id) || null);
}
