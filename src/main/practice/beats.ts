import { at, put } from '#shared/api/call';
import type { Connection } from '#shared/api/connection';
import { isKeptBack } from '#shared/api/failure';
import type { RawReply } from '#shared/api/raw-reply';
import { isRecord } from '#shared/base/is-record';
import type { HeartbeatResult, SendBeat } from '#shared/interview/heartbeat';
import { takenOverFromBody } from '#shared/interview/takeover';

const REFUSALS: Readonly<Record<number, HeartbeatResult>> = {
  403: { expired: true },
  404: { unsupported: true },
};

/**
 * The beats of one practice. They tell how long ago the candidate last did something, unless the
 * server turns out to be one that refuses that.
 */
export function practiceBeats(
  server: Connection,
  sessionId: string,
  idleSeconds: () => number,
): SendBeat {
  let tellsIdleness = true;

  return async (sequence, paused, signal) => {
    const send = (more?: object): Promise<RawReply> =>
      server.open(
        put(at`/interviews/${sessionId}/heartbeat`, { sequence, paused, ...more }, { signal }),
      );
    if (!tellsIdleness) return readBeat(await send());

    const reply = await send({ lastActionAgoSeconds: idleSeconds() });
    if (reply.status !== 400) return readBeat(reply);
    reply.discard();
    const result = await readBeat(await send());
    tellsIdleness = false;
    return result;
  };
}

async function readBeat(reply: RawReply): Promise<HeartbeatResult> {
  if (reply.ok) {
    const data = await reply.data();
    if (!isRecord(data)) return {};
    return { sequence: data.sequence, ended: data.ended === true, expired: data.expired === true };
  }
  const failure = await reply.failure();
  const { status = 0, body, errorCode } = failure;
  if (status === 401) return { unauthorized: true, errorCode };
  const takenOver = takenOverFromBody(status, body);
  if (takenOver) return { takenOver };
  const refusal = REFUSALS[status];
  // A router or a firewall may answer in the server's place, with any of these statuses.
  if (!refusal || isKeptBack(failure)) throw failure;
  return refusal;
}
