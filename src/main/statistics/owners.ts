/*
 * Builds the funnel and its files from the running application: the user data folder, the server
 * connection, the system clock and the facts about this installation.
 */
import { release } from 'node:os';
import { app } from 'electron';
import { currentRunIsInternal } from '../reports/report-error';
import { bareServer } from '../server/index';
import { systemClock } from '../time/system-clock';
import { FunnelFiles } from './funnel-files';
import { InstallFunnel } from './install-funnel';

/** All that they know lies on the disk, so both are made afresh for each use. */

export const funnelFiles = (): FunnelFiles => new FunnelFiles(app.getPath('userData'));

/**
 * Funnels in use at the same time share nothing but the files, which is why report() reads the
 * state again after each wait.
 */
export function installFunnel(): InstallFunnel {
  return new InstallFunnel({
    files: funnelFiles(),
    server: bareServer(),
    clock: systemClock,
    installation: {
      platform: process.platform,
      osRelease: release(),
      appVersion: app.getVersion(),
      internal: currentRunIsInternal(),
      execPath: process.execPath,
      appName: app.getName(),
      localAppData: process.env.LOCALAPPDATA,
    },
  });
}
