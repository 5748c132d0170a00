/*
 * Checks raw status messages of the speech recognition channels, folds them into one map without
 * changing it in place, and derives from that whether to show a connection wait or a notice. A
 * parsed status has the shape that both folds, `withSttStatus` and `withSttConnected`, take.
 */
import * as v from 'valibot';
import { STT_CHANNELS, type SttChannel } from '#shared/audio/channel';
import { STT_COPY } from '#shared/interview/stt-copy';
import { type LaneStatus, STT_STATUSES, type SttStatus } from '#shared/recognition/status';

const StatusSchema = v.object({
  channel: v.picklist(STT_CHANNELS),
  status: v.picklist(STT_STATUSES),
});

/** The last word of each recognition line. */
export type SttStatuses = { readonly [Channel in SttChannel]?: LaneStatus };

export interface LineNotice {
  tone: 'error' | 'warn' | 'info';
  text: string;
}

export function parseSttStatus(value: unknown): SttStatus | undefined {
  const read = v.safeParse(StatusSchema, value);
  return read.success ? read.output : undefined;
}

/** A gap is something that happened, not a state that a line is in. */
export function withSttStatus(statuses: SttStatuses, { channel, status }: SttStatus): SttStatuses {
  // The same object comes back when nothing changes: a gap after `ready` leaves `ready` standing.
  if (status === 'gap' || status === statuses[channel]) return statuses;
  return { ...statuses, [channel]: status };
}

export function withSttConnected(connected: boolean, { channel, status }: SttStatus): boolean {
  // Once true it stays true, and the `me` channel can't set it.
  return connected || (channel === 'interviewer' && (status === 'ready' || status === 'failover'));
}

export function sttConnecting(facts: {
  active: boolean;
  connected: boolean;
  sttError: string | undefined;
  statuses: SttStatuses;
}): boolean {
  const { active, connected, sttError, statuses } = facts;
  // An error or a disabled interviewer line ends the wait too, though nothing connected.
  return active && !connected && !sttError && statuses.interviewer !== 'disabled';
}

export function sttLineNotice(statuses: SttStatuses, connecting = false): LineNotice | undefined {
  const both = [statuses.interviewer, statuses.me];
  // The worst state of either line wins: `failover` beside `reconnecting` gives the warning.
  if (both.includes('disabled')) return { tone: 'error', text: STT_COPY.disabled };
  // The interviewer's first connection is no reconnection.
  if ((connecting ? [statuses.me] : both).includes('reconnecting'))
    return { tone: 'warn', text: STT_COPY.reconnecting };
  return both.includes('failover') ? { tone: 'info', text: STT_COPY.failover } : undefined;
}
