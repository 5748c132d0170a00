import { ifInTime } from '#shared/time/clock';
import { pageClock } from '../../frame/time/page-clock';
import { TEST_TONE_START_TIMEOUT_MS } from './start-selfcheck-run';

const TONE_HZ = 660;
/** Soft enough not to startle somebody who wears headphones. */
const TONE_GAIN = 0.08;
const FADE_IN_S = 0.05;

/** Plays on the default output until the returned stop is called. */
export async function playSelfCheckTone(): Promise<() => void> {
  const context = new AudioContext();
  const oscillator = new OscillatorNode(context, { frequency: TONE_HZ });
  const volume = new GainNode(context, { gain: 0 });
  volume.gain
    .setValueAtTime(0, context.currentTime)
    .linearRampToValueAtTime(TONE_GAIN, context.currentTime + FADE_IN_S);
  oscillator.connect(volume).connect(context.destination);
  oscillator.start();
  const stop = (): void => {
    oscillator.stop();
    void context.close();
  };

  if (context.state === 'suspended') {
    await ifInTime(pageClock, TEST_TONE_START_TIMEOUT_MS, context.resume());
  }
  if (context.state === 'running') return stop;
  stop();
  throw new Error('TEST_TONE_NOT_STARTED');
}
