import { strictEmitter } from '../strict';

/** The shell's own updater never has an update; the core only listens to it. */
export const autoUpdater = new (strictEmitter('autoUpdater', ['before-quit-for-update']))();
