/*
 * Checks what the microphone's channel sends while the interviewer can be heard in it, first with
 * both pipelines and then with planReplay alone. Most pipeline cases let the rig learn the echo
 * for 2 s and then vary the microphone's level: speech at 0.01 is taken for echo while the
 * interviewer talks, speech at 0.2 is not. Each row of the table describes one hold and its end,
 * and names the frames to be replayed.
 */
import { expect, test } from 'vitest';
import { noise, speech, twoChannels } from '../testing/two-channels';
import { type Hold, type HoldEnd, planReplay } from './echo-replay';

/** The interviewer has asked for 2 s, and a tenth of it has reached the microphone. */
function afterLearningTheRoom() {
  const rig = twoChannels();
  rig.until(2000, { interviewer: speech(), me: noise(0.01) });
  return rig;
}

test("the interviewer's echo is not sent, although it sounds like speech", () => {
  const { until, frames, told } = afterLearningTheRoom();
  until(4000, { interviewer: speech(), me: speech(0.01) });
  until(6000);
  until(7000, { me: speech() });
  expect(frames('me')).toBe('57-68');
  expect(told.filter((line) => line.includes(' me edge'))).toEqual(['6280 me edge on']);
});

test('an interruption is sent from its first word on', () => {
  const { until, frames } = afterLearningTheRoom();
  until(3500, { interviewer: speech(), me: speech(0.2) });
  // Starts exactly at 2000 ms: the noise before it was echo and is not sent as pre-roll.
  expect(frames('me')).toBe('20-33');
});

test('a word under the question is sent once the question has ended', () => {
  const { until, frames } = afterLearningTheRoom();
  until(2200, { interviewer: speech(), me: speech(0.2) });
  until(2600, { interviewer: speech(), me: noise(0.01) });
  expect(frames('me')).toBe('');
  until(3300);
  // The word fills frames 20 and 21, and one frame on either side goes with it. The space demands
  // a gap before whatever is sent next.
  expect(frames('me')).toMatch(/^19-22 /);
});

test('an "mm" of the interviewer takes nothing from the answer, and repeats nothing', () => {
  const { until, frames } = twoChannels();
  until(1000, { me: speech(0.05) });
  until(1160, { me: speech(0.05), interviewer: speech() });
  until(3000, { me: speech(0.05) });
  expect(frames('me')).toBe('0-28');
});

test('an output that stalls in the middle of a question lets the microphone go', () => {
  const { me, interviewer, until, frames } = afterLearningTheRoom();
  interviewer.push = () => {};
  until(4000, { me: speech(0.01) });
  // Speech as quiet as the echo passes here, because a reading beyond the coordinator's maximum
  // age counts as silence.
  expect([me.speechActive, frames('me')]).toEqual([true, '22-39']);
});

/**
 * A c marks a frame clearly above the echo, a dot one that is not.
 */
const flags = (story: string) => [...story].map((sign) => sign === 'c');

// Frames count from 1 at the start of the hold, so 0 and below came before it. In .c....c. the
// loud frames 2 and 7 take their neighbours along, which gives 1,2,3 and 6,7,8. The false onset
// has 9 unsent frames before it but gets back only the 5 of the pre-roll, -4 to 0.
test.each<[string, string, Partial<Hold>, Partial<HoldEnd>, string, boolean]>([
  ['double talk', '..........', {}, { released: true }, '8,9,10', true],
  ['double talk after a loud frame', '...c......', {}, { released: true }, '4,5,6,7,8,9,10', true],
  ['only what is unsent', '...c......', {}, { released: true, unsentRun: 2 }, '9,10', true],
  ['words under a question', '.c....c.', {}, {}, '1,2,3,6,7,8', true],
  ['a word that goes on', '....', {}, { aboveEcho: true }, '4', true],
  ['nothing but echo', '....', {}, {}, '', false],
  ['an onset that became a question', '....', { fromOnset: true }, {}, '', false],
  [
    'a false onset',
    '..',
    { fromOnset: true, unsentBefore: 9 },
    { escalated: false },
    '-4,-3,-2,-1,0,1,2',
    false,
  ],
  [
    'a false onset within an answer',
    '..',
    { fromOnset: true, interrupted: true },
    { escalated: false },
    '1,2',
    true,
  ],
  [
    'more than is kept',
    '.'.repeat(14),
    { fromOnset: true, unsentBefore: 5 },
    { released: true },
    '12,13,14',
    true,
  ],
])('replay after %s', (_, story, hold, end, frames, asSpeech) => {
  const held = story.length;
  // The last argument lists the 15 frames still at hand, up to the end of the hold: for a hold of
  // 10 they run from -4 to 10.
  const replay = planReplay(
    {
      frames: held,
      aboveEcho: flags(story),
      fromOnset: false,
      interrupted: false,
      unsentBefore: 0,
      ...hold,
    },
    {
      released: false,
      replayAll: false,
      escalated: true,
      aboveEcho: false,
      unsentRun: 15,
      preRollFrames: 5,
      ...end,
    },
    Array.from({ length: 15 }, (_, at) => held - 14 + at),
  );
  expect([replay.frames.join(), replay.asSpeech]).toEqual([frames, asSpeech]);
});
