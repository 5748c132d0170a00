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

export interface SmsLoginRequest {
  phone: string;
  code: string;
  attribution?: LoginAttribution;
}

export interface PasswordLoginRequest {
  phone: string;
  password: string;
}

/** A refresh gives both tokens anew; the refresh token that was sent is spent. */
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
