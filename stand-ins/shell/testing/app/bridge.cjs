/**
 * Gives the page a few calls to the main process without handing it ipcRenderer itself.
 */
const { contextBridge, ipcRenderer } = require('electron');

contextBridge.exposeInMainWorld('small', {
  platform: process.platform,
  invoke: (name, ...args) => ipcRenderer.invoke(name, ...args),
  send: (name, ...args) => ipcRenderer.send(name, ...args),
  on(name, listener) {
    // Drops the event, and is kept so that the returned function can remove this very listener.
    const wrapper = (_event, ...args) => listener(...args);
    ipcRenderer.on(name, wrapper);
    return () => ipcRenderer.removeListener(name, wrapper);
  },
});
