/** What has come between the page that held a form and the next one. */
export type Interruption = 'new token' | 'new login' | 'visit elsewhere';

/** What a form held when its page was last drawn. It lives in memory only. */
interface KeptForm {
  readonly state: unknown;
  since: Interruption;
}

/** By form, user and server. */
export const keptForms = new Map<string, KeptForm>();

/** Who logs out leaves nothing behind. */
export function forgetForms(): void {
  keptForms.clear();
}

/** The server has ended the session under the open pages. */
export function noteFormsOutlivedLogin(): void {
  for (const form of keptForms.values()) {
    if (form.since === 'new token') form.since = 'new login';
  }
}
