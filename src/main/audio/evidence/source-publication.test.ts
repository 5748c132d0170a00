/*
 * Checks how microphone texts are judged: by the echo evidence, by the voice ledger, and by the
 * publication experiment that holds both. `origin` and `under` build stamps and spans at 320
 * samples a block, and `frames` turns a string of signs into ledger frames of five blocks. The
 * earlier tests feed the two stores directly. The later ones go through `experiment`, whose
 * mutable `world` supplies the epoch and the clock, so a test can change either between two calls.
 */
import { expect, test } from 'vitest';
import type { AudioSourceSpan } from '#shared/audio/audio-source-ledger';
import { measured } from '../testing/echo-results';
import type { EchoEvidenceResult } from './echo-processor';
import { SourceEchoEvidence } from './source-echo-evidence';
import { SourcePublicationExperiment } from './source-publication';
import { SourceVoiceLedger } from './source-voice-ledger';

/** Everything here is counted in blocks of 20 ms. */
const origin = (from: number, to: number, lateMs = 0) => ({
  sourceEpoch: 0,
  beginSample: from * 320,
  endSample: to * 320,
  capturedEndMs: to * 20 + lateMs,
});

/**
 * The span and its origin have the same sample numbers here. `lateMs` moves only the stamp, never
 * the samples.
 */
function under(from: number, to: number, lateMs = 0): AudioSourceSpan[] {
  const range = { beginSample: from * 320, endSample: to * 320 };
  return [{ ...range, kind: 'captured', origin: origin(from, to, lateMs) }];
}

/** The frames of a story in which each `v` is a block of voice. */
function frames(story: string, { firstBlock = 0, evidenceEpoch = 0 } = {}) {
  // Fifteen signs give three frames. A last group of fewer than five signs still becomes a whole
  // frame, and its missing blocks have no voice.
  return (story.match(/.{1,5}/g) ?? []).map((signs, frame) => {
    const first = firstBlock + frame * 5;
    const candidates = [...signs].flatMap((sign, at) =>
      sign === 'v' ? origin(first + at, first + at + 1) : [],
    );
    return { origin: origin(first, first + 5), evidenceEpoch, state: 'ready' as const, candidates };
  });
}

/**
 * An override replaces the whole fit, so the fields of a good one are spread in first.
 */
const fitted = (differs: object) => ({
  referenceFit: { ...measured(0.02).referenceFit, ...differs },
});

function echoStore(resultOf: (block: number) => EchoEvidenceResult): SourceEchoEvidence {
  const store = new SourceEchoEvidence();
  for (let block = 0; block < 20; block++)
    store.append(origin(block, block + 1), 0, resultOf(block));
  return store;
}

// Blocks 0 to 14 are judged. Over them the delay moves by 112 samples at 8 a block, and by 126 at
// 9. Pauses at blocks 5 and 11 leave runs of up to five blocks, which is 100 ms; pauses at 4, 9
// and 14 leave runs of four, which is 80 ms.
test.each<[string, (block: number) => Partial<EchoEvidenceResult> | false, boolean]>([
  ['plain echo', () => false, true],
  ['a delay that creeps', (block) => fitted({ delaySamples: 8 * block }), true],
  ['a delay that jumps', (block) => fitted({ delaySamples: 9 * block }), false],
  ['a pause now and then', (block) => block % 6 === 5 && { microphoneVariance: 3 }, true],
  ['never 100 ms in a row', (block) => block % 5 === 4 && { microphoneVariance: 3 }, false],
  ['one clipped block', (block) => block === 7 && { microphoneClipped: true }, false],
  ['one block of voice', (block) => block === 7 && { residualRatio: 0.7 }, false],
  [
    'a loud block half explained',
    (block) => block === 7 && measured(0.5, { microphoneVariance: 1e6 }),
    false,
  ],
  ['a block that is refused', (block) => block === 7 && fitted({ widthSamples: 641 }), false],
  [
    'a fit that claims too much',
    (block) => block === 7 && fitted({ availableSamples: 639 }),
    false,
  ],
])('whether %s is proven echo', (_, differs, expected) => {
  const store = echoStore((block) => measured(0.02, differs(block) || {}));
  expect(store.qualifies(under(0, 15))).toBe(expected);
});

test('echo is proven only over 300 ms without a hole, on the clock of its measurements', () => {
  const store = echoStore(() => measured(0.02));
  // The second span is stamped 20 ms later than its measurements and still passes; the last check
  // shows that 21 ms is too much.
  expect(store.qualifies([...under(0, 7), ...under(7, 15, 20)])).toBe(true);
  expect(store.qualifies(under(0, 14))).toBe(false);
  // Block 7 is missing, and neither the 140 ms before it nor the 240 ms after it is enough.
  expect(store.qualifies([...under(0, 7), ...under(8, 20)])).toBe(false);
  expect(store.qualifies(under(0, 15, 21))).toBe(false);
});

test('a store refuses what goes back, and begins anew with a new epoch', () => {
  const store = echoStore(() => measured(0.02));
  const append = (epoch: number) => store.append(origin(19, 20), epoch, measured(0));
  // Block 19 is already held under epoch 0, so the first append is refused. Epoch 1 leaves only
  // its own block in the store, and going back to epoch 0 is refused.
  expect([append(0), append(1), append(0), store.size]).toEqual([false, true, false, 1]);
});

test('voice is 300 ms without a break, also across spans that join', () => {
  const ledger = new SourceVoiceLedger();
  for (const frame of frames(`${'v'.repeat(14)}.${'v'.repeat(20)}`)) ledger.append(frame);
  // Voice is in blocks 0 to 13 and 15 to 34. Up to block 28 that makes two runs of 280 ms, which
  // must not be added up.
  expect(ledger.confirmedVoiceOrigin(under(0, 29))).toBeUndefined();
  expect(ledger.confirmedVoiceOrigin([...under(0, 22), ...under(22, 35)])).toEqual(origin(15, 30));
  // Without block 22 the second run falls into 7 and 12 blocks.
  expect(ledger.hasConfirmedVoice([...under(0, 22), ...under(23, 35)])).toBe(false);
});

test('voice whose stamps disagree is found without a time, and misshapen voice is refused', () => {
  const ledger = new SourceVoiceLedger();
  const [first, second, third] = frames('v'.repeat(15));
  if (!first || !second || !third) throw new Error('The story has three frames');
  expect(ledger.append({ ...first, candidates: [{ beginSample: 0, endSample: 319 }] })).toBe(false);
  expect(ledger.append({ ...first, candidates: second.candidates })).toBe(false);
  // The second frame is stamped 5 ms late. The run keeps its samples but loses its time, and the
  // third frame, back on the clock, does not restore it.
  for (const frame of [first, { ...second, origin: origin(5, 10, 5) }, third]) ledger.append(frame);
  // Strict, because `toEqual` would also accept a `capturedEndMs` that is present but undefined.
  expect(ledger.confirmedVoiceOrigin(under(0, 15))).toStrictEqual({
    sourceEpoch: 0,
    beginSample: 0,
    endSample: 4800,
  });
});

/** The candidate has spoken for 300 ms. */
function experiment() {
  const world = { epoch: 0 as number | undefined, nowMs: 1000 };
  const publication = new SourcePublicationExperiment(
    () => world.epoch,
    () => world.nowMs,
  );
  const hear = (...story: Parameters<typeof frames>) => {
    for (const frame of frames(...story)) publication.observeVoice(frame);
  };
  const text = (sentenceKey: string, audioSource = under(0, 20)) => ({ sentenceKey, audioSource });
  hear('v'.repeat(15));
  /** So much later that the ledger has forgotten that voice. */
  const talkOn = () => hear('.....', { firstBlock: 1600 });
  // The options are arrow functions that hold on to their experiment, so a test can take them out
  // and call them alone.
  return { world, publication, hear, text, talkOn, ...publication.forwarderOptions };
}

test('a text is shown only over voice, and only while the evidence stands', () => {
  const { world, text, allowMePartial, allowMeSentence } = experiment();
  const allowed = (event: Parameters<typeof allowMePartial>[0]) => [
    allowMePartial(event),
    allowMeSentence(event),
  ];
  // Without an `audioSource` the voice is looked for under `wordOnsetSource`. Such a partial is
  // allowed but leaves no proof.
  expect(allowed({ sentenceKey: 'a', wordOnsetSource: under(0, 15) })).toEqual([true, true]);
  // From block 1 on there are only 14 voiced blocks, 280 ms.
  expect(allowed(text('b', under(1, 20)))).toEqual([false, false]);
  world.epoch = undefined;
  expect(allowed(text('c'))).toEqual([false, false]);
});

test('a sentence passes for 30 s by the proof under its partial, if it still covers that', () => {
  const { world, text, talkOn, allowMePartial, allowMeSentence } = experiment();
  allowMePartial(text('a'));
  talkOn();
  // The proof was made at 1000 and is due at 31000, so at 30999 it still counts and at 31000 it
  // does not.
  world.nowMs += 29_999;
  // It begins where block 19 ends, so there is no gap: its kind alone spoils the list.
  const unknown = { beginSample: 6400, endSample: 6720, kind: 'unknown' } as const;
  expect(allowMeSentence(text('a'))).toBe(true);
  expect(allowMeSentence(text('b'))).toBe(false);
  expect(allowMeSentence(text('a', under(1, 20)))).toBe(false);
  expect(allowMeSentence(text('a', [...under(0, 20), unknown]))).toBe(false);
  world.nowMs += 1;
  expect(allowMeSentence(text('a'))).toBe(false);
});

test.each<[string, (rig: ReturnType<typeof experiment>) => unknown]>([
  ['eight newer ones', (rig) => [...'12345678'].map((key) => rig.allowMePartial(rig.text(key)))],
  ['a clock that is set back', ({ world }) => world.nowMs--],
  ['a frame that goes back', ({ hear }) => hear('.....')],
])('a proof is voided by %s', (_, happen) => {
  const rig = experiment();
  rig.allowMePartial(rig.text('a'));
  happen(rig);
  // In the first two cases the ledger would otherwise still find the voice itself, and the proof
  // would not be needed.
  rig.talkOn();
  expect(rig.allowMeSentence(rig.text('a'))).toBe(false);
});

test('the last sentences are judged after the evidence has gone, and nothing after them', () => {
  const { world, publication, text, ...checks } = experiment();
  for (let block = 20; block < 40; block++) {
    const result = measured(0.02);
    publication.observeMeasurement({ origin: origin(block, block + 1), evidenceEpoch: 0, result });
  }
  const answers = () => [
    checks.allowMePartial(text('a')),
    checks.allowMeSentence(text('a')),
    checks.qualifyEchoPrefix(under(20, 40)),
  ];
  // Has to come before the epoch goes: it keeps the epoch read at this moment, and later checks
  // compare with that.
  publication.retire();
  world.epoch = undefined;
  expect(answers()).toEqual([false, true, true]);
  publication.dispose();
  expect(answers()).toEqual([false, false, false]);
});
