import type { EventEmitter } from 'node:events';
import type { Session } from '../chromium/connection';
import { ShellEvent } from '../strict';
import type { FrameTree, WebFrameMain } from './frames';

/** The browser's own numbers for the failures that a page of ours can meet. */
const ERROR_CODES: Record<string, number> = {
  ERR_FAILED: -2,
  ERR_ABORTED: -3,
  ERR_FILE_NOT_FOUND: -6,
  ERR_TIMED_OUT: -7,
  ERR_ACCESS_DENIED: -10,
  ERR_BLOCKED_BY_CLIENT: -20,
  ERR_CONNECTION_RESET: -101,
  ERR_CONNECTION_REFUSED: -102,
  ERR_NAME_NOT_RESOLVED: -105,
  ERR_INTERNET_DISCONNECTED: -106,
  ERR_CERT_AUTHORITY_INVALID: -202,
};

/** Follows what the frames of one page load, and tells it in the shell's events. */
export class Navigation {
  title = '';
  /** Any frame is loading. */
  loading = false;
  loadingMainFrame = false;
  readonly #contents: EventEmitter;
  readonly #frames: FrameTree;
  /** Frames whose page asked for the navigation that is about to start, with its address. */
  readonly #askedByPage = new Map<WebFrameMain, string>();
  #failed = false;

  constructor(contents: EventEmitter, frames: FrameTree) {
    this.#contents = contents;
    this.#frames = frames;
  }

  /** Follows the page, or one of its frames that runs in a process of its own. */
  watch(session: Session): void {
    const find = (id: string) => this.#frames.find(id);
    session.on('Page.frameAttached', ({ frameId, parentFrameId }) =>
      this.#frames.attach(frameId, parentFrameId),
    );
    session.on('Page.frameDetached', ({ frameId, reason }) => {
      if (reason === 'remove') this.#frames.detach(frameId);
    });
    session.on('Page.frameRequestedNavigation', ({ frameId, url }) => {
      const frame = find(frameId);
      if (frame) this.#askedByPage.set(frame, url);
    });
    session.on('Page.frameStartedNavigating', ({ frameId, url, navigationType }) => {
      const frame = find(frameId);
      if (frame && !/sameDocument/i.test(navigationType)) this.#started(frame, url);
    });
    session.on('Page.frameNavigated', ({ frame: { id, url, urlFragment, unreachableUrl } }) => {
      const frame = find(id);
      if (frame) this.#committed(frame, url + (urlFragment ?? ''), unreachableUrl);
    });
    session.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      const frame = find(frameId);
      if (!frame) return;
      this.#emitStart(frame, url, true);
      frame.url = url;
      this.#emit('did-navigate-in-page', url, !frame.parent, 1, frame.routingId);
    });
    session.on('Page.frameStoppedLoading', ({ frameId }) => {
      if (find(frameId) === this.#frames.main) this.#stopped();
    });
  }

  /** These come without the frame that they are about, and only the page's own count. */
  watchMainDocument(session: Session): void {
    session.on('Page.domContentEventFired', () => this.#emit('dom-ready'));
    session.on('Page.loadEventFired', () => {
      if (this.#failed || !this.loadingMainFrame) return;
      this.loadingMainFrame = false;
      this.#emit('did-frame-finish-load', true, 1, this.#frames.main.routingId);
      this.#emit('did-finish-load');
    });
  }

  /** The core starts a navigation itself; the page is loading from this moment on. */
  begin(): void {
    this.loading = true;
    this.loadingMainFrame = true;
  }

  /** Whether the core lets a page's own navigation go on. The core's own are never asked about. */
  allows(frame: WebFrameMain, url: string): boolean {
    if (!this.#askedByPage.delete(frame)) return true;
    const isMainFrame = !frame.parent;
    const names = isMainFrame ? ['will-frame-navigate', 'will-navigate'] : ['will-frame-navigate'];
    return names.every((name) => {
      const event = ShellEvent.with({ url, isSameDocument: false, isMainFrame, frame });
      this.#contents.emit(name, event, url, false, isMainFrame, 1, frame.routingId);
      return !event.defaultPrevented;
    });
  }

  fail(errorText: string, url: string): void {
    const description = errorText.replace('net::', '');
    const code = ERROR_CODES[description] ?? -2;
    this.#failed = true;
    this.loadingMainFrame = false;
    this.#emit('did-fail-load', code, description, url, true, 1, this.#frames.main.routingId);
  }

  #started(frame: WebFrameMain, url: string): void {
    this.loading = true;
    if (!frame.parent) {
      this.loadingMainFrame = true;
      this.#failed = false;
    }
    this.#emitStart(frame, url, false);
    if (!frame.parent) this.#emit('did-start-loading');
  }

  #emitStart(frame: WebFrameMain, url: string, isSameDocument: boolean): void {
    const isMainFrame = !frame.parent;
    const event = ShellEvent.with({ url, isSameDocument, isMainFrame, frame });
    const args = [url, isSameDocument, isMainFrame, 1, frame.routingId];
    this.#contents.emit('did-start-navigation', event, ...args);
  }

  #committed(frame: WebFrameMain, url: string, unreachableUrl: string | undefined): void {
    this.#askedByPage.delete(frame);
    frame.url = unreachableUrl ?? url;
    if (unreachableUrl !== undefined) {
      if (!frame.parent && !this.#failed) this.fail('ERR_FAILED', unreachableUrl);
      return;
    }
    const status = url.startsWith('http') ? [200, 'OK'] : [-1, ''];
    if (!frame.parent) this.#emit('did-navigate', url, ...status);
    this.#emit('did-frame-navigate', url, ...status, !frame.parent, 1, frame.routingId);
  }

  #stopped(): void {
    this.loading = false;
    this.loadingMainFrame = false;
    this.#emit('did-stop-loading');
  }

  #emit(name: string, ...args: unknown[]): void {
    this.#contents.emit(name, new ShellEvent(), ...args);
  }
}
