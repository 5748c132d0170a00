/*
 * Runs the conductor on a fake clock with an engine that only writes down what it is told and
 * when. The tests report captures or change the circumstances, let time pass and compare the whole
 * record, so a superfluous command fails them just as a missing one does.
 */
import { expect, test } from 'vitest';
import { type AmbientCircumstances, AmbientConductor } from '#shared/ambient/conductor';
import { FakeClock } from '#shared/time/testing/fake-clock';

function concert({ outputWakes = true } = {}) {
  const clock = new FakeClock();
  const began = clock.now();
  const heard: string[] = [];
  const note = (what: string) => void heard.push(`${clock.now() - began} ms: ${what}`);
  const now = { enabled: true, volume: 30, loggedIn: true, localLeases: 0, windowVisible: true };
  const conductor = new AmbientConductor({
    clock,
    // The same object each time, so what `change` writes into it is there at the next evaluation.
    circumstances: () => now,
    createEngine: () => ({
      async fadeIn(gain) {
        note(`in to ${gain}`);
        if (!outputWakes) throw new Error('no output');
      },
      setGain: (gain) => note(`to ${gain}`),
      fadeOut: (ms) => note(ms ? `out in ${ms}` : 'out'),
      muteHard: () => note('cut'),
      dispose: () => note('gone'),
    }),
  });
  const change = (changed: Partial<AmbientCircumstances>) => {
    Object.assign(now, changed);
    conductor.evaluate();
  };
  return { clock, conductor, heard, change };
}

// The end at 100 ms sets a retry for 1620 ms, which the capture at 1500 ms clears. The end at 2000
// ms sets the one that counts: 2000 + 1500 + 20 = 3520.
test('the sound waits for word of the capture, is cut by one, and is back 1.5 s after the last', async () => {
  const { clock, conductor, heard } = concert();
  conductor.evaluate();
  await clock.advance(100);
  conductor.captureFound(false);
  conductor.captureChanged(true);
  conductor.captureChanged(false);
  await clock.advance(1400);
  conductor.captureChanged(true);
  await clock.advance(500);
  conductor.captureChanged(false);
  await clock.advance(5000);

  expect(heard).toEqual([
    '100 ms: in to 0.25',
    '100 ms: cut',
    '1500 ms: cut',
    '3520 ms: in to 0.25',
  ]);
});

// Neither a repeated volume nor one changed while faded out gives a command; the latter shows in
// the next fade-in, to 0. The engine goes 200 + 150 ms after the stop.
test('it follows the volume only while it plays, and leaves with a short fade', async () => {
  const { clock, conductor, heard, change } = concert();
  conductor.captureFound(false);
  change({ volume: 60 });
  change({ volume: 60 });
  change({ windowVisible: false });
  change({ volume: 0 });
  change({ windowVisible: true });
  conductor.stop();
  await clock.advance(1000);

  expect(heard.map((line) => line.replace(/^0 ms: /, ''))).toEqual([
    'in to 0.25',
    'to 0.5',
    'out',
    'in to 0',
    'out in 200',
    '350 ms: gone',
  ]);
});

test('an output that does not wake is tried again at the next occasion', async () => {
  const { clock, conductor, heard } = concert({ outputWakes: false });
  conductor.captureFound(false);
  // Lets the rejection arrive, which makes the conductor forget that it plays; otherwise the next
  // evaluation would stay.
  await clock.advance(10);
  conductor.evaluate();

  expect(heard).toEqual(['0 ms: in to 0.25', '10 ms: in to 0.25']);
});
