import { Fragment, type ReactNode } from 'react';
import { api } from '../api/api';
import { useAuthStore } from './auth-store';

/**
 * Shows its content only to somebody who is signed in, and makes it anew for another user, token,
 * server or `subject`: nothing that was read for one is ever on screen for the next.
 */
export function PerSignIn({ subject, children }: { subject: string; children: ReactNode }) {
  const userId = useAuthStore((session) => session.user?.id);
  const token = useAuthStore((session) => session.token);
  if (!userId || !token) return null;
  return <Fragment key={[userId, token, api.getBaseURL(), subject].join()}>{children}</Fragment>;
}
