import { app, BrowserWindow } from 'electron';
import { answer } from './ipc/answer';

app.whenReady().then(() => {
  answer('app:version', () => app.getVersion());
  const window = new BrowserWindow({ show: false });
  window.loadFile('dist/renderer/index.html');
});
