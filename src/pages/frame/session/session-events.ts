import type { UserProfile } from '#shared/api/session';
import { Signal } from '#shared/base/signal';
import type { SignOutReason } from '#shared/session/sign-out';

export interface SignedIn {
  readonly user: UserProfile;
  /** Whether this login made the account, where the server says it. */
  readonly isNewUser: boolean | undefined;
}

export interface SignedOut {
  readonly reason: SignOutReason;
  /** Who was signed in; nobody when several requests learn of one forced sign-out. */
  readonly userId: string | null;
}

export interface AccountChanged {
  readonly userId: string | null;
  readonly previousUserId: string | null;
}

/** What happens to the session of one window. The store has changed by the time one is raised. */
export class SessionEvents {
  readonly signedIn = new Signal<SignedIn>('[session] a listener of the login failed:');
  readonly signedOut = new Signal<SignedOut>('[session] a listener of the sign-out failed:');
  readonly accountChanged = new Signal<AccountChanged>(
    '[session] a listener of the account failed:',
  );
}
