import { useCallback, useLayoutEffect, useState } from 'react';
import { api } from '../api/api';
import { useAuthStore } from './auth-store';
import { forgetForm, type Interruption, keepForm, keptForm } from './kept-forms';
import type { Session } from './session-record';

/**
 * Carries what somebody has typed over the moments when the session changes under the page: a new
 * token, which mounts the page anew, and a login that expires. Closing the form drops it, unless it
 * `outlivesPage`. Logging out drops it always.
 */

/** Names a form, and says once what it keeps. */
export type FormName<State> = string & { readonly keeps?: State };

export interface Recalled<State> {
  readonly state: State;
  /** Only after a new token is it still the same visit; the others may lie hours back. */
  readonly since: Interruption;
}

interface Keeping {
  /** Looking at another page doesn't close the form: it waits there, until it is forgotten. */
  outlivesPage?: boolean;
  /** Quitting asks before it loses what the form holds, wherever that waits. */
  holdsUnsaved?: boolean;
}

/** What this user's last page left behind, as of the first render. */
export function useRecalledForm<State>(name: FormName<State>): Recalled<State> | undefined {
  const key = useFormKey(name);
  return useState(() => keptForm(key) as Recalled<State> | undefined)[0];
}

/** Gives a way to forget the form, for when the server has it or its user throws it away. */
export function useKeptForm<State>(
  name: FormName<State>,
  state: NoInfer<State>,
  { outlivesPage = false, holdsUnsaved = false }: Keeping = {},
): () => void {
  const key = useFormKey(name);
  const token = useAuthStore((session) => session.token);
  useLayoutEffect(() => {
    const isOwnSession = (): boolean => useAuthStore.getState().token === token;
    if (!token || !isOwnSession()) return;
    keepForm(key, { state, since: 'new token', holdsUnsaved });
    return () => {
      if (!isOwnSession()) return;
      if (!outlivesPage) forgetForm(key);
      else if (keptForm(key)) keepForm(key, { state, since: 'visit elsewhere', holdsUnsaved });
    };
  }, [key, token, state, outlivesPage, holdsUnsaved]);
  return useCallback(() => forgetForm(key), [key]);
}

/** As the `key` of a page, it mounts that anew for another user, token or server. */
export function useSessionKey(): string {
  return useAuthStore(({ user, token }) => [user?.id, token, api.getBaseURL()].join(':'));
}

/** For work outside the page: what the signed-in user's form holds now. */
export function readKeptForm<State>(name: FormName<State>): State | undefined {
  return keptForm(formKey(name, useAuthStore.getState()))?.state as State | undefined;
}

function useFormKey(name: string): string {
  return useAuthStore((session) => formKey(name, session));
}

function formKey(name: string, { user }: Pick<Session, 'user'>): string {
  return [name, user?.id, api.getBaseURL()].join(':');
}
