import { expect, onTestFinished, test, vi } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { AmbientSoundEngine } from './ambient-engine';

const heard = vi.hoisted(() => [] as string[]);

vi.mock('./soundscape', () => {
  const loudness = {
    cancelScheduledValues: () => loudness,
    setValueAtTime: () => loudness,
    linearRampToValueAtTime: (gain: number, at: number) => heard.push(`to ${gain} in ${at} s`),
  };
  return { buildSoundscape: () => ({ loudness, chime: () => heard.push('chime') }) };
});

function engine() {
  heard.length = 0;
  vi.stubGlobal(
    'AudioContext',
    class {
      currentTime = 0;
      state = 'running';
      resume = async () => {};
      suspend = async () => heard.push('asleep');
    },
  );
  onTestFinished(() => void vi.unstubAllGlobals());
  const clock = new FakeClock();
  return { clock, sound: new AmbientSoundEngine(clock) };
}

test('the first chime comes 2.2 s after the fade began; after a fade-out the output sleeps', async () => {
  const { clock, sound } = engine();
  await sound.fadeIn(0.25);
  await clock.advance(2200);
  sound.fadeOut();
  sound.setGain(0.5);
  await clock.advance(60_000);
  expect(heard).toEqual(['to 0.25 in 1 s', 'chime', 'to 0 in 1 s', 'asleep']);
});

test('a sound that is cut while its output wakes up does not come up after all', async () => {
  const { clock, sound } = engine();
  const fading = sound.fadeIn(0.25);
  sound.muteHard();
  await fading;
  await clock.advance(60_000);
  expect(heard).toEqual(['asleep']);
});
