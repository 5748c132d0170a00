import { act } from '@testing-library/react';
import { SEED_ACCOUNT } from '../../../../stand-ins/server/state/seed';
import { useAuthStore } from '../session/auth-store';

/** Somebody signs in, without asking a server. */
export function signIn(id: string): void {
  const user = { ...SEED_ACCOUNT.profile, id };
  act(() => useAuthStore.setState({ token: `token of ${id}`, user, isLoggedIn: true }));
}
