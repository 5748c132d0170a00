/*
 * Hands out credentials for two speech recognition providers and plays the providers themselves. A
 * client asks for credentials for an interview and a channel, then opens a socket with the secret,
 * which `passes` checks against provider and channel before the socket is accepted. `sockets` then
 * serves it with the protocol of that provider. The members of `steer` change what later
 * credentials say or disturb sockets that are open.
 */
import * as v from 'valibot';
import { STT_CHANNELS, type SttChannel } from '#shared/audio/channel';
import { STT_CLOSE_KINDS } from '#shared/recognition/close-kind';
import {
  CLIENT_CAPABILITIES,
  CLIENT_CAPABILITIES_HEADER,
  SPEECH_CODES_HEADER,
  SPEECH_CODES_NEUTRAL,
  type SttProvider,
} from '#shared/recognition/credentials';
import { MAX_BILLED_SECONDS, MAX_USAGE_ITEMS } from '#shared/recognition/usage';
import { read } from '../body';
import { Passes } from '../recognition/passes';
import { ProviderSockets } from '../recognition/sockets';
import { StreamATask } from '../recognition/stream-a';
import { APP_ID, StreamBStream } from '../recognition/stream-b';
import { acceptSocket } from '../replies';
import { type Area, type Call, Refusal } from '../routes';
import type { World } from '../world';
import { interviewOf } from './interviews';
import { runningInterviewOf } from './live-interviews';

const Channel = v.picklist(STT_CHANNELS);
const Count = v.pipe(v.number(), v.integer(), v.minValue(0));

/**
 * A strict object refuses unknown members, so a new field of the client must be added here, too.
 */
const CredentialsRequest = v.strictObject({
  interviewId: v.string(),
  channel: Channel,
  reason: v.picklist(['start', 'resume', 'reconnect', 'renew', 'failover']),
});

const Usage = v.strictObject({
  channel: Channel,
  provider: v.picklist(['stream-a', 'stream-b']),
  model: v.pipe(v.string(), v.nonEmpty(), v.maxLength(50)),
  billedSeconds: v.pipe(Count, v.maxValue(MAX_BILLED_SECONDS)),
  tasks: Count,
  reconnects: Count,
  failovers: Count,
  gapSeconds: Count,
  closes: v.optional(v.record(v.picklist(STT_CLOSE_KINDS), Count)),
});

/**
 * At least one usage entry is needed; latency may be left out, and its values may be null.
 */
const Report = v.strictObject({
  interviewId: v.string(),
  appVersion: v.string(),
  platform: v.string(),
  usage: v.pipe(v.array(Usage), v.nonEmpty(), v.maxLength(MAX_USAGE_ITEMS)),
  latency: v.optional(v.record(v.string(), v.nullable(v.union([v.string(), v.number()])))),
});

function checkClient({ headers }: Call): void {
  // Header names are looked up in lower case, as Node stores them. A missing header becomes the
  // text "undefined", which doesn't hold the wanted value.
  const said = (name: string) => String(headers[name.toLowerCase()]).split(',');
  const understands =
    said(SPEECH_CODES_HEADER).includes(SPEECH_CODES_NEUTRAL) &&
    said(CLIENT_CAPABILITIES_HEADER).includes(CLIENT_CAPABILITIES);
  if (!understands) throw new Refusal(400, 'this client is too old for recognition');
}

/**
 * The two recognition providers, and the credentials for them. Each channel has an address of its
 * own, so that a test can refuse or delay one: `steer.next('GET /stream-a/me').refuse(503)`.
 */
export function recognition(world: World) {
  const passes = new Passes(world.clock);
  const sockets = new ProviderSockets();
  // Shared by all credentials from this area until `steer.useProvider` changes it.
  let firstProvider: SttProvider = 'stream-a';
  let tuning: object = {};

  async function issue(provider: SttProvider, channel: SttChannel) {
    const address = `${(await world.secureOrigin()).replace('https', 'wss')}/${provider}/${channel}`;
    const { secret, expiresAt } = passes.issue(provider, channel);
    const common = { provider, expiresAt, configRevision: 1, metrics: { upload: true } };
    if (provider === 'stream-b') {
      const business = { vad_eos: 2000 };
      // This provider takes the secret within the address, as `signature`. The other one gets it
      // as a `token`, which comes back in the authorization header.
      return { ...common, wsUrl: `${address}?signature=${secret}`, appId: APP_ID, business };
    }
    return {
      ...common,
      wsUrl: address,
      token: secret,
      model: 'realtime-1',
      parameters: { format: 'pcm', sample_rate: 16_000, max_sentence_silence: 600 },
      fallback: { provider: 'stream-b' },
    };
  }

  return {
    endpoints: {
      'POST /stt/credentials': async (call) => {
        // The order sets which refusal a client sees: first for its session, then for its age,
        // then for its body.
        const caller = world.sessions.callerOf(call);
        checkClient(call);
        const { interviewId, channel, reason } = read(CredentialsRequest, call.body);
        // Somebody else's interview is refused just like one that doesn't exist.
        if (world.interviews.get(interviewId.toLowerCase())?.userId !== caller.profile.id) {
          throw new Refusal(404, '面试记录不存在', { errorCode: 'INTERVIEW_NOT_FOUND' });
        }
        // Goes by the last heartbeat; an interview without one counts as not paused.
        if (world.lastBeats.get(runningInterviewOf(world, caller, interviewId).id)?.paused) {
          throw new Refusal(409, '面试已暂停', { errorCode: 'INTERVIEW_PAUSED' });
        }
        // A failover always leads to 'stream-b', even where `useProvider` has chosen it as the
        // first one already.
        const provider = reason === 'failover' ? 'stream-b' : firstProvider;
        // `tuning` is spread last, so its members win over the usual ones. A nested object such as
        // `parameters` is replaced whole.
        return { ...(await issue(provider, channel)), ...tuning };
      },

      'POST /stt/report': (call) => {
        const caller = world.sessions.callerOf(call);
        const { interviewId, latency } = read(Report, call.body);
        // Called for its refusal alone; the interview isn't used. The usage figures are checked
        // for their form and not kept.
        interviewOf(world, caller, interviewId);
        return { latencyAccepted: latency !== undefined };
      },
    },

    outside: {
      'GET /stream-a/{channel}': ({ params, headers }) => {
        const channel = read(Channel, params.channel);
        // Takes "abc" from "bearer abc"; without that prefix, undefined is checked. The check
        // precedes `acceptSocket`, so a bad pass is refused before there is a socket.
        passes.check(/^bearer (.+)/.exec(headers.authorization ?? '')?.[1], 'stream-a', channel);
        return acceptSocket((socket) =>
          sockets.serve(socket, channel, (reply) => new StreamATask(reply)),
        );
      },

      'GET /stream-b/{channel}': ({ params, query }) => {
        const channel = read(Channel, params.channel);
        // The same check as for the other provider, with the secret from the query.
        passes.check(query.get('signature'), 'stream-b', channel);
        return acceptSocket((socket) =>
          sockets.serve(socket, channel, (reply) => new StreamBStream(reply)),
        );
      },
    },

    steer: {
      /** Which provider a lane gets that has not failed over. */
      useProvider(provider: SttProvider): void {
        firstProvider = provider;
      },
      /** Members such as `policy` or `turn` for all credentials from now on. */
      tune(members: object): void {
        // Replaces what an earlier call set, so `tune({})` brings back the usual credentials.
        tuning = members;
      },
      /** Drops the channel's open sockets without a closing handshake. */
      cut: (channel: SttChannel) => sockets.cut(channel),
      /** The channel's open sockets stay open, and answer nothing but pings. */
      goSilent: (channel: SttChannel) => sockets.silence(channel),
      /** The channel's open sockets die without a close: nothing gets through, and nothing comes. */
      killLine: (channel: SttChannel) => sockets.killLine(channel),
      /** No token and no address that was handed out opens a socket any more. */
      expireCredentials: () => passes.expireAll(),
    },
  } satisfies Area;
}
