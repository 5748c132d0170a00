/*
 * Takes from the application's pages what a browser would let them do. applyGlobalHardening runs
 * once and sets the menu and the handlers of the default session, which its windows share.
 * hardenWindow attaches listeners to a single window and has to run for each, before its page
 * loads, or early events go by unheard.
 */
import { app, type BrowserWindow, Menu, type Session, session } from 'electron';
import { contentPolicy } from '#shared/content-policy';
import { isWechatFrameUrl, isWechatThirdPartyFrame } from '#shared/session/wechat-frame';
import { isAppPageUrl } from '../bridge/app-page';
import { appConfig } from '../config/load-config';
import { macApplicationMenu } from './application-menu';
import { isBlockedKey } from './blocked-keys';

/** Dropped files belong to the page's own drop zones; elsewhere the browser would open them. */
const REFUSE_FILE_DROPS = `for (const name of ['dragover', 'drop']) {
  document.addEventListener(name, (event) => event.preventDefault(), true);
}`;

let applied = false;

/** Once at start-up: the menu, and what every page may load, reach and ask for. */
export function applyGlobalHardening(onAbout?: () => void, onQuit?: () => void): void {
  if (applied) return;
  applied = true;
  if (app.isPackaged) {
    // Off macOS a packaged build gets null, which removes the menu and its shortcuts. In
    // development the shell's default menu stays.
    const menu = process.platform === 'darwin' ? macApplicationMenu(onAbout, onQuit) : null;
    Menu.setApplicationMenu(menu && Menu.buildFromTemplate(menu));
  }
  imposeContentPolicy(session.defaultSession);
  guardPermissions(session.defaultSession);
}

/** On each new window, before its page loads: nothing in it behaves like a browser. */
export function hardenWindow(window: BrowserWindow): void {
  const page = window.webContents;
  const packaged = app.isPackaged;

  // Opening can't be cancelled in this event, so the tools are closed again as soon as they
  // appear.
  if (packaged) page.on('devtools-opened', () => page.closeDevTools());
  page.on('context-menu', (event) => event.preventDefault());
  page.on('before-input-event', (event, press) => {
    if (isBlockedKey(press, packaged)) event.preventDefault();
  });
  // Subframes are judged too: the main frame may only go to pages of ours, a frame inside it only
  // to addresses of the WeChat login.
  page.on('will-frame-navigate', (event) => {
    const allowed = event.isMainFrame
      ? isAppPageUrl(event.url)
      : isWechatFrameUrl(event.url, appConfig.apiOrigin);
    if (!allowed) event.preventDefault();
  });
  // Every load brings a new document without the listeners, so the script runs again after each.
  page.on('did-finish-load', () => {
    page.executeJavaScript(REFUSE_FILE_DROPS).catch(() => {});
  });
}

function imposeContentPolicy({ webRequest }: Session): void {
  const policy = contentPolicy({ packaged: app.isPackaged, apiOrigin: appConfig.apiOrigin });
  webRequest.onHeadersReceived(({ resourceType, url, responseHeaders }, pass) => {
    // The foreign login page needs its own policy to work in its frame. An empty answer leaves its
    // headers as they came.
    const isForeign = resourceType === 'subFrame' && isWechatThirdPartyFrame(url);
    pass(isForeign ? {} : { responseHeaders: withPolicy(responseHeaders, policy) });
  });
}

function withPolicy(headers: Record<string, string[]> = {}, policy: string) {
  // Header names ignore case, so a server's "content-security-policy" must go as well; otherwise
  // both policies would be in force together.
  const others = Object.entries(headers).filter(
    ([name]) => name.toLowerCase() !== 'content-security-policy',
  );
  return { ...Object.fromEntries(others), 'Content-Security-Policy': [policy] };
}

function guardPermissions(pages: Session): void {
  // The request handler answers when a page asks, the check handler when the shell looks up a
  // permission synchronously. Both refuse by the same rule, whatever the permission is.
  pages.setPermissionRequestHandler((_page, _permission, answer, { requestingUrl }) =>
    answer(!isWechatThirdPartyFrame(requestingUrl)),
  );
  pages.setPermissionCheckHandler(
    (_page, _permission, requestingOrigin) => !isWechatThirdPartyFrame(requestingOrigin),
  );
}
