import { contextBridge, ipcRenderer } from 'electron';
import { makeAppBridge } from './make-app-bridge';

/*
 * Runs in every page before the page's own code, in a context that page code can't reach, and
 * publishes the one object through which pages talk to the core.
 */
contextBridge.exposeInMainWorld('appBridge', makeAppBridge(ipcRenderer, process));
