import { needReady } from '../ready';
import { strict } from '../strict';

/** The real shell names a failed connection as a browser does, and not with a `TypeError`. */
const FAILURES: Record<string, string> = {
  ECONNREFUSED: 'ERR_CONNECTION_REFUSED',
  ECONNRESET: 'ERR_CONNECTION_RESET',
  ENOTFOUND: 'ERR_NAME_NOT_RESOLVED',
  UND_ERR_SOCKET: 'ERR_EMPTY_RESPONSE',
  SELF_SIGNED_CERT_IN_CHAIN: 'ERR_CERT_AUTHORITY_INVALID',
};

let online = true;

/** The runtime's own `fetch` serves: the launcher has told it which certificates to trust. */
export const net = strict('net', {
  async fetch(input: string | Request, init?: RequestInit): Promise<Response> {
    needReady('net');
    if (!online) throw new Error('net::ERR_INTERNET_DISCONNECTED');
    try {
      return await fetch(input, init);
    } catch (error) {
      const { cause } = error as { cause?: NodeJS.ErrnoException };
      if (!(error instanceof TypeError) || !cause) throw error;
      throw new Error(`net::${FAILURES[cause.code ?? ''] ?? 'ERR_FAILED'}`);
    }
  },
  isOnline: (): boolean => online,
});

export const netControls = {
  /** For the core's own requests; pages and sockets go on. */
  setOnline(on: boolean): void {
    online = on;
  },
};
