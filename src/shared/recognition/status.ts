import type { SttChannel } from '#shared/audio/channel';

/** "failover" is "ready" through the other provider; "standby" waits for audio to come back. */
export const STT_STATUSES = [
  'ready',
  'reconnecting',
  'failover',
  'disabled',
  'gap',
  'standby',
] as const;

export type LaneStatus = (typeof STT_STATUSES)[number];

/** Told whenever a channel's status changes. */
export interface SttStatus {
  channel: SttChannel;
  status: LaneStatus;
}
