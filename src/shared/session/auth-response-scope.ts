/** What a request said about its sender, and where it went. */
export interface SentAs {
  readonly authorization: string | undefined;
  readonly base: string;
}

/**
 * Whether a reply speaks about the session of this moment. Only then may it renew or end it: a
 * late answer to an older token or to another server says nothing about who is signed in now.
 */
export function isCurrentAuthResponse(
  sent: SentAs,
  token: string | null,
  currentBase: string,
): boolean {
  return !!token && sent.authorization === `Bearer ${token}` && sent.base === currentBase;
}
