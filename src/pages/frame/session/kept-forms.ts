/** What a form held when its page was last drawn. It lives in memory only. */
interface KeptForm {
  readonly state: unknown;
  /** The server has ended the session since. */
  outlivedLogin: boolean;
}

/** By form, user and server. */
export const keptForms = new Map<string, KeptForm>();

/** Who logs out leaves nothing behind. */
export function forgetForms(): void {
  keptForms.clear();
}

export function noteFormsOutlivedLogin(): void {
  for (const form of keptForms.values()) form.outlivedLogin = true;
}
