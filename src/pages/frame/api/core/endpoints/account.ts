import type { LoginResult, PasswordLoginRequest, SmsLoginRequest } from '#shared/api/session';
import { at, get, patch, post, put, remove } from '../../call';
import { accountEndpoints } from '../../endpoints/account';
import { signingIn } from '../transport';

export const coreAccountEndpoints = {
  sendSmsCode: (...args: Parameters<typeof accountEndpoints.sendSms>) =>
    signingIn(accountEndpoints.sendSms(...args)),
  smsCaptcha: () => signingIn(accountEndpoints.getSmsCaptcha()),
  smsLogin: (body: SmsLoginRequest) => signingIn(post<LoginResult>('/auth/sms/login', body)),
  passwordLogin: (body: PasswordLoginRequest) =>
    signingIn(post<LoginResult>('/auth/password/login', body)),
  getOneTapCapabilities: () => signingIn(get('/auth/one-tap/capabilities')),
  oneTapLogin: (body: object) => signingIn(post<LoginResult>('/auth/one-tap/login', body)),
  refreshSession: (refreshToken: string) => signingIn(post('/auth/refresh', { refreshToken })),
  getAuthProviders: () => signingIn(accountEndpoints.getAuthProviders()),

  createWechatLoginTicket: () => signingIn(accountEndpoints.createWechatLoginTicket()),
  createWechatBindTicket: accountEndpoints.createWechatBindTicket,
  pollWechatTicket: (id: string, pollSecret: string, signal: AbortSignal) =>
    signingIn({ ...accountEndpoints.pollWechatTicket(id, pollSecret), signal }),
  completeWechatPhoneBinding: (body: object) => signingIn(post('/auth/wechat/phone-binding', body)),
  loginWithWechatMobile: (code: string) => signingIn(post('/auth/wechat/mobile', { code })),
  unbindWechat: accountEndpoints.unbindWechat,

  createAppleNonce: () => signingIn(post('/auth/apple/nonce', {})),
  loginWithApple: (body: object) => signingIn(post('/auth/apple', body)),
  completeApplePhoneBinding: (body: object) => signingIn(post('/auth/apple/phone-binding', body)),

  listSessions: () => get('/auth/sessions'),
  revokeSession: (id: string) => remove(at`/auth/sessions/${id}`),

  getProfile: accountEndpoints.getProfile,
  deleteAccount: accountEndpoints.deleteAccount,
  getAiConsent: () => get('/user/ai-consent'),
  grantAiConsent: (version: string) => put('/user/ai-consent', { version }),
  withdrawAiConsent: () => remove('/user/ai-consent'),

  getCareerProfile: () => get('/user/career-profile'),
  updateCareerProfile: (fields: object) => patch('/user/career-profile', fields),
  dismissCareerProfileAsk: () => post('/user/career-profile/ask-dismissed', {}),

  getSystemConfig: () => get('/system/config'),
};
