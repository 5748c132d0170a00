import type { Connection } from './connection';

/**
 * Whom and what a longer operation works for. It keeps the scope of its start, and gives up
 * once that is no longer current.
 */
export interface SignInScope {
  readonly token: string;
  /** The id of the signed-in user. */
  readonly owner: string;
  readonly base: string;
  /** Sends this token and no other header, and neither renews the session nor ends it. */
  readonly server: Connection;
  isCurrent(): boolean;
}
