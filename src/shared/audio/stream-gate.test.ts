/*
 * Runs a `StreamGate` on short made-up sequences and checks what comes out, in which order and of
 * which kind. The table cases write frames as signs and read the output back as frame numbers; the
 * second test looks at loudness, origin and repeatability instead. The clock is an argument of
 * `push`, so no test waits.
 */
import { expect, test } from 'vitest';
import { mulberry32 } from '#shared/audio/comfort-noise';
import { peakOf } from '#shared/audio/samples';
import { DEFAULT_STREAM_GATE_CONFIG, StreamGate } from '#shared/audio/stream-gate';

/** A sign a frame, `S` for speech. Gives the numbers of the frames that go out. */
function gated(story: string, config = {}): string {
  const gate = new StreamGate({ ...DEFAULT_STREAM_GATE_CONFIG, ...config });
  // Frame 6 is the single sample 106, pushed at 600 ms; taking 100 off the first sample of an
  // output gives its number back.
  return [...story]
    .flatMap((sign, at) => gate.push(Int16Array.of(100 + at), sign === 'S', at * 100))
    .map(({ kind, pcm: [mark = 0] }) => `${kind === 'keepalive' ? 'k' : ''}${mark - 100}`)
    .join(' ');
}

// A hangover of 250 ms rounds to 3 frames, so speech at 2 lets 3, 4 and 5 out and holds 6 back.
test.each([
  ['pre-roll and hangover', '.......S...........', {}, '2 3 4 5 6 7 8 9 10 11 12 13 14 15 16'],
  ['speech within the hangover', 'S.S....', { hangoverMs: 250 }, '0 1 2 3 4 5'],
  ['neither', '..S..S.', { preRollMs: 0, hangoverMs: 0 }, '2 5'],
  ['no frame twice', 'S...S', { hangoverMs: 100 }, '0 1 2 3 4'],
  ['silence', '.'.repeat(301), {}, 'k150 k300'],
  [
    'an onset after a keep-alive, which costs it no frame',
    '.......S',
    { keepAliveMs: 600 },
    'k6 2 3 4 5 6 7',
  ],
  ['silence after speech', 'S........', { hangoverMs: 200, keepAliveMs: 500 }, '0 1 2 k7'],
])('%s', (_, story, config, expected) => {
  expect(gated(story, config)).toBe(expected);
});

test('only hangover and keep-alive turn digital silence into noise, the same for one seed', () => {
  const origin = { sourceEpoch: 0, beginSample: 0, endSample: 1600 };
  const run = () => {
    const gate = new StreamGate({ ...DEFAULT_STREAM_GATE_CONFIG, hangoverMs: 100 }, 7);
    const push = (speech: boolean, now: number) =>
      gate.push(new Int16Array(1600).fill(1), speech, now, origin);
    // The last push comes exactly 15,000 ms after the output at 200, which is just enough for a
    // keep-alive.
    return [push(false, 0), push(true, 100), push(false, 200), push(false, 15_200)].flat();
  };
  expect(run().map((out) => [out.kind, peakOf(out.pcm), out.origin])).toEqual([
    ['send', 1, origin],
    ['send', 1, origin],
    ['send', 30, origin],
    ['keepalive', 30, undefined],
  ]);
  // Each run builds a new gate with seed 7; a shared gate would go on drawing and give other
  // noise.
  expect(run()).toEqual(run());
});

test('the generator gives its published numbers', () => {
  const rand = mulberry32(1);
  expect([rand(), rand()]).toEqual([0.6270739405881613, 0.002735721180215478]);
});
