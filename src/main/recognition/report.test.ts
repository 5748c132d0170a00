/*
 * Checks what `sendSttReport` posts and logs: the usage, the latency figures when they are
 * allowed, and one closing line whatever the server does. `report` runs it against a fake fetch
 * that collects the bodies, and each test changes only the options it is about.
 */
import { expect, test } from 'vitest';
import { Connection } from '#shared/api/connection';
import { LatencyRecorder } from '#shared/recognition/latency';
import type { SttUsageItem } from '#shared/recognition/usage';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { type SttReportOptions, sendSttReport } from './report';
import { sumTranscriptStats } from './transcript/stats';

const counts = { tasks: 1, reconnects: 1, failovers: 0, gapSeconds: 0 };
/**
 * The `me` lane has the most seconds on purpose. The figures are named after the interviewer's
 * busiest provider, so 9 beats 5 and the 99 don't count: the model is `iat`.
 */
const USAGE: SttUsageItem[] = [
  { channel: 'interviewer', provider: 'stream-a', model: 'fast', billedSeconds: 5, ...counts },
  { channel: 'interviewer', provider: 'stream-b', model: 'iat', billedSeconds: 9, ...counts },
  { channel: 'me', provider: 'stream-a', model: 'fast', billedSeconds: 99, ...counts },
];
const latency = (changes = {}) => ({
  interviewId: 'one',
  recorder: new LatencyRecorder(),
  metricsUpload: true,
  ...changes,
});

async function report(changes: Partial<SttReportOptions>, reply?: Promise<Response>) {
  const clock = new FakeClock();
  const bodies: { latency?: object }[] = [];
  const log: string[] = [];
  const fetch = async (_url: string, init: RequestInit) => {
    bodies.push(JSON.parse(String(init.body)));
    return reply ?? Response.json({ data: { latencyAccepted: true } });
  };
  const sent = sendSttReport({
    server: new Connection({ base: 'https://api.test/api/v1', fetch, clock }),
    interviewId: 'one',
    usage: { interviewId: 'one', usage: Promise.resolve(USAGE) },
    latency: latency(),
    latencyOptIn: true,
    appVersion: '1.2.3',
    platform: 'darwin',
    log: (line) => log.push(line),
    ...changes,
  });
  // A reply that never settles ends only through the connection's timeout, which runs on this
  // clock. Awaiting `sent` first would hang.
  if (reply) await clock.advance(5000);
  await sent;
  return { bodies, log };
}

test('the report holds the usage, and the figures under the name of the main provider', async () => {
  // Given twice below, these add up to 4 dropped echoes and a gap of 1.5 seconds. The 3 reconnects
  // come from the usage items, one from each.
  const stats = { ...sumTranscriptStats([]), echoDropped: 2, gapSeconds: 0.75 };
  const { bodies, log } = await report({
    usage: {
      interviewId: 'one',
      usage: Promise.resolve(USAGE),
      stats: sumTranscriptStats([stats, stats]),
    },
  });
  expect(bodies).toMatchObject([
    {
      interviewId: 'one',
      usage: USAGE,
      latency: { model: 'iat', reconnect: 3, echoDropped: 4, gapSeconds: 1.5 },
    },
  ]);
  expect(log.at(-1)).toBe('[SttReport] ok usage=3 latency=sent latencyAccepted=true');
});

// The version in the last row has 31 characters and so keeps within the limit of 32, but its
// suffix of 25 exceeds the 20 that the pattern allows.
test.each([
  ['the user has not agreed', { latencyOptIn: false }],
  ['the server has not asked', { latency: latency({ metricsUpload: false }) }],
  ["they are another interview's", { latency: latency({ interviewId: 'two' }) }],
  ['the server would refuse the version', { appVersion: `1.2.3-${'x'.repeat(25)}` }],
])('the figures stay here when %s', async (_why, changes) => {
  const { bodies } = await report(changes);
  expect(bodies.map((body) => 'latency' in body)).toEqual([false]);
});

// The usages are made by functions so that the rejected promise first exists inside its own test,
// where it is handled.
test.each([
  ['empty', () => ({ interviewId: 'one', usage: Promise.resolve([]) })],
  ['lost', () => ({ interviewId: 'one', usage: Promise.reject(new Error('lost')) })],
  ["another interview's", () => ({ interviewId: 'two', usage: Promise.resolve(USAGE) })],
])('when the usage is %s, only the summary is logged', async (_what, usage) => {
  const { bodies, log } = await report({ usage: usage() });
  expect([bodies, log.at(-1)]).toEqual([[], expect.stringMatching(/^\[Latency] summary/)]);
});

// The last reply has a good status but no readable data. It still counts as sent, only without
// `latencyAccepted`.
test.each([
  ['request failed (network/timeout)', new Promise<Response>(() => {})],
  ['rejected status=500', Promise.resolve(new Response('', { status: 500 }))],
  ['ok usage=3 latency=sent', Promise.resolve(new Response('<html>'))],
])('it is sent once, and ends in one line: %s', async (line, reply) => {
  const { bodies, log } = await report({}, reply);
  expect([bodies.length, log.at(-1)]).toEqual([1, `[SttReport] ${line}`]);
});
