import { strict, strictEmitter } from './strict';

/**
 * Parts of the shell that the core has no use for, but for an event or two. They have to be there:
 * a module that lacks a name can't be imported at all.
 */

/** The shell's own updater never has an update; the core only listens to it. */
export const autoUpdater = new (strictEmitter('autoUpdater'))();
export const contentTracing = strict('contentTracing', {});
export const inAppPurchase = strict('inAppPurchase', {});
export const net = strict('net', {});
export const netLog = strict('netLog', {});
export const powerSaveBlocker = strict('powerSaveBlocker', {});
export const protocol = strict('protocol', {});
export const pushNotifications = strict('pushNotifications', {});
export const webFrameMain = strict('webFrameMain', {});
