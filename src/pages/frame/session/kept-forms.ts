import { api } from '../api/api';
import { core } from '../bridge';

/** What has come between the page that held a form and the next one. */
export type Interruption = 'new token' | 'new login' | 'visit elsewhere';

/** What a form held when its page was last drawn. It lives in memory only. */
interface KeptForm {
  readonly state: unknown;
  readonly since: Interruption;
  readonly holdsUnsaved: boolean;
  readonly about?: string;
}

/** By user, server and name. */
const forms = new Map<string, KeptForm>();

/** Who is signed in, or was until the server ended that: they come back to their forms. */
let userId: string | undefined;

let areCovered = false;
let doesQuitAsk = false;

export function formKey(name: string, ownerId: string | undefined): string {
  return [ownerId, api.getBaseURL(), name].join(' ');
}

export function keptForm(key: string): KeptForm | undefined {
  return forms.get(key);
}

/** Forgets it when it has no state. */
export function keepForm(key: string, form: KeptForm | undefined): void {
  if (form?.state === undefined) forms.delete(key);
  else forms.set(key, form);
  tellCore();
}

/** What they were filled in for is done or deleted, and they go with it. */
export function forgetFormsOf(subject: string): void {
  for (const [key, { about }] of forms) {
    if (` ${about} `.includes(` ${subject} `)) forms.delete(key);
  }
  tellCore();
}

/** Who logs out leaves nothing behind. */
export function forgetForms(): void {
  for (const key of forms.keys()) if (isWithinReach(key)) forms.delete(key);
  tellCore();
  userId = undefined;
}

/** Somebody has signed in, or the session has ended under the open pages. */
export function noteUser(id: string | null): void {
  for (const [key, form] of forms) {
    if (form.since === 'new token') forms.set(key, { ...form, since: 'new login' });
  }
  userId = id ?? userId;
  tellCore();
}

/** Quitting or logging out would lose something, even if no page shows it at the moment. */
export function holdsUnsavedForms(): boolean {
  return [...forms].some(([key, { holdsUnsaved }]) => holdsUnsaved && isWithinReach(key));
}

/**
 * Something lies over every page until the returned end is called. Nobody could go on with a form, so
 * quitting doesn't ask about any.
 */
export function coverForms(): () => void {
  const cover = (covered: boolean): void => {
    areCovered = covered;
    tellCore();
  };
  cover(true);
  return () => cover(false);
}

function isWithinReach(key: string): boolean {
  return userId !== undefined && key.startsWith(formKey('', userId));
}

function tellCore(): void {
  if (doesQuitAsk === (!areCovered && holdsUnsavedForms())) return;
  doesQuitAsk = !doesQuitAsk;
  core().send('quit:unsaved-form', doesQuitAsk);
}
