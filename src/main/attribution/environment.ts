import { app } from 'electron';
import { systemClock } from '../time/system-clock';
import type { AttributionEnv } from './pending-attribution';

/** What the attribution rules need to know of this run, looked up afresh for each use. */
export function attributionEnv(): AttributionEnv {
  return {
    isPackaged: app.isPackaged,
    execPath: process.execPath,
    userDataDir: app.getPath('userData'),
    now: () => systemClock.now(),
    log: (message) => console.log(message),
  };
}
