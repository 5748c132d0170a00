import { api } from './api';

/**
 * For a client that is bound to one token, when the server has refused that. An ordinary request
 * meets the same 401 and does what is due: it renews the session, or signs out when that is refused.
 * With the new token, those who use such a client make a new one.
 */
export function renewSession(): void {
  api.getProfile().catch(() => {
    // The request that was turned down tells of the failure.
  });
}
