import type { UserProfile } from '#shared/api/session';

/** An account this young was made by the login that we see. */
const NEW_ACCOUNT_MS = 600_000;

type LoginKind = 'new' | 'existing';

/** Not every login says whether it made the account; the account's age tells it then. */
export function loginKind(
  isNewUser: boolean | undefined,
  user: UserProfile,
  nowMs: number,
): LoginKind {
  const isNew = isNewUser ?? nowMs - Date.parse(user.createdAt) < NEW_ACCOUNT_MS;
  return isNew ? 'new' : 'existing';
}
