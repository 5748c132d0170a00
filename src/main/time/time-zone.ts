import { powerMonitor } from 'electron';
import { type Clock, every } from '#shared/time/clock';
import { MINUTE_MS } from '#shared/time/local-time';
import { backgroundClock } from './system-clock';

/**
 * The runtime asks for the computer's time zone once, and would keep it over a journey. It asks
 * again when the variable TZ is touched, even if there is none to remove.
 */
export function followTimeZone(clock: Clock = backgroundClock): void {
  const askAgain = (): void => {
    // One that is there was set on purpose, and holds wherever the computer is.
    if (process.env.TZ === undefined) delete process.env.TZ;
  };
  every(clock, MINUTE_MS, askAgain);
  powerMonitor.on('resume', askAgain);
}
