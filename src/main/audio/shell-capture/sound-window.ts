/*
 * Runs the sound page in a hidden window and joins it to the core by a message channel: orders go
 * out through one port, and news comes back through it. However the page ends, the window's
 * "closed" event is the one place that reports it, so `onGone` is called once per window.
 */
import { join } from 'node:path';
import { app, BrowserWindow, desktopCapturer, MessageChannelMain, session } from 'electron';
import { SOUND_PORT } from '#shared/audio/sound-page';
import { DEV_ORIGIN } from '#shared/deployment-settings';
import { APP_PAGE_PREFERENCES } from '../../windows/load-app-page';
import type { OpenSoundPage } from './sound-line';

const PAGE = 'sound/index.html';

/** Opens the hidden window whose page hears for the core. */
export const openSoundWindow: OpenSoundPage = ({ onNews, onGone }) => {
  // Asked only when a request comes, by which time `window` is set. The check for destruction
  // comes first, as a destroyed window has no contents to ask.
  const isSoundPage = (frame: unknown) =>
    !window.isDestroyed() && frame === window.webContents.mainFrame;
  // The session keeps one handler, so each new window's replaces the last one's.
  grantSystemSoundTo(isSoundPage);
  const window = new BrowserWindow({
    show: false,
    skipTaskbar: true,
    webPreferences: {
      ...APP_PAGE_PREFERENCES,
      preload: join(app.getAppPath(), 'dist/bridge/sound-port.cjs'),
    },
  });
  const page = window.webContents;
  const { port1: port, port2: pagesPort } = new MessageChannelMain();
  port.on('message', ({ data }) => onNews(data));
  // Messages queue in the port until it is started, so none is lost before the listener is there.
  port.start();

  let reason = 'the sound page was closed';
  const giveUp = (why: unknown): void => {
    // Set before the window is destroyed, because "closed" passes it on.
    reason = String(why);
    if (!window.isDestroyed()) window.destroy();
  };
  page.on('will-navigate', (event) => event.preventDefault());
  page.on('render-process-gone', (_event, details) => giveUp(`the sound page ${details.reason}`));
  window.once('closed', () => {
    port.close();
    onGone(reason);
  });
  const loaded = app.isPackaged
    ? window.loadFile(join(app.getAppPath(), 'dist/renderer', PAGE))
    : window.loadURL(`${DEV_ORIGIN}/${PAGE}`);
  // The page can take its port only once it has loaded. A failed load ends the window like a
  // crash.
  loaded.then(() => page.postMessage(SOUND_PORT, null, [pagesPort])).catch(giveUp);

  return (order) => port.postMessage(order);
};

/** No other page of ours, and no frame in one, may see the screen or hear the system. */
function grantSystemSoundTo(isSoundPage: (frame: unknown) => boolean): void {
  session.defaultSession.setDisplayMediaRequestHandler(async ({ frame }, grant) => {
    const noPictures = { width: 0, height: 0 };
    // Any other frame, or a failed listing, leaves `screen` undefined, and the request is refused.
    const [screen] = isSoundPage(frame)
      ? await desktopCapturer
          .getSources({ types: ['screen'], thumbnailSize: noPictures })
          .catch(() => [])
      : [];
    try {
      grant(screen ? { video: screen, audio: 'loopback' } : null);
    } catch {
      // The shell throws when the page has gone meanwhile.
    }
  });
}
