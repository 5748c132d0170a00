import { createHmac, randomUUID } from 'node:crypto';
import type { DeviceClass } from '#shared/api/interview';
import type { RefreshedTokens, UserProfile } from '#shared/api/session';
import type { Clock } from '#shared/time/clock';
import { type Call, Refusal } from '../routes';
import type { Account, Accounts } from './accounts';

const DAY_MS = 86_400_000;
/** Longer than the day after which pages renew a token by themselves. */
export const TOKEN_LIFE_MS = 7 * DAY_MS;
const REFRESH_TOKEN_LIFE_MS = 60 * DAY_MS;

interface Claims {
  use: 'access' | 'refresh';
  sid: string;
  phone: string;
  device: string | null;
  /** Counts the refreshes of a session. */
  pair: number;
  /** Seconds since 1970, as is usual in such tokens. */
  iat: number;
  exp: number;
}

interface Session {
  readonly phone: string;
  /** The installation that signed in; null for a client that doesn't say. */
  readonly device: string | null;
  state: 'live' | 'ended' | 'replaced';
  pair: number;
  /** Whether the client has shown that it received the latest pair. */
  pairArrived: boolean;
}

export interface Caller {
  readonly profile: UserProfile;
  readonly deviceClass: DeviceClass;
}

/**
 * An account is signed in on one computer at a time: a login on another one replaces the session.
 *
 * Tokens carry all that a session is made of, so a server that was restarted knows people again.
 */
export class Sessions {
  readonly #sessions = new Map<string, Session>();

  constructor(
    private readonly clock: Clock,
    private readonly accounts: Accounts,
    private readonly key: Buffer,
  ) {}

  open(account: Account, device: string | null): RefreshedTokens {
    const { phone } = account.profile;
    for (const other of this.#sessions.values()) {
      if (other.phone !== phone || other.state !== 'live' || !device || !other.device) continue;
      other.state = other.device === device ? 'ended' : 'replaced';
    }
    const sid = randomUUID();
    const session: Session = { phone, device, state: 'live', pair: 1, pairArrived: false };
    this.#sessions.set(sid, session);
    return this.#issue(sid, session);
  }

  /** Who sends the request; refuses it when nobody is signed in with its token. */
  callerOf(call: Call): Caller {
    const { phone, device } = this.#sessionOf(call);
    return {
      profile: this.accounts.findOrCreate(phone).profile,
      deviceClass: device ? 'desktop' : 'web',
    };
  }

  /** The same, for what changes the account itself. */
  accountOf(call: Call): Account {
    return this.accounts.findOrCreate(this.#sessionOf(call).phone);
  }

  /** Signs an account out wherever it is signed in. */
  endAll({ profile }: Account): void {
    for (const session of this.#sessions.values()) {
      if (session.phone === profile.phone) session.state = 'ended';
    }
  }

  #sessionOf(call: Call): Session {
    const token = /^Bearer (.+)$/.exec(call.headers.authorization ?? '')?.[1];
    const { claims, session } = this.#read(token, 'access');
    if (claims.pair === session.pair) session.pairArrived = true;
    return session;
  }

  /**
   * Every refresh token works once. Only when nothing has been heard of the new pair yet, its reply
   * may be lost, and the old token gets it once more.
   */
  refresh(refreshToken: string): RefreshedTokens {
    const { claims, session } = this.#read(refreshToken, 'refresh');
    const replyWasLost = claims.pair === session.pair - 1 && !session.pairArrived;
    if (claims.pair !== session.pair && !replyWasLost) throw signedOut();
    session.pair = claims.pair + 1;
    session.pairArrived = false;
    return this.#issue(claims.sid, session);
  }

  #read(token: string | undefined, use: Claims['use']): { claims: Claims; session: Session } {
    const claims = token && this.#verify(token);
    if (!claims || claims.use !== use || claims.exp * 1000 <= this.clock.now()) throw signedOut();
    let session = this.#sessions.get(claims.sid);
    if (!session) {
      const { phone, device, pair } = claims;
      session = { phone, device, state: 'live', pair, pairArrived: false };
      this.#sessions.set(claims.sid, session);
    }
    if (session.state === 'replaced') {
      throw new Refusal(401, '您的账号已在其他设备登录', { errorCode: 'SESSION_REPLACED' });
    }
    if (session.state === 'ended') throw signedOut();
    return { claims, session };
  }

  #issue(sid: string, { phone, device, pair }: Session): RefreshedTokens {
    const sign = (use: Claims['use'], lifeMs: number): string => {
      const now = this.clock.now();
      const iat = Math.floor(now / 1000);
      return this.#sign({ use, sid, phone, device, pair, iat, exp: iat + lifeMs / 1000 });
    };
    return {
      token: sign('access', TOKEN_LIFE_MS),
      refreshToken: sign('refresh', REFRESH_TOKEN_LIFE_MS),
    };
  }

  #sign(claims: Claims): string {
    const content = `${base64url({ alg: 'HS256', typ: 'JWT' })}.${base64url(claims)}`;
    return `${content}.${this.#signature(content)}`;
  }

  #verify(token: string): Claims | null {
    const [header, payload, signature] = token.split('.');
    if (!payload || signature !== this.#signature(`${header}.${payload}`)) return null;
    return JSON.parse(Buffer.from(payload, 'base64url').toString()) as Claims;
  }

  #signature(content: string): string {
    return createHmac('sha256', this.key).update(content).digest('base64url');
  }
}

function base64url(value: object): string {
  return Buffer.from(JSON.stringify(value)).toString('base64url');
}

function signedOut(): Refusal {
  return new Refusal(401, '登录已过期，请重新登录');
}
