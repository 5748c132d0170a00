import { isRefusal } from '#shared/api/failure';
import { t } from '#shared/text/i18n';

export const SMS_RESEND_SECONDS = 60;
const PASSWORD_MAX_LENGTH = 72;

/** A mobile number of mainland China. */
export const PHONE_RE = /^1[3-9]\d{9}$/;
export const SMS_CODE_RE = /^\d{6}$/;

/** What a person proves with that the phone is theirs. */
export type SecretKind = 'code' | 'password';

export interface LoginFields {
  readonly tab: SecretKind;
  readonly phone: string;
  readonly code: string;
  readonly password: string;
}

export const EMPTY_LOGIN: LoginFields = { tab: 'code', phone: '', code: '', password: '' };

/**
 * What stays of a typed, pasted or filled-in number. The country's code goes once a whole number stands
 * behind it: 186 1391 2345 begins so, too, where its first digit was forgotten or is being corrected.
 */
export function phoneDigits(typed: string): string {
  const all = digits(typed);
  const [code = ''] = /^(?:00)?86/.exec(all) ?? [];
  const number = all.slice(code.length, code.length + 11);
  return PHONE_RE.test(number) ? number : code + number;
}

/** A whole message may be pasted, which also says for how many minutes the code holds. */
export function codeDigits(typed: string): string {
  const [code] = /(?<!\d)\d{6}(?!\d)/.exec(typed.normalize('NFKC')) ?? [];
  return code ?? digits(typed).slice(0, 6);
}

/** Input methods also write them as wide as a character. */
function digits(typed: string): string {
  return typed.normalize('NFKC').replace(/\D/g, '');
}

function isPasswordAcceptable(password: string): boolean {
  return password.length > 0 && password.length <= PASSWORD_MAX_LENGTH;
}

export function isComplete({ tab, phone, code, password }: LoginFields): boolean {
  const isSecretComplete = tab === 'code' ? SMS_CODE_RE.test(code) : isPasswordAcceptable(password);
  return PHONE_RE.test(phone) && isSecretComplete;
}

type LoginFormHint = 'phoneFormat' | 'codeFormat' | 'passwordTooLong';

/** What is wrong with what was typed; a field that is still empty is not wrong. */
export function loginFormHints(phone: string, secret: string, kind: SecretKind): LoginFormHint[] {
  const hints: LoginFormHint[] = [];
  if (phone && !PHONE_RE.test(phone)) hints.push('phoneFormat');
  if (kind === 'code' && secret && !SMS_CODE_RE.test(secret)) hints.push('codeFormat');
  if (kind === 'password' && secret.length > PASSWORD_MAX_LENGTH) hints.push('passwordTooLong');
  return hints;
}

/** Which of the two was wrong stays unsaid. Where the server hasn't refused them, both may well be right. */
export function loginFailureText(failure: unknown, kind: SecretKind): string {
  if (!isRefusal(failure)) return (failure as Error).message;
  return t(kind === 'code' ? 'auth.login.failedCode' : 'auth.login.failedPassword');
}
