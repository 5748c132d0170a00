/*
 * Drives the credentials client with replies prepared in advance and checks how each outcome is
 * sorted. `client` queues the replies, sends one request at once and hands back a promise in which
 * a failure has become its message. That message holds the kind, the status and the code, so one
 * string is enough to check all three. The wall clock stands still and the other clock is moved by
 * hand.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { Connection, type Fetch } from '#shared/api/connection';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { onInterviewTakenOver } from '../activity/interview-takeover-signal';
import { type CredentialsClientOptions, createSttCredentialsClient } from './credentials-client';

const EXPIRES_AT = 1_800_000_000;
/**
 * The record in the server's own form: 'b' comes out as 'stream-b'. The tests send it both inside
 * `data` and bare.
 */
const GOOD = { provider: 'b', expiresAt: EXPIRES_AT, wsUrl: 'wss://b.test', appId: 'app' };

/**
 * An undefined field is left out of the JSON, so refusal(404) has the body {}.
 */
const refusal = (status: number, errorCode?: unknown, data?: unknown) =>
  Response.json({ errorCode, data }, { status });

function client(replies: Response[], options: Partial<CredentialsClientOptions> = {}) {
  const clock = new FakeClock();
  // Each request uses up one reply. With none left the fetch fails, which the client reports as
  // retryable with status 0.
  const fetch = vi.fn<Fetch>(async () => replies.shift() ?? Promise.reject(new Error('no route')));
  const credentials = createSttCredentialsClient({
    server: new Connection({ base: 'https://api.test/api/v1', fetch, clock }),
    interviewId: 'one',
    getToken: () => 'token',
    wallClock: () => 5000,
    ...options,
  });
  const outcome = credentials('me', 'start').catch((error: Error) => error.message);
  return { clock, fetch, outcome };
}

test("credentials live as long as the server's own clock says", async () => {
  // By the server's clock 600 s are left. Added to the local 5000 ms they give 605000, however far
  // apart the two clocks are.
  const headers = { Date: new Date((EXPIRES_AT - 600) * 1000).toUTCString() };
  const { outcome } = client([Response.json({ data: GOOD }, { headers })]);
  expect(await outcome).toMatchObject({ provider: 'stream-b', localExpiryMs: 605_000 });
});

// Where a status occurs twice, the code decides. No `onPaused` is given, so the 409 comes out
// after a single request.
test.each([
  [401, undefined, 'auth-expired'],
  [403, 'ANY', 'ended'],
  [404, 'INTERVIEW_NOT_FOUND', 'ended'],
  [404, undefined, 'disabled'],
  [400, undefined, 'disabled'],
  [429, 'STT_ISSUE_LIMIT', 'disabled'],
  [429, undefined, 'retryable'],
  [503, 'STT_NOT_CONFIGURED', 'disabled'],
  [503, 'BUSY', 'retryable'],
  [409, 'INTERVIEW_PAUSED', 'retryable'],
])('a refusal with %i %s is %s', async (status, code, kind) => {
  expect(await client([refusal(status, code)]).outcome).toBe(
    `stt credentials ${kind} (status=${status}${code ? ` code=${code}` : ''})`,
  );
});

/**
 * Half a record, then an error or silence. The error waits for `pull`, because an error in `start`
 * would discard the chunk that is already queued.
 */
function brokenOff(by: 'cut' | 'silence'): Response {
  const body = new ReadableStream({
    start: (stream) => stream.enqueue(Buffer.from('{"data":{"provider"')),
    pull: (stream) => (by === 'cut' ? stream.error(new Error('reset')) : new Promise(() => {})),
  });
  return new Response(body);
}

test.each([
  ['no reply', [], 'retryable (status=0)'],
  ['a body that is cut', [brokenOff('cut')], 'retryable (status=0)'],
  ['a body that stalls', [brokenOff('silence')], 'retryable (status=0)'],
  ['a page', [new Response(' <html>')], 'retryable (status=0)'],
  ['a page with a refusal', [new Response('<html>', { status: 403 })], 'retryable (status=0)'],
  [
    'a router’s text',
    [new Response('404 page not found', { status: 404 })],
    'retryable (status=0)',
  ],
  ['another text', [new Response('OK')], 'disabled (status=200 code=INVALID_RESPONSE:body)'],
  [
    'a whole, wrong record',
    [Response.json({ ...GOOD, wsUrl: undefined })],
    'disabled (status=200 code=INVALID_RESPONSE:wsUrl)',
  ],
])('a success is told from %s', async (_what, replies, failure) => {
  const { clock, outcome } = client(replies);
  // The stalled body ends only when its time runs out, so the clock has to move before the outcome
  // is awaited.
  await clock.advance(10_000);
  expect(await outcome).toBe(`stt credentials ${failure}`);
});

test('without a token nothing is asked', async () => {
  const { outcome, fetch } = client([], { getToken: () => null });
  // This 401 is the client's own. Had it asked, the empty queue would have given status 0.
  expect(await outcome).toBe('stt credentials auth-expired (status=401)');
  expect(fetch).not.toHaveBeenCalled();
});

test('a takeover is announced before the failure', async () => {
  // The listener and the awaited outcome write to the same list, so their order in it is the order
  // in which they happened.
  const order: unknown[] = [];
  onTestFinished(onInterviewTakenOver((info) => order.push(info.byDeviceClass)));
  order.push(
    await client([refusal(409, 'INTERVIEW_TAKEN_OVER', { byDeviceClass: 'web' })]).outcome,
  );
  expect(order).toEqual(['web', 'stt credentials ended (status=409 code=INTERVIEW_TAKEN_OVER)']);
});

// The second request is made outside the handler for a pause. A second INTERVIEW_PAUSED therefore
// reaches the caller, and `onPaused` isn't called again.
test.each([
  [Response.json(GOOD), expect.objectContaining({ appId: 'app' })],
  [refusal(409, 'INTERVIEW_PAUSED'), expect.stringContaining('retryable')],
])('a server that believes the interview paused is set right once (%#)', async (then, expected) => {
  const onPaused = vi.fn(async () => {});
  const { outcome, fetch } = client([refusal(409, 'INTERVIEW_PAUSED'), then], { onPaused });
  expect(await outcome).toEqual(expected);
  expect([onPaused.mock.calls.length, fetch.mock.calls.length]).toEqual([1, 2]);
});
