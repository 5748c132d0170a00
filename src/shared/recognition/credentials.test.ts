/*
 * Checks what parseSttCredentials makes of a server reply, and what capturePolicyOf then derives
 * from the result. Most cases spread changes over two valid replies, so a case differs from a good
 * reply only in the members it names. Accepted replies are compared with the values read from
 * them, wrong ones with the field that the error names. The last table passes receive times as
 * well and checks how long the credentials count as valid by the local clock.
 */
import { expect, test } from 'vitest';
import { capturePolicyOf, DEFAULT_STT_POLICY, parseSttCredentials } from './credentials';

/**
 * In seconds, as the server sends it. The parser wants a number strictly between 1e9 and 1e10, so
 * the same moment in milliseconds is refused further down.
 */
const EXPIRES_AT = 1_800_000_000;
const MINUTE_MS = 60_000;

/**
 * The upper-case scheme passes because the parsed protocol is what gets compared, while the
 * address itself must come back unchanged, with its escaped slash.
 */
const common = { provider: 'main', expiresAt: EXPIRES_AT, wsUrl: 'WSS://asr.test/v1?sig=a%2Fb' };
const streamA = { ...common, token: 'secret', model: 'fast', parameters: {} };
const streamB = { ...common, appId: 'app' };

test('a reply with nothing optional gets the defaults, in an envelope or bare', () => {
  const read = parseSttCredentials({ code: 0, data: streamA });
  expect(read).toEqual({
    ...streamA,
    provider: 'stream-a',
    serverProvider: 'main',
    localExpiryMs: EXPIRES_AT * 1000,
    policy: DEFAULT_STT_POLICY,
    turn: {},
    smartTurnEnabled: true,
    fallback: null,
    configRevision: 0,
    metrics: { upload: false },
    maxSentenceSilenceMs: null,
  });
  // An outer provider makes the reply a bare one, so the stream-b reply under data is ignored.
  expect(parseSttCredentials({ ...streamA, data: streamB })).toEqual(read);
  // No sentence silence was given, so 500 ms is assumed, and the default extra of 400 makes 900.
  expect(capturePolicyOf(read).hangoverMs).toBe(900);
});

test('the server tunes what it may, and nothing else', () => {
  const read = parseSttCredentials({
    ...streamA,
    parameters: { max_sentence_silence: 800 },
    policy: { hangoverExtraMs: 0 },
    turn: { confirmMs: 100, confirmMinMs: 100, minQuestionChars: 10, smartTurnEnabled: false },
    fallback: { provider: 'x' },
  });
  // minQuestionChars has no rule and is dropped, while smartTurnEnabled moves out of turn to a
  // member of its own.
  expect(read.turn).toEqual({ confirmMs: 100, confirmMinMs: 100 });
  expect(read).toMatchObject({ smartTurnEnabled: false, fallback: { provider: 'stream-b' } });
  // The extra of 0 replaces the default 400, since only undefined counts as absent: 800 + 0 = 800.
  expect(capturePolicyOf(read)).toEqual({ preRollMs: 500, hangoverMs: 800, keepAliveMs: 15_000 });
});

test("the credential decides the provider, and the other provider's members are not read", () => {
  // Having appId and no token makes this stream-b, so the headers, which would fail for stream-a,
  // go unchecked.
  expect(parseSttCredentials({ ...streamB, provider: 'stream-a', headers: 7 })).toMatchObject({
    provider: 'stream-b',
    business: {},
  });
});

test('a key named __proto__ is passed on as any other', () => {
  // JSON.parse makes __proto__ an own key; in an object literal it would set the prototype
  // instead.
  const settings = '{"__proto__":{"max_sentence_silence":1}}';
  const a = parseSttCredentials({ ...streamA, parameters: JSON.parse(settings) });
  const b = parseSttCredentials({ ...streamB, business: JSON.parse(settings) });
  expect(a.maxSentenceSilenceMs).toBeNull();
  // Two occurrences of the settings cut the text into three pieces, so both copies kept the key.
  expect(JSON.stringify([a, b]).split(settings)).toHaveLength(3);
});

const nineHeaders = Object.fromEntries([...'abcdefghi'].map((name) => [name, 'v']));

// Rows with two faults pin the order of the checks: a null turn is named before an expiresAt of 0,
// and missing parameters before an empty token.
test.each([
  ['body', []],
  ['provider', { ...streamA, provider: 'two words' }],
  ['provider', { ...streamA, appId: null }],
  ['provider', common],
  ['turn', { ...streamA, turn: null, expiresAt: 0 }],
  ['turn.confirmMs', { ...streamA, turn: { confirmMs: 100 } }],
  ['turn.confirmMinMs', { ...streamA, turn: { confirmMaxMs: 100 } }],
  ['turn.smartTurnLow', { ...streamA, turn: { smartTurnLow: 0.9, smartTurnEnabled: 1 } }],
  ['expiresAt', { ...streamA, expiresAt: EXPIRES_AT * 1000 }],
  ['expiresAt', { ...streamA, expiresAt: 1e9 }],
  ['configRevision', { ...streamA, configRevision: 1.5 }],
  ['wsUrl', { ...streamA, wsUrl: 'ws://asr.test' }],
  ['policy', { ...streamA, policy: [] }],
  ['policy.keepAliveMs', { ...streamA, policy: { keepAliveMs: 500 }, metrics: { upload: 1 } }],
  ['fallback.provider', { ...streamA, fallback: {} }],
  ['metrics.upload', { ...streamA, metrics: { upload: null } }],
  ['parameters', { ...common, token: '' }],
  ['parameters.max_sentence_silence', { ...streamA, parameters: { max_sentence_silence: 199 } }],
  ['token', { ...streamA, token: null }],
  ['headers', { ...streamA, headers: { AUTHORIZATION: 'other' } }],
  ['headers', { ...streamA, headers: JSON.parse('{"__proto__":"v"}') }],
  ['headers', { ...streamA, headers: { name: '' } }],
  ['headers', { ...streamA, headers: nineHeaders }],
  ['business', { ...streamB, business: null }],
])('a wrong reply names %s (%#)', (field, body) => {
  expect(() => parseSttCredentials(body)).toThrow(expect.objectContaining({ field }));
});

// Minutes left by the local clock, then by the server's date, then the minutes granted. In the
// last row 32 is over the server limit of 31, so the local 600 is used and cut to 30.
test.each([
  ['by the server, when this clock is a day ahead', -1440, 10, 10],
  ['by this clock, without a date', 20, null, 20],
  ['for a minute, when both call them expired', -5, -5, 1],
  ['for half an hour, when both times are absurd', 600, 32, 30],
])('credentials are trusted %s', (_how, localMinutesLeft, serverMinutesLeft, minutes) => {
  const before = (left: number) => EXPIRES_AT * 1000 - left * MINUTE_MS;
  const localNowMs = before(localMinutesLeft);
  const serverDateMs = serverMinutesLeft === null ? null : before(serverMinutesLeft);
  const { localExpiryMs } = parseSttCredentials(streamA, { localNowMs, serverDateMs });
  expect(localExpiryMs - localNowMs).toBe(minutes * MINUTE_MS);
});
