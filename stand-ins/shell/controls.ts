import { appControls } from './app';
import { startedBrowser } from './browser';
import { clipboardControls } from './system/clipboard';
import { dialogControls } from './system/dialog';
import { shortcutControls } from './system/global-shortcut';
import { menuControls } from './system/menu';
import { themeControls } from './system/native-theme';
import { notificationControls } from './system/notification';
import { powerControls } from './system/power-monitor';
import { registrationControls } from './system/registration';
import { safeStorageControls } from './system/safe-storage';
import { screenControls } from './system/screen';
import { shellControls } from './system/shell';
import { permissionControls } from './system/system-preferences';
import { trayControls } from './system/tray';
import { windowControls } from './windows/controls';

/** All that a test can read and move from outside, in the place of a person and the system. */
export const controls = {
  /** Where a test can connect to the pages; nothing before the first window. */
  debuggingAddress: () => startedBrowser()?.debuggingAddress(),
  ...appControls,
  ...windowControls,
  ...trayControls,
  ...menuControls,
  ...dialogControls,
  ...notificationControls,
  ...shortcutControls,
  ...screenControls,
  ...powerControls,
  ...themeControls,
  ...permissionControls,
  ...safeStorageControls,
  ...shellControls,
  ...clipboardControls,
  ...registrationControls,
};

export type Controls = typeof controls;
