import { at, put } from '#shared/api/call';
import type { Connection } from '#shared/api/connection';
import { ApiFailure } from '#shared/api/failure';
import type { RawReply } from '#shared/api/raw-reply';
import { isRecord } from '#shared/base/is-record';
import { interviewEndpoints } from '#shared/endpoints/interviews';
import type { HeartbeatResult, SendBeat } from '#shared/interview/heartbeat';
import {
  acceptPairUpdate,
  type PairUpdate,
  PHONE_PAIR_ENABLED,
  pairNeedsVoid,
} from '#shared/interview/phone-pair';
import { takenOverFromBody } from '#shared/interview/takeover';
import { refusalEnvelope, SHORT_REPLY_MAX_BYTES, shortEnvelope } from './short-reply';

/** The server's own words, which are all that tells these two from any other 404 and 403. */
const INTERVIEW_GONE = '面试记录不存在';
const INTERVIEW_ENDED = '面试已结束';

/** The line that a running interview keeps to the server. */
export interface ServerLink {
  readonly sendBeat: SendBeat;
  /** Cuts off a phone that follows the interview, without waiting. */
  voidPhonePair(): void;
}

export function openServerLink(
  server: Connection,
  interviewId: string,
  onPairUpdate: (update: PairUpdate) => void,
  pairingEnabled = PHONE_PAIR_ENABLED,
): ServerLink {
  let lastPairUpdate: PairUpdate | undefined;

  function forwardPairUpdate(raw: unknown): void {
    const update = acceptPairUpdate(raw, pairingEnabled);
    if (!update) return;
    lastPairUpdate = update;
    onPairUpdate(update);
  }

  return {
    async sendBeat(sequence, paused, signal, edge) {
      const path = at`/interviews/${interviewId}/heartbeat`;
      const options = { signal, maxBytes: SHORT_REPLY_MAX_BYTES };
      const reply = await server.open(put(path, { sequence, paused, edge }, options));
      if (!reply.ok) return readRefusal(reply, edge);
      const { data } = await shortEnvelope(reply, { mayBeEmpty: true });
      if (!isRecord(data)) return {};
      forwardPairUpdate(data.pair);
      return { sequence: data.sequence, ended: data.ended === true };
    },

    voidPhonePair() {
      const isPaired = pairNeedsVoid(lastPairUpdate);
      lastPairUpdate = undefined;
      if (isPaired) server.send(interviewEndpoints.disconnectPair(interviewId)).catch(() => {});
    },
  };
}

async function readRefusal(reply: RawReply, edge: true | undefined): Promise<HeartbeatResult> {
  const { status } = reply;
  const envelope = await refusalEnvelope(reply);
  const takenOver = takenOverFromBody(status, envelope);
  if (status === 400 && edge) return { edgeRejected: true };
  if (status === 404 && envelope.message === INTERVIEW_GONE) return { unsupported: true };
  if (status === 401) {
    const { errorCode } = new ApiFailure({ status, body: envelope });
    return { unauthorized: true, errorCode };
  }
  if (takenOver) return { takenOver };
  if (status === 403 && envelope.message === INTERVIEW_ENDED) return { ended: true };
  throw new Error('Heartbeat unavailable');
}
