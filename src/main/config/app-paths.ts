import { join } from 'node:path';
import { app } from 'electron';

const appFolder = app.getAppPath();

/** The script that gives every page its `appBridge`. */
export const PRELOAD_PATH = join(appFolder, 'dist/bridge/index.cjs');

/** Packaged builds carry their icon in the executable. */
export const DEV_APP_ICON_PATH =
  process.env.DEV_APP_ICON_PATH || join(appFolder, 'resources/icon.png');
