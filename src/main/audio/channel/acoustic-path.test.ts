/*
 * These tests send made-up speech through both channels and check which of the candidate's 100 ms
 * frames go out, numbered from zero, and when speech begins and ends. A simple processor decides
 * by loudness which 20 ms blocks are voice, so the times at which a test changes the sound fix the
 * expected frames. The helper first plays 1000 ms of echo, which puts what a test adds at frame 10
 * or later.
 */
import { expect, test } from 'vitest';
import { AcousticEvidence } from '../evidence/acoustic-evidence';
import type { EchoProcessor } from '../evidence/echo-processor';
import type { SourceQualification } from '../evidence/source-voice-ledger';
import { measured, processorOf } from '../testing/echo-results';
import { speech, twoChannels } from '../testing/two-channels';
import { voicedOffsets } from './frame-masker';

const VOICE = { interviewer: speech(), me: speech(0.2) };
const ECHO = { interviewer: speech(), me: speech(0.05) };

/** Its processor takes whatever is louder than the output for a voice. The clocks are learned. */
function withEvidence({
  preserveUnclassifiedAudio = false,
  more = {} as Partial<EchoProcessor>,
} = {}) {
  const qualifications: SourceQualification[] = [];
  // An object, so that a test can change it after the processor was made.
  const room = { isCold: false };
  const processor = processorOf(
    (mic, output) =>
      measured((mic[9] ?? 0) > (output[9] ?? 0) ? 1 : 0, { counterPending: room.isCold }),
    more,
  );
  const rig = twoChannels((now) => ({
    evidence: new AcousticEvidence(processor, now),
    preserveUnclassifiedAudio,
    onSourceQualification: (qualification) => qualifications.push(qualification),
  }));
  rig.until(1000, ECHO);
  // False stands for an unknown qualification, a number for a ready one with that many voiced
  // blocks. Both ends of the range are included.
  const qualified = (from: number, to: number) =>
    qualifications.slice(from, to + 1).map((one) => one.state === 'ready' && one.candidates.length);
  const edges = () => rig.told.filter((line) => line.includes('me edge'));
  return { ...rig, room, qualifications, qualified, edges };
}

test('proven voice goes out under the question, from its first block, without the echo around it', () => {
  const { until, frames, sent, edges } = withEvidence();
  until(1040, ECHO);
  until(2000, VOICE);
  until(4000, ECHO);
  expect(frames('me')).toBe('10-19');
  const first = sent.find(({ channel }) => channel === 'me')?.pcm ?? new Int16Array();
  // Frame 10 begins at 1000 ms and the voice at 1040 ms, which is 40 × 16 = 640 samples in. The
  // two blocks before it are silenced.
  expect(voicedOffsets(first)).toEqual([640, 960, 1280]);
  // The run reaches 300 ms within frame 13, which ends at 1400 ms, and frames 10 to 12 go out with
  // it. By frames alone, speech would last until the one ending at 2400 ms. While the interviewer
  // holds, refresh ends it sooner.
  expect(edges()).toEqual(['1420 me edge on', '2340 me edge off']);
});

test('less than 300 ms of voice is no utterance', () => {
  const { until, frames } = withEvidence();
  // 280 ms are 14 blocks, or 4480 samples, short of the 4800 that begin an utterance.
  until(1280, VOICE);
  until(4000, ECHO);
  expect(frames('me')).toBe('');
});

// At 200 ms the utterance still goes on, so the 100 ms word in frame 17 passes. At 220 ms a new
// run is needed, and the 80 ms that are left can't fill it.
test.each([
  [200, '10-14 17'],
  [220, '10-14'],
])('after a gap of %i ms a short word gives %s', (gapMs, expected) => {
  const { until, frames } = withEvidence();
  until(1500, VOICE);
  until(1500 + gapMs, ECHO);
  until(1800, VOICE);
  until(4000, ECHO);
  expect(frames('me')).toBe(expected);
});

test('frames wait for a processor that is still learning the room, and then go out in order', () => {
  let isReady = false;
  const evaluate = () => ({ valid: true, residualRatio: 1, counterPending: !isReady });
  const { room, until, frames } = withEvidence({ more: { evaluate } });
  room.isCold = true;
  until(2000, VOICE);
  expect(frames('me')).toBe('');
  isReady = true;
  room.isCold = false;
  until(3000, VOICE);
  // Frame 29 ends at 3000 ms and still waits.
  expect(frames('me')).toBe('10-28');
});

test('unclassified audio goes out with its echo, and each frame is qualified in order', () => {
  const { until, frames, qualified, qualifications } = withEvidence({
    preserveUnclassifiedAudio: true,
  });
  until(1020, ECHO);
  until(1160, VOICE);
  until(1500, ECHO);
  expect(frames('me')).toBe('0-13');
  // Voice from 1020 to 1160 ms fills four blocks of frame 10 and three of frame 11. Its first
  // block begins at 1020 × 16 = 16,320 samples.
  expect(qualified(4, 12)).toEqual([false, false, 0, 0, 0, 0, 4, 3, 0]);
  expect(qualifications[10]?.candidates[0]).toEqual({ beginSample: 16_320, endSample: 16_640 });
});

test('unclassified speech comes with 2 s before it, whatever the policy', () => {
  const { me, until, frames } = twoChannels(() => ({ preserveUnclassifiedAudio: true }));
  me.applyPolicy({ preRollMs: 500, hangoverMs: 100 });
  until(3000);
  until(4000, { me: speech() });
  until(6000);
  // Frame 12 begins 1.8 s before the speech and frame 43 ends 400 ms after it, both well beyond
  // the policy's 500 and 100 ms.
  expect(frames('me')).toBe('12-43');
});

test('qualifications that wait become unknown when the evidence begins anew, or after 2.1 s', () => {
  const { me, room, until, qualified } = withEvidence({ preserveUnclassifiedAudio: true });
  room.isCold = true;
  until(3180, VOICE);
  expect(qualified(10, 99)).toEqual([]);
  until(3200, VOICE);
  // Frame 10 ends at 1100 ms, so its 2.1 s are over at 3200 ms. The restart then settles the
  // others, 22 in all up to frame 31.
  expect(qualified(10, 99)).toEqual([false]);
  me.onVad([], 512);
  expect(qualified(10, 99)).toEqual(Array(22).fill(false));
});
