import { useLayoutEffect, useState } from 'react';
import { api } from '../api/api';
import { useAuthStore } from './auth-store';
import { keptForms } from './kept-forms';

/**
 * Carries what somebody has typed over the moments when the session changes under the page: a new
 * token, which mounts the page anew, and a login that expires. Leaving the page, or logging out,
 * drops it.
 */

/** Names a form, and says once what it keeps. */
export type FormName<State> = string & { readonly keeps?: State };

interface Recalled<State> {
  readonly state: State;
  /** The user has had to sign in again, maybe much later; otherwise only the token is new. */
  readonly outlivedLogin: boolean;
}

/** What this user's last page left behind, as of the first render. */
export function useRecalledForm<State>(name: FormName<State>): Recalled<State> | undefined {
  const key = useFormKey(name);
  return useState(() => keptForms.get(key) as Recalled<State> | undefined)[0];
}

export function useKeptForm<State>(name: FormName<State>, state: NoInfer<State>): void {
  const key = useFormKey(name);
  const token = useAuthStore((session) => session.token);
  useLayoutEffect(() => {
    const isOwnSession = (): boolean => useAuthStore.getState().token === token;
    if (!token || !isOwnSession()) return;
    keptForms.set(key, { state, outlivedLogin: false });
    return () => {
      if (isOwnSession()) keptForms.delete(key);
    };
  }, [key, token, state]);
}

/** As the `key` of a page, it mounts that anew for another user, token or server. */
export function useSessionKey(): string {
  return useAuthStore(({ user, token }) => [user?.id, token, api.getBaseURL()].join(':'));
}

function useFormKey(name: string): string {
  return useAuthStore(({ user }) => [name, user?.id, api.getBaseURL()].join(':'));
}
