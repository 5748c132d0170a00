import { appControls } from './app';
import { startedBrowser } from './browser';
import { pageStorageControls } from './page-storage';
import { captureControls } from './system/desktop-capturer';
import { dialogControls } from './system/dialog';
import { shortcutControls } from './system/global-shortcut';
import { themeControls } from './system/native-theme';
import { netControls } from './system/net';
import { notificationControls } from './system/notification';
import { powerControls } from './system/power-monitor';
import { safeStorageControls } from './system/safe-storage';
import { screenControls } from './system/screen';
import { shellControls } from './system/shell';
import { soundControls } from './system/sound';
import { timerControls } from './system/timers';
import { trayControls } from './system/tray';
import { utilityControls } from './utility/utility-process';
import { viewerControls } from './viewer/controls';
import { windowControls } from './windows/controls';

/** All that a test can read and move from outside, in the place of a person and the system. */
export const controls = {
  /** Where a test can connect to the pages; nothing before the first window. */
  debuggingAddress: () => startedBrowser()?.debuggingAddress(),
  ...appControls,
  ...windowControls,
  ...viewerControls,
  ...pageStorageControls,
  ...trayControls,
  ...dialogControls,
  ...shortcutControls,
  ...screenControls,
  ...captureControls,
  ...themeControls,
  ...safeStorageControls,
  ...shellControls,
  ...soundControls,
  ...utilityControls,
  ...netControls,
  ...notificationControls,
  ...powerControls,
  ...timerControls,
};

export type Controls = typeof controls;
