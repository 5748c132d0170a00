import { useCallback, useLayoutEffect, useState } from 'react';
import { api } from '../api/api';
import { useAuthStore } from './auth-store';
import { formKey, type Interruption, keepForm, keptForm } from './kept-forms';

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
  /** Quitting and logging out ask before they lose what the form holds, wherever that waits. */
  holdsUnsaved?: boolean;
  /** What it goes with, once one of them is deleted: "job 7 round 9". */
  about?: string;
}

/**
 * Forgets the form, for when the server has it or its user throws it away. A reply that may come
 * after the form has closed says itself what is `left` then.
 */
type Settle<State> = (left?: (kept: State | undefined) => State | undefined) => void;

/** What this user's last page left behind, as of the first render. */
export function useRecalledForm<State>(name: FormName<State>): Recalled<State> | undefined {
  const key = useFormKey(name);
  return useState(() => keptForm(key) as Recalled<State> | undefined)[0];
}

/** Without a state there is nothing to keep. */
export function useKeptForm<State>(
  name: FormName<State>,
  state: NoInfer<State> | undefined,
  { outlivesPage = false, holdsUnsaved = false, about = '' }: Keeping = {},
): Settle<State> {
  const key = useFormKey(name);
  const token = useAuthStore((session) => session.token);
  useLayoutEffect(() => {
    if (!token || !isCurrent(token)) return;
    keepForm(key, { state, since: 'new token', holdsUnsaved, about });
  }, [key, token, state, holdsUnsaved, about]);
  useLayoutEffect(
    () => () => {
      if (!isCurrent(token)) return;
      const kept = outlivesPage ? keptForm(key) : undefined;
      keepForm(key, kept && { ...kept, since: 'visit elsewhere' });
    },
    [key, token, outlivesPage],
  );
  return useCallback(
    (left) => {
      const kept = keptForm(key);
      const state = left?.(kept?.state as State | undefined);
      keepForm(key, { since: 'visit elsewhere', holdsUnsaved, about, ...kept, state });
    },
    [key, holdsUnsaved, about],
  );
}

/** As the `key` of a page, it mounts that anew for another user, token or server. */
export function useSessionKey(): string {
  return useAuthStore(({ user, token }) => [user?.id, token, api.getBaseURL()].join(':'));
}

/** For work outside the page: what the signed-in user's form holds now. */
export function readKeptForm<State>(name: FormName<State>): State | undefined {
  return keptForm(formKey(name, useAuthStore.getState().user?.id))?.state as State | undefined;
}

function useFormKey(name: string): string {
  return useAuthStore(({ user }) => formKey(name, user?.id));
}

function isCurrent(token: string | null): boolean {
  return useAuthStore.getState().token === token;
}
