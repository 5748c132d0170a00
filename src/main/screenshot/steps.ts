import { every } from '#shared/time/clock';
import { attachInterviewShortcuts } from '../shortcuts/index';
import { backgroundClock } from '../time/system-clock';
import { answerScreenshotRequests } from './requests';
import { pictureFolder } from './screenshots';
import { registerScreenshotShortcuts, unregisterScreenshotShortcuts } from './shortcuts';

/* What starting and quitting do for this area. */

const SWEEP_PERIOD_MS = 300_000;

export function registerScreenshotIPC(): void {
  answerScreenshotRequests();
  attachInterviewShortcuts({
    register: registerScreenshotShortcuts,
    unregister: unregisterScreenshotShortcuts,
  });
  every(backgroundClock, SWEEP_PERIOD_MS, () => void pictureFolder().sweep());
}

export { abortAllScreenshotRequests } from './screenshots';
