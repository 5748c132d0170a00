/** The signed-in user. The server may add members; they are kept as they come. */
export interface UserProfile {
  id: string;
  phone: string | null;
  nickname: string | null;
  avatarUrl: string | null;
  wechatBound: boolean;
  alipayBound: boolean;
  douyinBound: boolean;
  /** ISO 8601 with milliseconds, like every time that the server sends. */
  createdAt: string;
}

export interface LoginResult {
  token: string;
  refreshToken?: string;
  user: UserProfile;
  /** Whether this login made the account. */
  isNewUser?: boolean;
}

/** Where a person came from when a link led to the installation. */
export interface LoginAttribution {
  source: string;
  medium: string;
  campaign: string;
}

export interface CaptchaChallenge {
  /** Sent back as `captchaToken` together with what the person read. */
  token: string;
  /** The source of an image element. */
  image: string;
}

/** What `POST /auth/refresh` gives for `{ refreshToken }`: both anew. */
export interface RefreshedTokens {
  token: string;
  refreshToken: string;
}

/** Which logins through other providers the server offers. */
export interface LoginProviders {
  wechatLogin: boolean;
  alipayLogin: boolean;
  douyinLogin: boolean;
}

/** In the order in which they are offered. */
export const LOGIN_PROVIDERS = ['wechat', 'alipay', 'douyin'] as const;
export type LoginProvider = (typeof LOGIN_PROVIDERS)[number];
/** Those whose page opens in the system's browser. */
export type OAuthProvider = Exclude<LoginProvider, 'wechat'>;

/** One try to sign in, or to bind an account, at another provider. */
export interface Ticket {
  ticketId: string;
  /** The ticket's id passes through the provider; what came of it is told only to who knows this. */
  pollSecret: string;
  /** In seconds. */
  expiresIn: number;
}

export interface WechatTicket extends Ticket {
  qrUrl: string;
}

export interface OAuthTicket extends Ticket {
  authorizeUrl: string;
}

export type TicketPollResult =
  | { status: 'PENDING' }
  | ({ status: 'SUCCESS' } & LoginResult)
  | { status: 'BOUND' | 'EXPIRED' }
  /** The provider's account is new here, and has to name a phone within so many seconds. */
  | { status: 'NEED_PHONE'; bindingToken: string; expiresIn: number }
  /** A status that this version doesn't know is a failure too. */
  | { status: 'CONFLICT' | 'FAILED'; message?: string };
