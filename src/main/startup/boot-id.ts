import { newBootId } from '#shared/base/boot-id';
import { systemClock } from '../time/system-clock';

/** The id of this run of the application; it outlives reloads of its pages. */
export const APP_LAUNCH_ID = newBootId(systemClock.now());
