import type { UserProfile } from '#shared/api/session';
import { isRecord } from '#shared/base/is-record';
import { maskPhone } from '#shared/session/mask-phone';

export interface TokenPair {
  readonly token: string | null;
  readonly refreshToken: string | null;
}

export interface Session extends TokenPair {
  readonly user: UserProfile | null;
  readonly isLoggedIn: boolean;
}

export const SIGNED_OUT: Session = {
  token: null,
  refreshToken: null,
  user: null,
  isLoggedIn: false,
};

/** The session as it is written down; its tokens aren't the real ones, see `TokenKeeper`. */
export function readSessionRecord(text: string | null): Session {
  const state = stateOf(text);
  if (!isRecord(state) || state.isLoggedIn !== true) return SIGNED_OUT;
  const { token, refreshToken, user } = state;
  if (typeof token !== 'string' || !isUserProfile(user)) return SIGNED_OUT;
  return {
    token,
    refreshToken: typeof refreshToken === 'string' ? refreshToken : null,
    user,
    isLoggedIn: true,
  };
}

/**
 * The four fields and nothing else: other code reads `state.user` and `state.isLoggedIn` here.
 *
 * The storage's files keep what was overwritten, long past a logout. So the phone number goes in
 * masked, and a window knows the whole one from its login or from the profile that it reads.
 */
export function sessionRecord({ token, refreshToken, user, isLoggedIn }: Session): string {
  const masked = user?.phone ? { ...user, phone: maskPhone(user.phone) } : user;
  return JSON.stringify({ state: { token, refreshToken, user: masked, isLoggedIn } });
}

/** The user of the record, with the whole phone number where this window knows it. */
export function withKnownPhone(
  stored: UserProfile | null,
  known: UserProfile | null,
): UserProfile | null {
  if (!known?.phone || stored?.id !== known.id) return stored;
  return stored.phone === maskPhone(known.phone) ? { ...stored, phone: known.phone } : stored;
}

export function isSamePair(one: TokenPair, other: TokenPair): boolean {
  return one.token === other.token && one.refreshToken === other.refreshToken;
}

export function isUserProfile(value: unknown): value is UserProfile {
  return isRecord(value) && typeof value.id === 'string' && value.id !== '';
}

function stateOf(text: string | null): unknown {
  try {
    return JSON.parse(text ?? '{}').state;
  } catch {
    return undefined;
  }
}
