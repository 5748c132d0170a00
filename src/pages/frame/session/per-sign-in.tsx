import { Fragment, type ReactNode } from 'react';
import { api } from '../api/api';
import { useSignedInId } from '../hooks/use-signed-in-id';

interface PerSignInProps {
  subject?: string;
  children: ReactNode | ((userId: string) => ReactNode);
}

/**
 * Shows its content only to somebody who is signed in, and makes it anew for another user, server or
 * `subject`: nothing that was read for one is ever on screen for the next.
 */
export function PerSignIn({ subject, children }: PerSignInProps) {
  const userId = useSignedInId();
  if (!userId) return null;
  return (
    <Fragment key={[userId, api.getBaseURL(), subject].join()}>
      {typeof children === 'function' ? children(userId) : children}
    </Fragment>
  );
}
