import type { SttChannel } from '#shared/audio/channel';
import type { SttCredentials } from '#shared/recognition/credentials';
import type { SttLaneEvent } from '#shared/recognition/lane-event';
import type { ConnectTiming } from '#shared/recognition/latency';
import type { LaneStatus } from '#shared/recognition/status';
import type { Clock } from '#shared/time/clock';
import type { CredentialsSource } from '../credentials-client';
import type { SessionContext } from '../providers/create-session';
import type { ProviderSession } from '../providers/session';

export type Phase = 'idle' | 'running' | 'paused' | 'stopped' | 'aborted';

export type SttAbortKind = 'auth-expired' | 'ended';

export type SessionFactory = (
  credentials: SttCredentials,
  channel: SttChannel,
  context: SessionContext,
) => ProviderSession;

export interface SttControllerOptions {
  credentials: CredentialsSource;
  clock: Clock;
  onEvent(channel: SttChannel, event: SttLaneEvent): void;
  /** Told only when the status differs from the channel's last. */
  onStatus(status: LaneStatus, channel: SttChannel): void;
  /** The server refused credentials for good; every lane has been aborted. */
  onAbort?(kind: SttAbortKind, errorCode: string | undefined): void;
  onFirstReady?(channel: SttChannel, timing: ConnectTiming): void;
  metrics?: {
    count(name: 'failover' | 'reconnect' | 'recovered'): void;
    addGapSeconds(seconds: number): void;
  };
  /** Both, unless given. */
  channels?: readonly SttChannel[];
  /** May stand by when frames are missing, are digital silence, or the device is lost. */
  noAudioChannels?: readonly SttChannel[];
  /** The same, but digital silence is ordinary there: nothing is playing. */
  noFrameChannels?: readonly SttChannel[];
  createSession?: SessionFactory;
  /** What the expiry of credentials is measured by. */
  wallClock?(): number;
  log?(line: string): void;
}

/** What the controller hands to a lane and to all its parts. */
export interface LaneContext {
  readonly channel: SttChannel;
  readonly options: SttControllerOptions;
  /** Its timers run inside the guard. */
  readonly clock: Clock;
  phase(): Phase;
  /** Logs a failure of the work, and goes on. */
  guard(work: () => void): void;
  log(text: string): void;
  raise(event: SttLaneEvent): void;
  /** Numbers run over both lanes, so that no key of a sentence comes twice. */
  nameSlot(): { id: number; keyPrefix: string };
  /** A lane's renewal is due; it waits until nobody speaks on either channel. */
  renewWhenQuiet(): void;
  abort(kind: SttAbortKind, errorCode: string | undefined): void;
}
