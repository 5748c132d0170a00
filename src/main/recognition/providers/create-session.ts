/*
 * Picks the session class by the provider named in the credentials, and merges credentials,
 * context and channel into its options. In the spreads a later value wins, so the channel argument
 * is final.
 */
import type { SttChannel } from '#shared/audio/channel';
import type { SttCredentials } from '#shared/recognition/credentials';
import type { ProviderSession, SessionOptions } from './session';
import type { SocketFactory } from './socket';
import { StreamASession } from './stream-a-session';
import { StreamBSession } from './stream-b-session';

export interface SessionContext extends Omit<SessionOptions, 'channel'> {
  /** When the credentials were obtained. */
  issuedAt: number;
  refreshUrl(): Promise<string>;
  /** The seed of the keep-alive noise. */
  seed: number;
  wsFactory?: SocketFactory;
}

export function createProviderSession(
  credentials: SttCredentials,
  channel: SttChannel,
  context: SessionContext,
): ProviderSession {
  if (credentials.provider === 'stream-a') {
    return new StreamASession({ ...credentials, ...context, channel });
  }
  // This provider connects by a signed URL, so the URL is passed on together with the time it was
  // obtained.
  const address = { signedUrl: credentials.wsUrl, signedUrlIssuedAt: context.issuedAt };
  return new StreamBSession({ ...credentials, ...address, ...context, channel });
}
