/*
 * Plays short stories of 20 ms blocks into the evidence and checks which blocks of one microphone
 * frame its mask leaves standing. Each sign of a story picks the verdict that a fake processor
 * returns for that block, and the clock moves along with the audio. Every room first hears 35
 * quiet blocks, so a test's own story begins at block 36, exactly where the masked frame begins.
 */
import { expect, test, vi } from 'vitest';
import { measured, processorOf } from '../testing/echo-results';
import {
  AcousticEvidence,
  type AcousticMeasurement,
  createCaptureEvidence,
} from './acoustic-evidence';
import type { EchoEvidenceResult, EchoProcessor } from './echo-processor';

/**
 * The first two lie on either side of the limit for voice. The next two have the highest ratio
 * here and still prove nothing by themselves, and the last makes the evidence unavailable.
 */
const VERDICTS: Record<string, EchoEvidenceResult> = {
  v: measured(0.7),
  '.': measured(0.69),
  d: measured(1, { echoDominated: true }),
  c: measured(1, { referenceReady: false }),
  '!': measured(Number.NaN),
};

/** Blocks are told as signs. The output was opened 100 ms before the microphone. */
function room(more: Partial<EchoProcessor> = {}) {
  const time = { nowMs: 0, blocks: 0 };
  const pairs: string[] = [];
  const measurements: AcousticMeasurement[] = [];
  let sign = '.';
  const processor = processorOf((mic, output) => {
    pairs.push(`${mic[0]}/${output[0]}`);
    return VERDICTS[sign] as EchoEvidenceResult;
  }, more);
  const evidence = new AcousticEvidence(processor, () => time.nowMs, {
    onMeasurement: (measurement) => measurements.push(measurement),
  });
  function hear(story: string): void {
    // The loop assigns the outer variable, which the processor reads when a push makes it run.
    for (sign of story) {
      const block = ++time.blocks;
      time.nowMs += 20;
      // Each sample carries the block's number, so a pair shows which blocks met. Block 1 ends at
      // sample 320 for the microphone and at 1920 for the output, yet both were captured at 20 ms.
      const pcm = new Int16Array(320).fill(block);
      evidence.push('interviewer', pcm, (block + 5) * 320, block * 20, 0);
      evidence.push('me', pcm, block * 320, block * 20, 0);
    }
  }
  /** The frame that follows the 35 blocks of learning. */
  function mask(prob = 0.6, options = {}): string {
    const result = evidence.mask(35 * 320, new Int16Array(1600).fill(1), () => prob, options);
    // A refusal is told by its values, such as "pending 120"; a mask by a sign for each block, as
    // the input of ones leaves zeros only where it was silenced.
    if (result.kind !== 'ready') return Object.values(result).join(' ');
    return [0, 1, 2, 3, 4].map((block) => (result.pcm[block * 320] ? 'v' : '.')).join('');
  }
  hear('.'.repeat(35));
  return { evidence, time, pairs, measurements, hear, mask };
}

// The origin is the microphone's: its second block covers 320 to 640, while the output's ends at
// 2240.
test('the processor gets the blocks that were captured at the same moment', () => {
  const { pairs, measurements } = room();
  expect([pairs[0], pairs.at(-1), pairs.length]).toEqual(['1/1', '35/35', 35]);
  expect(measurements[1]?.origin).toEqual({
    sourceEpoch: 0,
    beginSample: 320,
    endSample: 640,
    capturedEndMs: 40,
  });
});

// A voiced block counts only beside another: in the second row the lone first one falls and the
// pair stays. A voiced last block therefore waits for the one after the frame, which the fifth row
// supplies.
test.each([
  ['vvvvv', 'vvvvv'],
  ['v.vv.', '..vv.'],
  ['vdv..', '.....'],
  ['....v', 'pending 120'],
  ['....vv', '....v'],
  ['vvv', 'pending 120'],
  ['vv!vv', 'unavailable'],
])('blocks %s are masked as %s', (story, expected) => {
  const { hear, mask } = room();
  hear(story);
  expect(mask()).toBe(expected);
});

// The same blocks pass with 0.6 in the test above. Thirteen more blocks make the verdicts 260 ms
// older, and then 251 ms go by without audio.
test('no voice is proven without speech, by an old verdict, or while a channel stalls', () => {
  const { hear, mask, time } = room();
  hear('vvvvv');
  expect(mask(0.59)).toBe('.....');
  hear('.'.repeat(13));
  expect(mask()).toBe('.....');
  time.nowMs += 251;
  expect(mask()).toBe('unavailable');
});

// Fifty blocks put the mask a second behind. The second judgement would vouch for anything, but
// only the three that were voiced at first come back.
test('speech that is recognised late is judged again', () => {
  const { hear, mask } = room({ evaluate: () => ({ valid: true, residualRatio: 0.9 }) });
  hear(`vvv${'.'.repeat(50)}`);
  expect(mask()).toBe('.....');
  expect(mask(0.6, { revalidateDelayedVad: true })).toBe('vvv..');
});

test('a pass may ask for two second judgements, and the last drain for all', () => {
  const evaluate = vi.fn(() => ({ valid: true, residualRatio: 0.9 }));
  const { evidence, hear, mask } = room({ evaluate });
  hear('ccccc.');
  expect(evidence.withRetrospectiveBudget(mask)).toBe('pending 2100');
  expect(evaluate).toHaveBeenCalledTimes(2);
  expect(evidence.withRetrospectiveBudget(() => evidence.withFinalDrain(mask))).toBe('vvvvv');
});

// Evaluation would vouch for all five blocks, as in the test before, so silence shows that it was
// not consulted.
test.each([3519, 16_641])('a processor that wants %i samples is not asked again', (length) => {
  const evaluate = () => ({ valid: true, residualRatio: 0.9 });
  const { hear, mask } = room({ evaluate, referenceHistorySamples: length });
  hear('ccccc.');
  expect(mask()).toBe('.....');
});

// The block that fits would end at sample 36 × 320 and at 720 ms, in epoch 0. Each row breaks that
// once, and at most the new block stays buffered.
test.each([
  ['a gap', 37 * 320, 740, 0],
  ['a jump of the clock', 36 * 320, 741, 0],
  ['another stream', 36 * 320, 720, 1],
  ['no time', 36 * 320, Number.NaN, 0],
])('%s in one channel lets both begin anew', (_, endSample, capturedEndMs, sourceEpoch) => {
  const { evidence, mask } = room();
  evidence.push('me', new Int16Array(320), endSample, capturedEndMs, sourceEpoch);
  expect([evidence.epoch, mask()]).toEqual([1, 'unavailable']);
  expect(evidence.bufferedSamples).toBeLessThanOrEqual(320);
});

test('a processor that has failed gets another chance with the next reset', () => {
  const { evidence, hear } = room();
  hear('!');
  expect(evidence.available).toBe(false);
  evidence.reset();
  expect(evidence.available).toBe(true);
});

test('evidence is made only on request, and a processor that cannot be made is done without', () => {
  const warn = vi.fn();
  const factory = vi.fn((): EchoProcessor => {
    throw new Error('no');
  });
  const create = (value: string) =>
    createCaptureEvidence({ env: { QUORVEL_STT_NATIVE_ECHO: value }, factory, now: () => 0, warn });
  // Array elements are evaluated in order, so each count is read after its creation. Only "1"
  // reaches the factory, whose throw becomes one warning.
  expect([create('true'), factory.mock.calls.length]).toEqual([undefined, 0]);
  expect([create('1'), warn.mock.calls.length]).toEqual([undefined, 1]);
});
