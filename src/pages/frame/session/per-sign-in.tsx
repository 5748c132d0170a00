import { Fragment, type ReactNode } from 'react';
import { api } from '../api/api';
import { useSignedInId } from '../hooks/use-signed-in-id';

/**
 * Shows its content only to somebody who is signed in, and makes it anew for another user, server or
 * `subject`: nothing that was read for one is ever on screen for the next. The token is renewed
 * whenever it is due, and leaves what somebody reads or writes here alone.
 */
export function PerSignIn({ subject, children }: { subject: string; children: ReactNode }) {
  const userId = useSignedInId();
  if (!userId) return null;
  return <Fragment key={[userId, api.getBaseURL(), subject].join()}>{children}</Fragment>;
}
