import { askBeforeQuit } from '../before-quit';

/** What has come between the page that held a form and the next one. */
export type Interruption = 'new token' | 'new login' | 'visit elsewhere';

/** What a form held when its page was last drawn. It lives in memory only. */
interface KeptForm {
  readonly state: unknown;
  since: Interruption;
  readonly holdsUnsaved?: boolean;
}

/** By form, user and server. */
const forms = new Map<string, KeptForm>();
let endAsking: (() => void) | undefined;

export function keptForm(key: string): KeptForm | undefined {
  return forms.get(key);
}

export function keepForm(key: string, form: KeptForm): void {
  forms.set(key, form);
  askForUnsaved();
}

export function forgetForm(key: string): void {
  forms.delete(key);
  askForUnsaved();
}

/** Who logs out leaves nothing behind. */
export function forgetForms(): void {
  forms.clear();
  askForUnsaved();
}

/** The server has ended the session under the open pages. */
export function noteFormsOutlivedLogin(): void {
  for (const form of forms.values()) {
    if (form.since === 'new token') form.since = 'new login';
  }
}

/** Quitting would lose them, also those that no page shows at the moment. */
function askForUnsaved(): void {
  if ([...forms.values()].some(({ holdsUnsaved }) => holdsUnsaved)) {
    endAsking ??= askBeforeQuit();
  } else {
    endAsking?.();
    endAsking = undefined;
  }
}
