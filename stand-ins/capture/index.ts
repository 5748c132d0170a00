import type { Clock } from '#shared/time/clock';
import { PlayedAudioCapture } from './audio-capture';
import { SoundSystem, type Steering } from './sound-system';

/** A device's clock is never set back, as the computer's can be. */
const deviceClock: Clock = {
  now: () => Math.floor(performance.timeOrigin + performance.now()),
  setTimeout: (run, delayMs) => setTimeout(run, delayMs),
  clearTimeout: (timer) => clearTimeout(timer as NodeJS.Timeout),
};

const system = new SoundSystem(deviceClock);

export class AudioCapture extends PlayedAudioCapture {
  constructor() {
    super(system);
  }
}

export { EchoEvidence } from './echo-evidence';

/** Beside what the real module has: how a test moves the sound of this process's computer. */
export const steering: Steering = system;
