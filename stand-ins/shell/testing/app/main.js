/*
 * Runs an application of one window with a few IPC channels that answer, refuse or send back. Only
 * the instance that gets the lock opens the window; a later one quits, and its last argument
 * reaches the first one's page as 'news'.
 */
import { join } from 'node:path';
import { app, BrowserWindow, ipcMain } from 'electron';

const appDir = app.getAppPath();
let main;

function openMain() {
  main = new BrowserWindow({
    width: 700,
    height: 500,
    minWidth: 600,
    show: false,
    webPreferences: { preload: join(appDir, 'dist/bridge/index.cjs') },
  });
  main.once('ready-to-show', () => main.show());
  main.on('closed', () => {
    // Lets main?. skip the news once the window is closed.
    main = undefined;
  });
  main.loadFile('dist/renderer/index.html', { hash: '/start' });
}

if (!app.requestSingleInstanceLock()) {
  app.quit();
} else {
  app.on('second-instance', (_event, argv) => main?.webContents.send('news', argv.at(-1)));
  ipcMain.handle('who-asks', ({ sender, senderFrame }) => ({
    url: senderFrame.url,
    isMainFrame: senderFrame === sender.mainFrame,
  }));
  ipcMain.handle('echo', (_event, value) => value);
  ipcMain.handle('refuse', () => {
    throw new Error('NOT_NOW');
  });
  ipcMain.on('tell', (event, word) => event.sender.send('news', `${word} heard`));
  app.whenReady().then(openMain);
}
