/*
 * Signs users in by text message code or by password, renews their tokens and returns their
 * profile. Both ways of signing in end in `logIn`, which opens a session for the account and the
 * device. `logInByCode` also creates missing accounts, and its `prepare` hook lets other code
 * alter the account before the session opens.
 */
import type {
  CaptchaChallenge,
  LoginResult,
  RefreshedTokens,
  UserProfile,
} from '#shared/api/session';
import { optionalText, record, text } from '../body';
import type { Account } from '../people/accounts';
import { type Area, type Call, type Endpoints, Refusal } from '../routes';
import type { World } from '../world';

export function signIn(world: World) {
  const { accounts, captchas, sessions, smsCodes } = world;
  const endpoints: Endpoints = {
    'POST /auth/sms/send': ({ body }): void => {
      // A captcha is optional, but a token without its text is refused.
      const token = optionalText(body, 'captchaToken');
      const captcha = token === undefined ? null : { token, text: text(body, 'captchaText') };
      smsCodes.send(mobileNumber(body), captcha);
    },

    'GET /auth/sms/captcha': (): CaptchaChallenge => captchas.draw(),

    'POST /auth/sms/login': (call): LoginResult => logInByCode(world, call),

    'POST /auth/password/login': (call): LoginResult => {
      const account = accounts.find(mobileNumber(call.body));
      // An unknown number and a wrong password get the same reply, so it doesn't tell whether an
      // account exists.
      if (!account || account.password !== text(call.body, 'password')) {
        // Not a 401: that would speak of the session that the request may have come with.
        throw new Refusal(400, '手机号或密码错误');
      }
      return logIn(world, call, account, false);
    },

    'POST /auth/refresh': ({ body }): RefreshedTokens =>
      sessions.refresh(text(body, 'refreshToken')),

    'GET /user/profile': (call): UserProfile => sessions.callerOf(call).profile,
  };
  return { endpoints } satisfies Area;
}

export function logIn(
  { sessions }: World,
  call: Call,
  account: Account,
  isNewUser: boolean,
): LoginResult {
  return { ...sessions.open(account, deviceOf(call)), user: account.profile, isNewUser };
}

/** Signs in whoever has the code that went to a phone; a phone without an account gets one. */
export function logInByCode(
  world: World,
  call: Call,
  prepare?: (account: Account) => void,
): LoginResult {
  const phone = mobileNumber(call.body);
  const { attribution } = record(call.body);
  // Attribution is checked for its three texts and then not used any further.
  if (attribution !== undefined) {
    for (const member of ['source', 'medium', 'campaign']) text(attribution, member);
  }
  // The code is spent before the account is created, so a refused code leaves no new account
  // behind.
  world.smsCodes.spend(phone, text(call.body, 'code'));
  // Has to be asked before findOrCreate, after which the account would exist in any case.
  const isNewUser = !world.accounts.find(phone);
  const account = world.accounts.findOrCreate(phone);
  prepare?.(account);
  return logIn(world, call, account, isNewUser);
}

/**
 * Takes exactly eleven digits beginning with 13 to 19, with no spaces and no country code.
 */
export function mobileNumber(body: unknown, name = 'phone'): string {
  const phone = text(body, name);
  if (!/^1[3-9]\d{9}$/.test(phone)) throw new Refusal(400, '手机号格式不正确');
  return phone;
}

/** The installation that sends the request, which is what a session belongs to. */
function deviceOf({ headers }: Call): string | null {
  // A header may be missing or, by its type, a list; both count as no known device.
  const fingerprint = headers['x-device-fingerprint'];
  return typeof fingerprint === 'string' ? fingerprint : null;
}
