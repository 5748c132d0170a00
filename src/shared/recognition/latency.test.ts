/*
 * Checks the latency figures from single rounds up to the report. Rounds are fed to a
 * LatencyRecorder with hand-picked times, and its log lines are compared literally, so a change of
 * wording or order fails here. One shared interview, with bad input mixed in, serves both the
 * summary line and the anonymous report.
 */
import { expect, test } from 'vitest';
import { anonymousReport, LatencyRecorder, percentile, summaryLine } from './latency';

// For 100 and 9 the rank is ceil(0.9 × 2) = 2, which gives 100 only if NaN is dropped and the sort
// is numeric.
test.each([
  [[7], 90, 7],
  [[40, 10, 30, 20], 50, 20],
  [[100, 9, Number.NaN], 90, 100],
  [[3, 1], 0, 1],
  [[], 50, null],
  [[1], Number.NaN, null],
])('of %j the percentile %d is %s', (values, p, expected) => {
  expect(percentile(values, p)).toBe(expected);
});

test("a round's line holds the metrics that make sense", () => {
  const recorder = new LatencyRecorder();
  // No record has begun for round 3, so this mark is dropped.
  recorder.mark(3, 'tShown', 1);
  expect(recorder.line(3)).toBe('');

  recorder.begin(3, { path: 'sentence', t0: 1000, tPartial: 920, tSentence: 1240 });
  recorder.mark(3, 'tShown', 1411.5);
  recorder.mark(3, 'tFirstToken', 2630);
  expect(recorder.line(3)).toBe(
    '[Latency] round=3 path=sentence e2q=412 e2a=1630 asrLag=240 partialLag=-80 provider=unknown/unknown',
  );

  // The new record replaces the old one, marks included. The partial leads by 10,001 ms, one too
  // many, and the sentence by 5, where no lead is allowed.
  recorder.begin(3, { t0: 20_000, tPartial: 9999, tSentence: 19_995, provider: 'a', model: 'b c' });
  expect(recorder.line(3)).toBe('[Latency] round=3 path=unknown provider=a/unknown');
});

function interview(): LatencyRecorder {
  const recorder = new LatencyRecorder();
  recorder.begin(2, { path: 'sentence', t0: 0, tShown: 300 });
  // Begun second but lowest in number, so its 500 becomes firstE2q.
  recorder.begin(1, { path: 'early', t0: 0, tShown: 500 });
  // Without t0 it yields no metric, yet it still counts as an early commit.
  recorder.begin(3, { path: 'early', tShown: 900 });
  // The handshake that is not a number leaves the place free for the next call, whose values are
  // then clamped to 120,000 and 1.
  recorder.setConnect({ credentialsMs: 5, handshakeMs: Number.NaN, attempts: 1 });
  recorder.setConnect({ credentialsMs: null, handshakeMs: 130_000, attempts: 0 });
  recorder.setConnect({ credentialsMs: 5, handshakeMs: 5, attempts: 5 });
  recorder.count('reconnect', 2);
  recorder.count('reconnect', -1);
  recorder.addGapSeconds(1.234);
  recorder.addGapSeconds(Number.NaN);
  return recorder;
}

test('the summary of an interview', () => {
  expect(summaryLine(interview().summary())).toBe(
    '[Latency] summary e2q=p50:300/p90:500/n:2 e2a=p50:-/p90:-/n:0 asrLag=p50:-/p90:-/n:0 ' +
      'partialLag=p50:-/p90:-/n:0 firstE2q=500 connect=-/120000/1 early=2 earlyRewritten=0 ' +
      'autoRegenerate=0 reconnect=2 failover=0 recovered=0 echoDropped=0 gapSeconds=1.23',
  );
});

test('the anonymous report lets no free text out', () => {
  const meta = { appVersion: '1.4', platform: 'linux', provider: 'stream-a', model: 'my model' };
  const report = anonymousReport(interview().summary(), meta);
  expect(Object.values(report).filter((value) => typeof value === 'string')).toEqual([
    'unknown',
    'unknown',
    'stream-a',
    'unknown',
  ]);
  // 4 descriptive members, 12 for the spreads, 6 counters and 6 others. A new member fails here
  // until this number is raised.
  expect(Object.keys(report)).toHaveLength(28);
  expect(report).toMatchObject({ e2qP90: 500, gapSeconds: 1.234, connectHandshakeMs: 120_000 });
});
