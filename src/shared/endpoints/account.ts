/*
 * Builds the calls for signing in, for linking and unlinking other login providers, and for the
 * user's own profile, account and career profile. A login through another provider takes several
 * calls: a ticket is created, then polled by its id and poll secret, and for somebody without an
 * account a phone binding ends it. OAuth providers and WeChat have separate paths but share the
 * polling options and the shape of the binding call.
 */
import type {
  CaptchaChallenge,
  LoginAttribution,
  LoginProviders,
  LoginResult,
  OAuthProvider,
  OAuthTicket,
  TicketPollResult,
  UserProfile,
  WechatTicket,
} from '#shared/api/session';
import type { Career, CareerProfile, CareerSource } from '#shared/career/career-profile';
import { at, checked, get, patch, post, put, remove } from '../api/call';
import { TICKET_TIMEOUT_MS } from '../api/time-limits';

/** What a person adds to a request for an SMS code once they have read the picture. */
export interface CaptchaAnswer {
  captchaToken: string;
  captchaText: string;
}

/**
 * The secret travels in a header, so the polled path holds nothing but the ticket id. Both pollers
 * take their time limit from here.
 */
const ticketPoll = (pollSecret: string) => ({
  headers: { 'X-Poll-Secret': pollSecret },
  timeoutMs: TICKET_TIMEOUT_MS,
});

/** The last step of a login through another provider by somebody who has no account here yet. */
const phoneBinding =
  (path: string) =>
  (bindingToken: string, phone: string, code: string, attribution?: LoginAttribution) =>
    post<LoginResult>(path, { bindingToken, phone, code, attribution });

export const accountEndpoints = {
  // Without an answer the spread adds nothing and the body is just `{ phone }`. With one,
  // `captchaToken` and `captchaText` lie beside the phone, not nested.
  sendSms: (phone: string, answer?: CaptchaAnswer) =>
    post<void>('/auth/sms/send', { phone, ...answer }),
  getSmsCaptcha: () => get<CaptchaChallenge>('/auth/sms/captcha'),
  smsLogin: (phone: string, code: string, attribution?: LoginAttribution) =>
    post<LoginResult>('/auth/sms/login', { phone, code, attribution }),
  // Takes no attribution, unlike `smsLogin` and the two phone bindings.
  passwordLogin: (phone: string, password: string) =>
    post<LoginResult>('/auth/password/login', { phone, password }),
  // The arguments change their names on the way: the body has `newPhone` and `newCode`, not the
  // `phone` and `code` of the login calls.
  rebindPhone: (phone: string, code: string) =>
    post('/auth/rebind-phone', { newPhone: phone, newCode: code }),
  getAuthProviders: () => get<LoginProviders>('/auth/providers'),

  createOauthLoginTicket: (provider: OAuthProvider) =>
    post<OAuthTicket>(at`/auth/oauth/${provider}/tickets`, {}),
  // Binding needs a code in the body, where the login ticket is asked for with an empty one.
  createOauthBindTicket: (provider: OAuthProvider, code: string) =>
    post<OAuthTicket>(at`/auth/oauth/${provider}/bind-tickets`, { code }),
  pollOauthTicket: (ticketId: string, pollSecret: string) =>
    get<TicketPollResult>(at`/auth/oauth/tickets/${ticketId}`, ticketPoll(pollSecret)),
  completeOauthPhoneBinding: phoneBinding('/auth/oauth/phone-binding'),
  unbindOauth: (provider: OAuthProvider) => remove(at`/user/oauth/${provider}`),

  createWechatLoginTicket: () => post<WechatTicket>('/auth/wechat/tickets', {}),
  createWechatBindTicket: (code: string) =>
    post<WechatTicket>('/auth/wechat/bind-tickets', { code }),
  pollWechatTicket: (ticketId: string, pollSecret: string) =>
    get<TicketPollResult>(at`/auth/wechat/tickets/${ticketId}`, ticketPoll(pollSecret)),
  completeWechatPhoneBinding: phoneBinding('/auth/wechat/phone-binding'),
  unbindWechat: () => remove('/user/wechat'),

  getProfile: () => get<UserProfile>('/user/profile'),
  updateProfile: (fields: Partial<UserProfile>) => put<UserProfile>('/user/profile', fields),
  /** With a reader, a 404 fails it: nobody may be told for nothing that their account is gone. */
  deleteAccount: () => checked(remove('/user/account'), () => {}),

  getCareerProfile: () => get<CareerProfile>('/user/career-profile'),
  // Any subset of the career fields will do, but the type makes `source` mandatory, so no change
  // goes out without naming its source.
  updateCareerProfile: (fields: Partial<Career> & { source: CareerSource }) =>
    patch<CareerProfile>('/user/career-profile', fields),
  dismissCareerProfileAsk: () => post<CareerProfile>('/user/career-profile/ask-dismissed', {}),

  // Dormant: nothing calls these two.
  getCalendarPrefs: () => get('/user/calendar-prefs'),
  updateCalendarPrefs: (prefs: unknown) => put('/user/calendar-prefs', prefs),
};
