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
  readonly #contents: EventEmitter;
  readonly #frames: FrameTree;
  /** Frames whose page asked for the navigation that is about to start, with its address. */
  readonly #askedByPage = new Map<WebFrameMain, string>();
  /** What becomes of the page's own document. One that was asked for may follow an empty one. */
  #document: 'settled' | 'asked for' | 'loading' = 'settled';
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
    session.on('Page.frameStartedNavigating', ({ frameId, navigationType }) => {
      const isMainFrame = find(frameId) === this.#frames.main;
      const isSameDocument = /sameDocument/i.test(navigationType);
      const details = Object.assign(new ShellEvent(), { isMainFrame, isSameDocument });
      this.#contents.emit('did-start-navigation', details);
      if (!isMainFrame || isSameDocument) return;
      this.#document = 'loading';
      this.#failed = false;
    });
    session.on('Page.frameNavigated', ({ frame: { id, url, urlFragment, unreachableUrl } }) => {
      const frame = find(id);
      if (frame) this.#committed(frame, url + (urlFragment ?? ''), unreachableUrl);
    });
    session.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      const frame = find(frameId);
      if (frame) frame.url = url;
    });
    session.on('Page.frameStoppedLoading', ({ frameId }) => {
      if (find(frameId) !== this.#frames.main || this.#document !== 'loading') return;
      this.#document = 'settled';
      this.#contents.emit('did-stop-loading', new ShellEvent());
    });
  }

  /** This comes without the frame that it is about, and only the page's own counts. */
  watchMainDocument(session: Session): void {
    session.on('Page.loadEventFired', () => {
      if (this.#document !== 'loading' || this.#failed) return;
      this.#contents.emit('did-finish-load', new ShellEvent());
    });
  }

  /** When the core starts a navigation itself, the page is loading from this moment on. */
  begin(): void {
    this.#document = 'asked for';
  }

  get loading(): boolean {
    return this.#document !== 'settled';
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

  fail(frame: WebFrameMain, errorText: string, url: string): void {
    const description = errorText.replace('net::', '');
    const code = ERROR_CODES[description] ?? -2;
    const isMainFrame = !frame.parent;
    if (isMainFrame) this.#failed = true;
    const args = [code, description, url, isMainFrame, 1, frame.routingId];
    this.#contents.emit('did-fail-load', new ShellEvent(), ...args);
  }

  #committed(frame: WebFrameMain, url: string, unreachableUrl: string | undefined): void {
    this.#askedByPage.delete(frame);
    frame.url = unreachableUrl ?? url;
    const isReported = !frame.parent && this.#failed;
    if (unreachableUrl !== undefined && !isReported) this.fail(frame, 'ERR_FAILED', unreachableUrl);
  }
}
