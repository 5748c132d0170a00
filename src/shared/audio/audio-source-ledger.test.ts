/*
 * Fills ledgers with writes of mostly 100 ms and reads them back, to pin down how positions in the
 * stream map to captured samples and times. The spans that a lookup gives are also the input for
 * slicing and for the interval, so those cases rest on append and lookup as well. Positions run at
 * 16 samples per ms.
 */
import { expect, test } from 'vitest';
import {
  AudioSourceLedger,
  type AudioWrite,
  capturedAudioInterval,
  sliceAudioSourceSpans,
} from '#shared/audio/audio-source-ledger';

/** 100 ms of the stream, captured a second later on the capture line. */
function heard(beginSample: number, differs = {}): AudioWrite {
  const endSample = beginSample + 1600;
  // By default the origin is as long as the write and its time fits its samples: heard(0) has
  // 16,000 to 17,600, ending at 1100 ms.
  const origin = {
    sourceEpoch: 2,
    beginSample: beginSample + 16_000,
    endSample: endSample + 16_000,
    capturedEndMs: 1000 + endSample / 16,
    ...differs,
  };
  return { beginSample, endSample, kind: 'audio', origin };
}

function ledgerOf(writes: AudioWrite[], bounds = {}): AudioSourceLedger {
  const ledger = new AudioSourceLedger(bounds);
  // A refused write goes unnoticed here, so writes have to come in stream order.
  for (const write of writes) ledger.append(write);
  return ledger;
}

const told = (ledger: AudioSourceLedger, begin: number, end: number) =>
  ledger.lookup(begin, end).map((span) => `${span.kind} ${span.beginSample}-${span.endSample}`);

test('a lookup covers its range: holes, filler, padding and what is not written yet', () => {
  const ledger = ledgerOf([
    heard(1600),
    { beginSample: 3200, endSample: 4800, kind: 'keepalive' },
    heard(4800, { endSample: 22_000 }),
    heard(6400, { endSample: 24_001 }),
  ]);
  // The third write has an origin of 1200 samples for 1600 written, so only 4800-6000 is captured.
  // The fourth has 1601, one too many, and is unknown as a whole. Neighbouring unknown spans stay
  // separate.
  expect(told(ledger, 800, 8400)).toEqual([
    'unknown 800-1600',
    'captured 1600-3200',
    'keepalive 3200-4800',
    'captured 4800-6000',
    'unknown 6000-6400',
    'unknown 6400-8000',
    'unknown 8000-8400',
  ]);
});

test('a write that is empty or goes back is refused, until the ledger is cleared', () => {
  const ledger = ledgerOf([heard(0)]);
  expect(ledger.append(heard(1599))).toBe(false);
  expect(ledger.append({ beginSample: 1600, endSample: 1600, kind: 'audio' })).toBe(false);
  expect([ledger.size, ledger.hasCapturedSource]).toEqual([1, true]);
  ledger.clear();
  expect([ledger.hasCapturedSource, ledger.append(heard(0))]).toEqual([false, true]);
});

test('what lies beyond the bounds is forgotten, to the sample', () => {
  const writes = [heard(0), heard(1600), heard(3200)];
  // 4800 written less 3199 kept makes 1601 the oldest sample: the first span goes, and the second
  // loses one sample at its front, which leaves its end time alone.
  expect(ledgerOf(writes, { maxSamples: 3199 }).lookup(0, 3200)).toEqual([
    { beginSample: 0, endSample: 1601, kind: 'unknown' },
    {
      beginSample: 1601,
      endSample: 3200,
      kind: 'captured',
      origin: { sourceEpoch: 2, beginSample: 17_601, endSample: 19_200, capturedEndMs: 1200 },
    },
  ]);
  // A bound of 0 is raised to 1, so the newest span survives.
  expect(told(ledgerOf(writes, { maxEntries: 0 }), 0, 4800)).toEqual([
    'unknown 0-3200',
    'captured 3200-4800',
  ]);
  expect(() => new AudioSourceLedger({ maxSamples: Number.NaN })).toThrow(RangeError);
});

test('spans are sliced all or nothing', () => {
  const filler: AudioWrite = { beginSample: 3200, endSample: 3201, kind: 'keepalive' };
  const spans = ledgerOf([heard(0), heard(1600), filler]).lookup(0, 3201);
  // The second span loses 800 samples at its end, so its time goes back 50 ms, from 1200 to 1150.
  expect(sliceAudioSourceSpans(spans, 800, 2400).map((span) => span.origin)).toEqual([
    { sourceEpoch: 2, beginSample: 16_800, endSample: 17_600, capturedEndMs: 1100 },
    { sourceEpoch: 2, beginSample: 17_600, endSample: 18_400, capturedEndMs: 1150 },
  ]);
  expect(sliceAudioSourceSpans(spans, 800, 3201)).toEqual([]);
  expect(sliceAudioSourceSpans(spans.slice(0, 2), 800, 3201)).toEqual([]);
  expect(sliceAudioSourceSpans(spans.slice(1), 800, 2400)).toEqual([]);
});

// The tolerance includes 4 ms itself. The replay's time fits its samples, 18,600 / 16 = 1162.5, so
// what rules it out is that it begins before 17,600, where the first origin ends.
test.each([
  ['4 ms off', { capturedEndMs: 1204 }, { sourceEpoch: 2, beginMs: 1000, endMs: 1204 }],
  ['4.01 ms off', { capturedEndMs: 1204.01 }, undefined],
  ['of another stream', { sourceEpoch: 3 }, undefined],
  ['without a time', { capturedEndMs: undefined }, undefined],
  ['a replay', { beginSample: 17_000, endSample: 18_600, capturedEndMs: 1162.5 }, undefined],
])('the interval of two spans, the second %s', (_, differs, expected) => {
  const spans = ledgerOf([heard(0), heard(1600, differs)]).lookup(0, 3200);
  expect(capturedAudioInterval(spans, 0, 3200)).toEqual(expected);
});
