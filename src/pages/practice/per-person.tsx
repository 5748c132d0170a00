import { Fragment, type ReactNode } from 'react';
import { api } from '../frame/api/api';
import { useAuthStore } from '../frame/session/auth-store';

/**
 * The token is renewed whenever it is due, also in the middle of a form or of an answer. What
 * somebody has begun here belongs to them and their server, whichever token they have.
 */

interface PerPersonProps {
  subject?: string;
  children(userId: string): ReactNode;
}

/** Makes its content anew for another user, server or `subject`. */
export function PerPerson({ subject, children }: PerPersonProps) {
  const userId = useAuthStore((session) => session.user?.id);
  if (!userId) return null;
  return <Fragment key={[userId, api.getBaseURL(), subject].join()}>{children(userId)}</Fragment>;
}

/** Holds for as long as this user is signed in at this server. */
export function whileSignedIn(userId: string): () => boolean {
  const base = api.getBaseURL();
  return () => useAuthStore.getState().user?.id === userId && api.getBaseURL() === base;
}
