import * as v from 'valibot';
import { clamp } from '#shared/base/clamp';
import { isRecord } from '#shared/base/is-record';
import { parseUrl } from '#shared/base/parse-url';
import { wholeBetween } from '#shared/base/schemas';
import { resolveTurnConfig, type TurnConfig } from '#shared/questions/turn-config';

/**
 * The server's leave to recognise one channel for a while, with everything that may change without
 * a new release. Nothing of a reply is accepted in part, and null never stands for "absent".
 */

/** With these two headers a request says which replies this client understands. */
export const SPEECH_CODES_HEADER = 'X-Stt-Provider-Codes';
export const SPEECH_CODES_NEUTRAL = 'neutral';
export const CLIENT_CAPABILITIES_HEADER = 'X-Client-Capabilities';
export const CLIENT_CAPABILITIES = 'stt-turn-v2';

const MIN_LOCAL_TTL_MS = 60_000;
const MAX_LOCAL_TTL_MS = 30 * 60_000;
const MAX_SERVER_TTL_MS = 31 * 60_000;
const MAX_HEADERS = 8;

/** The silence that ends a sentence, where the provider is told none. */
const DEFAULT_SENTENCE_SILENCE_MS = 500;

export type SttProvider = 'stream-a' | 'stream-b';

export type CredentialsReason = 'start' | 'resume' | 'reconnect' | 'renew' | 'failover';

export interface SttPolicy {
  /** The audio before an onset of speech that is sent with it. */
  preRollMs: number;
  /** How much longer than the provider's sentence silence audio is sent after speech. */
  hangoverExtraMs: number;
  keepAliveMs: number;
  /** The age at which a session is renewed, between two utterances. */
  rolloverMinutes: number;
  /** The most audio that waits while no session is ready. */
  maxQueueSeconds: number;
}

export const DEFAULT_STT_POLICY: Readonly<SttPolicy> = Object.freeze({
  preRollMs: 500,
  hangoverExtraMs: 400,
  keepAliveMs: 15_000,
  rolloverMinutes: 30,
  maxQueueSeconds: 30,
});

interface CommonCredentials {
  /** For stream-b the address carries the signature. */
  wsUrl: string;
  /** Seconds since 1970, by the server's clock. */
  expiresAt: number;
  /** The same moment by this computer's clock. */
  localExpiryMs: number;
  policy: SttPolicy;
  /** Only what the server overrides. */
  turn: Partial<TurnConfig>;
  smartTurnEnabled: boolean;
  fallback: { provider: 'stream-b' } | null;
  configRevision: number;
  /** Whether the server wants latency figures in the usage report. */
  metrics: { upload: boolean };
  /** The server's own label. The kind of credential decides the provider, not this. */
  serverProvider: string;
  maxSentenceSilenceMs: number | null;
}

export interface StreamACredentials extends CommonCredentials {
  provider: 'stream-a';
  token: string;
  model: string;
  parameters: Record<string, unknown>;
  headers?: Record<string, string>;
}

export interface StreamBCredentials extends CommonCredentials {
  provider: 'stream-b';
  appId: string;
  business: Record<string, unknown>;
}

export type SttCredentials = StreamACredentials | StreamBCredentials;

interface ReceiveTimes {
  localNowMs: number;
  /** The reply's Date header. */
  serverDateMs: number | null;
}

export class SttCredentialsParseError extends Error {
  override readonly name = 'SttCredentialsParseError';
  readonly field: string;

  constructor(field: string) {
    super(`invalid stt credentials field: ${field}`);
    this.field = field;
  }
}

const text = (maxLength: number) => v.pipe(v.string(), v.minLength(1), v.maxLength(maxLength));

const Members = v.custom<Record<string, unknown>>(isRecord);
const Label = v.pipe(v.string(), v.regex(/^[A-Za-z0-9._-]{1,50}$/));
const Probability = v.pipe(v.number(), v.minValue(0), v.maxValue(1));
const SecureSocketUrl = v.pipe(
  text(8192),
  v.check((address) => parseUrl(address)?.protocol === 'wss:'),
);
const HeaderName = v.pipe(v.string(), v.regex(/^(?!authorization$)[a-z0-9-]{1,64}$/i));
const HeaderEntries = v.pipe(v.array(v.tuple([HeaderName, text(256)])), v.maxLength(MAX_HEADERS));

type NumberRules<Of> = { [Key in keyof Of]?: v.GenericSchema<number> };

/** In the order in which they are checked. The other keys of the turn are not the server's. */
const TURN_RULES: NumberRules<TurnConfig> = {
  confirmMs: wholeBetween(50, 10_000),
  confirmMinMs: wholeBetween(0, 10_000),
  confirmMaxMs: wholeBetween(0, 30_000),
  earlyConfirmMs: wholeBetween(0, 10_000),
  fallbackSilenceMs: wholeBetween(200, 30_000),
  supplementWindowMs: wholeBetween(0, 60_000),
  earlySilenceMs: wholeBetween(0, 5000),
  partialSettleMs: wholeBetween(0, 5000),
  openRequestConfirmMs: wholeBetween(0, 10_000),
  interviewerOffMs: wholeBetween(50, 2000),
  smartTurnHigh: Probability,
  smartTurnLow: Probability,
};

/** For all of them, since a number without a rule is never read. */
const POLICY_RULES: Required<NumberRules<SttPolicy>> = {
  preRollMs: wholeBetween(0, 2000),
  hangoverExtraMs: wholeBetween(0, 5000),
  keepAliveMs: wholeBetween(1000, 60_000),
  rolloverMinutes: wholeBetween(1, 120),
  maxQueueSeconds: wholeBetween(1, 120),
};

function required<T>(field: string, value: unknown, rule: v.GenericSchema<T>): T {
  if (!v.is(rule, value)) throw new SttCredentialsParseError(field);
  return value;
}

function optional<T>(field: string, value: unknown, rule: v.GenericSchema<T>): T | undefined {
  return value === undefined ? undefined : required(field, value, rule);
}

function readNumbers<Of>(field: string, given: Record<string, unknown>, rules: NumberRules<Of>) {
  const numbers: { [Key in keyof Of]?: number } = {};
  for (const key in rules) {
    const rule = rules[key];
    const value = rule && optional(`${field}.${key}`, given[key], rule);
    if (value !== undefined) numbers[key] = value;
  }
  return numbers;
}

function readTurn(value: unknown): Pick<CommonCredentials, 'turn' | 'smartTurnEnabled'> {
  const given = optional('turn', value, Members) ?? {};
  const turn = readNumbers<TurnConfig>('turn', given, TURN_RULES);
  const { confirmMs, confirmMinMs, confirmMaxMs, smartTurnLow, smartTurnHigh } =
    resolveTurnConfig(turn);
  if (confirmMinMs > confirmMaxMs) throw new SttCredentialsParseError('turn.confirmMinMs');
  if (confirmMs < confirmMinMs || confirmMs > confirmMaxMs)
    throw new SttCredentialsParseError('turn.confirmMs');
  if (smartTurnLow > smartTurnHigh) throw new SttCredentialsParseError('turn.smartTurnLow');
  const enabled = optional('turn.smartTurnEnabled', given.smartTurnEnabled, v.boolean());
  return { turn, smartTurnEnabled: enabled ?? true };
}

function readPolicy(value: unknown): SttPolicy {
  const given = optional('policy', value, Members) ?? {};
  return { ...DEFAULT_STT_POLICY, ...readNumbers<SttPolicy>('policy', given, POLICY_RULES) };
}

function readFallback(value: unknown): CommonCredentials['fallback'] {
  if (value === undefined || value === null) return null;
  required('fallback.provider', required('fallback', value, Members).provider, Label);
  return { provider: 'stream-b' };
}

function readCommon(reply: Record<string, unknown>, times: ReceiveTimes | undefined) {
  const serverProvider = required('provider', reply.provider, Label);
  const turn = readTurn(reply.turn);
  const metrics = optional('metrics', reply.metrics, Members);
  // Outside these bounds the number is no time in seconds: most likely one in milliseconds.
  const expiresAt = required('expiresAt', reply.expiresAt, wholeBetween(1e9 + 1, 1e10 - 1));
  return {
    serverProvider,
    ...turn,
    expiresAt,
    localExpiryMs: times ? localExpiryMs(expiresAt, times) : expiresAt * 1000,
    configRevision:
      optional('configRevision', reply.configRevision, wholeBetween(0, Number.MAX_SAFE_INTEGER)) ??
      0,
    wsUrl: required('wsUrl', reply.wsUrl, SecureSocketUrl),
    policy: readPolicy(reply.policy),
    fallback: readFallback(reply.fallback),
    metrics: { upload: optional('metrics.upload', metrics?.upload, v.boolean()) ?? false },
  };
}

function readStreamA(reply: Record<string, unknown>) {
  const parameters = { ...required('parameters', reply.parameters, Members) };
  const silence = parameters.max_sentence_silence;
  const read = {
    provider: 'stream-a',
    parameters,
    maxSentenceSilenceMs:
      optional('parameters.max_sentence_silence', silence, wholeBetween(200, 6000)) ?? null,
    token: required('token', reply.token, text(512)),
    model: required('model', reply.model, text(50)),
  } as const;
  const headers = optional('headers', reply.headers, Members);
  if (!headers) return read;
  const entries = required('headers', Object.entries(headers), HeaderEntries);
  return { ...read, headers: Object.fromEntries(entries) };
}

function readStreamB(reply: Record<string, unknown>) {
  return {
    provider: 'stream-b',
    appId: required('appId', reply.appId, text(64)),
    business: { ...optional('business', reply.business, Members) },
    maxSentenceSilenceMs: null,
  } as const;
}

/** Reads the reply, bare or in its envelope. The error names the first field that is wrong. */
export function parseSttCredentials(body: unknown, times?: ReceiveTimes): SttCredentials {
  const outer = required('body', body, Members);
  const reply = isRecord(outer.data) && !('provider' in outer) ? outer.data : outer;
  const common = readCommon(reply, times);
  const hasToken = 'token' in reply;
  if (hasToken === 'appId' in reply) throw new SttCredentialsParseError('provider');
  return { ...common, ...(hasToken ? readStreamA(reply) : readStreamB(reply)) };
}

/** The lifetime that the server meant, counted from now, however wrong this computer's clock is. */
function localExpiryMs(expiresAt: number, { localNowMs, serverDateMs }: ReceiveTimes): number {
  const serverTtlMs = expiresAt * 1000 - (serverDateMs ?? Number.NaN);
  if (serverTtlMs >= 0 && serverTtlMs <= MAX_SERVER_TTL_MS) return localNowMs + serverTtlMs;
  const localTtlMs = expiresAt * 1000 - localNowMs;
  return localNowMs + clamp(localTtlMs, MIN_LOCAL_TTL_MS, MAX_LOCAL_TTL_MS);
}

/** The name under which usage and latency are booked. Stream-b has only one model. */
export function modelOf(credentials: SttCredentials): string {
  return credentials.provider === 'stream-a' ? credentials.model : 'iat';
}

/** What a channel's stream gate keeps around speech, so that the provider hears a sentence end. */
export function capturePolicyOf({ policy, maxSentenceSilenceMs }: SttCredentials) {
  return {
    preRollMs: policy.preRollMs,
    hangoverMs: (maxSentenceSilenceMs ?? DEFAULT_SENTENCE_SILENCE_MS) + policy.hangoverExtraMs,
    keepAliveMs: policy.keepAliveMs,
  };
}
