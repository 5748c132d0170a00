/*
 * Drives one browser page and reports on it through events. The opener supplies a promise of the
 * target and hands its session to `adopt`, which connects scripts, requests, navigation, console,
 * sound and the bridge. Later commands go through that same promise, so they may be called while
 * the page is still opening. Sessions of frames in other processes join the page's own in one
 * list, so that `destroy` can release them together. A crashed page can be reloaded, while a
 * destroyed one stays so.
 */
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { PrintToPDFOptions } from 'electron';
import { headless } from '../browser';
import type { Protocol, Session } from '../chromium/connection';
import type { Target } from '../chromium/targets';
import type { KeyQuestion } from '../page/messages';
import { settings } from '../run';
import type { Session as ShellSession } from '../session';
import { bury, ShellEvent, strictEmitter } from '../strict';
import { hearShortcut } from '../system/global-shortcut';
import type { MessagePortMain } from '../utility/message-port';
import { BridgeLink } from './bridge-link';
import { FrameTree, type WebFrameMain } from './frames';
import { Navigation } from './navigation';
import { watchConsole } from './page-console';
import { type Look, nextLook, takePicture } from './page-pictures';
import { installPageScripts } from './page-scripts';
import { printSettings } from './print-settings';
import { answerRequests } from './requests';
import { offerSystemSound, overhearPage } from './system-sound';

interface PageOptions {
  preload: string | undefined;
  session: ShellSession;
  /** Off for a page that only shows something. */
  javascript: boolean;
  /** Where the page paints nothing, its picture shows nothing. */
  seeThrough: boolean;
  openTarget(contents: WebContents): Promise<Target>;
}

interface WindowRequest {
  url: string;
  frameName: string;
  features: string;
  disposition: 'new-window' | 'foreground-tab';
  referrer: { url: string; policy: string };
}

type WindowOpenHandler = (request: WindowRequest) => { action: 'allow' | 'deny' };

/**
 * `reload` leads from crashed back to open; nothing leads out of destroyed.
 */
type State = { kind: 'open' } | { kind: 'crashed' } | { kind: 'destroyed' };

const EVENTS = [
  'will-frame-navigate',
  'will-navigate',
  'did-fail-load',
  'did-finish-load',
  'did-start-navigation',
  'did-stop-loading',
  'console-message',
  'context-menu',
  'before-input-event',
  'devtools-opened',
  'preload-error',
  'render-process-gone',
  'destroyed',
];

/** One page in Chromium, as the core sees it. */
export class WebContents extends strictEmitter('webContents', EVENTS) {
  static #lastId = 0;

  /**
   * Ids start at 1 and go up with each page, so none is used twice in a run.
   */
  readonly id = ++WebContents.#lastId;
  readonly session: ShellSession;
  readonly frames = new FrameTree();
  /**
   * Fields are set in the order they are written, so `frames` has to stand above this one.
   */
  readonly #navigation = new Navigation(this, this.frames);
  readonly #options: PageOptions;
  readonly target: Promise<Target>;
  /**
   * Missing until `adopt` has run; a message sent before that is dropped without an error.
   */
  #bridge: BridgeLink | undefined;
  /** The page's own, and then those of its frames from other sites. */
  readonly #sessions: Session[] = [];
  #state: State = { kind: 'open' };
  #windowOpenHandler: WindowOpenHandler | undefined;
  #devToolsOpen = false;
  /**
   * The size asked for last, or nothing before the first `resize`. Each call makes a new object,
   * which `#takePicture` relies on to notice a change.
   */
  #size: Protocol.Emulation.setDeviceMetricsOverrideParameters | undefined;

  constructor(options: PageOptions) {
    super();
    this.#options = options;
    this.session = options.session;
    // This comes last because the opener receives the page itself, and `adopt` reads the options
    // and the session set above.
    this.target = options.openTarget(this);
    // Whoever needs the page meets the failure there.
    this.target.catch(() => {});
  }

  get mainFrame(): WebFrameMain {
    return this.frames.main;
  }

  /** Called once by the opener of the page, before the page may load anything. */
  adopt(session: Session, mainFrameId: string): void {
    this.#sessions.push(session);
    this.frames.nameMain(mainFrameId);
    session.tell('Page.enable');
    session.tell('Runtime.enable');
    session.tell('Inspector.enable');
    if (!this.#options.javascript) {
      session.tell('Emulation.setScriptExecutionDisabled', { value: true });
    }
    // The scripts are registered while nothing has loaded yet; a document that came earlier would
    // run without the bridge.
    installPageScripts(session, this.#options.preload);
    this.session.addPage(session);
    answerRequests(this, session);
    this.#navigation.watch(session);
    this.#navigation.watchMainDocument(session);
    this.#bridge = new BridgeLink(this, session, this.#options.preload);
    watchConsole(this, session);
    offerSystemSound(this, session);
    overhearPage(session);
    session.on('Page.windowOpen', ({ url, windowName, windowFeatures }) =>
      this.#refuseWindow(url, windowName, windowFeatures),
    );
    // A frame in another process is held at its start until `#adoptFrame` lets it go. With
    // `flatten`, its messages use the same connection under a session id of their own.
    session.tell('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      filter: [{ type: 'iframe' }],
    });
    session.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      if (targetInfo.type === 'iframe') this.#adoptFrame(session.connection.session(sessionId));
    });
    session.on('Inspector.targetCrashed', () => this.#crashed());
  }

  /** A frame from another site runs in a process of its own, with a session of its own. */
  #adoptFrame(session: Session): void {
    this.#sessions.push(session);
    session.tell('Page.enable');
    // No preload is passed, so in these frames the bridge script finds `undefined` in its place.
    installPageScripts(session);
    this.session.interceptRequests(session);
    answerRequests(this, session);
    this.#navigation.watch(session);
    // This has to stay last: the frame has been waiting, and once it runs, its document would miss
    // whatever isn't yet installed.
    session.tell('Runtime.runIfWaitingForDebugger');
  }

  // The page's address and its loading

  /** A caller that doesn't wait hears of a failure through the event alone. */
  loadURL(url: string): Promise<void> {
    // Set before the target is ready, so `isLoadingMainFrame` is true as soon as this method
    // returns.
    this.#navigation.begin();
    // The listeners are in place before the command goes out, so a quick end of the load can't
    // slip past.
    const loaded = this.#loadingEnds();
    loaded.catch(() => {});
    // A navigation that fails at once is told in the reply's `errorText`. `fail` turns that into
    // 'did-fail-load', which in turn rejects `loaded`.
    this.target
      .then(({ session }) => session.send('Page.navigate', { url }))
      .then(({ errorText }) => errorText && this.#navigation.fail(this.mainFrame, errorText, url))
      .catch(() => {});
    return loaded;
  }

  #loadingEnds(): Promise<void> {
    return new Promise((resolve, reject) => {
      // Whichever event comes first takes all three listeners away, so a later load can't settle
      // this one and listeners don't pile up.
      const settle = (): void => {
        this.off('did-finish-load', finish);
        this.off('did-fail-load', fail);
        this.off('destroyed', giveUp);
      };
      const finish = (): void => {
        settle();
        resolve();
      };
      // The parameters follow the order in which `Navigation.fail` emits them: number, name,
      // address, main frame or not. A timeout thus gives a message that starts with 'ERR_TIMED_OUT
      // (-7) loading'. Failures of inner frames don't end the wait.
      const fail = (_event: unknown, errno: number, code: string, url: string, isMain = true) => {
        if (!isMain) return;
        settle();
        reject(
          Object.assign(new Error(`${code} (${errno}) loading '${url}'`), { code, errno, url }),
        );
      };
      const giveUp = (): void => fail(undefined, -2, 'ERR_FAILED', '');
      this.on('did-finish-load', finish);
      this.on('did-fail-load', fail);
      this.on('destroyed', giveUp);
    });
  }

  loadFile(
    path: string,
    options: { query?: Record<string, string>; search?: string; hash?: string } = {},
  ): Promise<void> {
    // A relative path starts from the app's directory, while an absolute one is taken as it is.
    const url = pathToFileURL(resolve(settings.appDir, path));
    // `search` wins over `query`, even when it is empty. `{ query: { a: '1' } }` gives '?a=1', and
    // with neither the address has no query.
    url.search = options.search ?? String(new URLSearchParams(options.query ?? {}));
    url.hash = options.hash ?? '';
    return this.loadURL(url.href);
  }

  reload(): void {
    this.#navigation.begin();
    this.#tell('Page.reload');
    // Without this, `#crashed` would ignore the next crash, since it acts only on an open page.
    if (this.#state.kind === 'crashed') this.#state = { kind: 'open' };
  }

  getURL(): string {
    return this.frames.main.url;
  }

  isLoadingMainFrame(): boolean {
    return this.#navigation.loading;
  }

  /** Whether a document may load. What it may do is settled on the way. */
  admits(frame: WebFrameMain, url: string): boolean {
    // The core's listeners may refuse here, and permissions are settled only for an address that
    // got through.
    if (!this.#navigation.allows(frame, url)) return false;
    this.session.settlePermissions(this, frame, url);
    return true;
  }

  setWindowOpenHandler(handler: WindowOpenHandler): void {
    this.#windowOpenHandler = handler;
  }

  /** The page asks for a new window. The core's own windows are the only ones. */
  #refuseWindow(url: string, frameName: string, features: string[]): void {
    const answer = this.#windowOpenHandler?.({
      url,
      frameName,
      features: features.join(','),
      disposition: 'foreground-tab',
      referrer: { url: this.getURL(), policy: 'strict-origin-when-cross-origin' },
    });
    // The handler's answer decides only about this message: 'deny' keeps it quiet, while 'allow'
    // or a missing handler logs the refusal.
    if (answer?.action !== 'deny') {
      console.error(`The stand-in shell opens no windows for pages, so it refused ${url}`);
    }
  }

  // Messages and scripts

  send(channel: string, ...args: unknown[]): void {
    this.#bridge?.send(channel, args);
  }

  postMessage(channel: string, message: unknown, ports: MessagePortMain[] = []): void {
    this.#bridge?.send(channel, [message], ports);
  }

  async executeJavaScript(code: string): Promise<unknown> {
    const { session } = await this.target;
    // An empty address means that no document has arrived yet. Code evaluated now would run in a
    // document that is about to be replaced.
    if (this.isLoadingMainFrame() || !this.getURL()) {
      await new Promise((resolve) => this.once('did-stop-loading', resolve));
    }
    // If the code yields a promise, its outcome is awaited, and the result comes back as plain
    // data instead of a reference into the page.
    const { result, exceptionDetails } = await session.send('Runtime.evaluate', {
      expression: code,
      awaitPromise: true,
      returnByValue: true,
      userGesture: true,
    });
    if (!exceptionDetails) return result.value;
    throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
  }

  swallowsKey(input: KeyQuestion): boolean {
    // Without a display, a page gets keys from tests alone, which press shortcuts for themselves.
    if (!headless && hearShortcut(input)) return true;
    const event = new ShellEvent();
    this.emit('before-input-event', event, input);
    // Read right after the event, so a listener has to prevent the key at once; doing it after an
    // await comes too late.
    return event.defaultPrevented;
  }

  // Developer tools have no picture here, only the fact that they are open.

  openDevTools(): void {
    if (this.#devToolsOpen) return;
    this.#devToolsOpen = true;
    // Put off until the caller's current code has finished, so a listener added just after this
    // call still hears it.
    setImmediate(() => this.emit('devtools-opened'));
  }

  closeDevTools(): void {
    this.#devToolsOpen = false;
  }

  // How the page looks

  preferColorScheme(scheme: 'light' | 'dark'): void {
    const features = [{ name: 'prefers-color-scheme', value: scheme }];
    this.#tell('Emulation.setEmulatedMedia', { features });
  }

  /** A page that closes or crashes while its picture is taken never sends it. */
  screenshot(): Promise<Buffer> {
    return new Promise((resolve, reject) => {
      const giveUp = (): void => reject(new Error('The page is gone'));
      const ends = ['destroyed', 'render-process-gone'];
      // The command's reply may never come, so the end of the page settles the promise instead.
      // Whatever comes first counts, and the listeners go in either case.
      for (const end of ends) this.once(end, giveUp);
      this.#takePicture()
        .then(resolve, reject)
        .finally(() => {
          for (const end of ends) this.off(end, giveUp);
        });
    });
  }

  async #takePicture(): Promise<Buffer> {
    // Kept for comparison, because a `resize` during the capture is undone by it. If the size has
    // changed meanwhile, the latest one is sent again.
    const size = this.#size;
    const { session } = await this.target;
    const picture = await takePicture(session, this.#options.seeThrough);
    // The browser has put back the size with which it began.
    if (this.#size !== size) session.tell('Emulation.setDeviceMetricsOverride', this.#size);
    return picture;
  }

  /** Nothing if the page looks as it was `seen` for a while. */
  async nextLook(seen: string): Promise<Look | undefined> {
    const { session } = await this.target;
    // The name stays that of the streamed frame even if the picture is then taken anew, so it
    // still serves as `seen` for the next call.
    const next = await nextLook(session, seen);
    // Colours that are half transparent have come out too dark.
    return next && this.#options.seeThrough ? { ...next, picture: await this.screenshot() } : next;
  }

  async printToPDF(options: PrintToPDFOptions): Promise<Buffer> {
    const { session } = await this.target;
    // An unknown paper size throws here, which rejects the promise before anything is sent.
    const { data } = await session.send('Page.printToPDF', printSettings(options));
    return Buffer.from(data, 'base64');
  }

  resize(width: number, height: number): void {
    // A scale factor of 0 leaves the browser's own in force.
    this.#size = { width, height, deviceScaleFactor: 0, mobile: false };
    this.#tell('Emulation.setDeviceMetricsOverride', this.#size);
  }

  // The end of the page

  forcefullyCrashRenderer(): void {
    // The state doesn't change here but in `#crashed`, once the browser reports the crash.
    this.#tell('Page.crash');
  }

  isCrashed(): boolean {
    return this.#state.kind === 'crashed';
  }

  isDestroyed(): boolean {
    return this.#state.kind === 'destroyed';
  }

  #crashed(): void {
    // A second report, or one that arrives after `destroy`, emits nothing.
    if (this.#state.kind !== 'open') return;
    this.#state = { kind: 'crashed' };
    this.#bridge?.close();
    this.emit('render-process-gone', new ShellEvent(), { reason: 'crashed', exitCode: 5 });
  }

  destroy(): void {
    if (this.#state.kind === 'destroyed') return;
    // Set before anything is released, so listeners of 'destroyed' already find `isDestroyed` true
    // and a repeated call returns at once.
    this.#state = { kind: 'destroyed' };
    this.frames.main.detached = true;
    this.#bridge?.close();
    for (const session of this.#sessions) {
      // Events that the browser still sends no longer reach the handlers attached in `adopt` and
      // `#adoptFrame`.
      session.events.removeAllListeners();
      this.session.removePage(session);
    }
    // A page destroyed while it is still opening is closed as soon as its target arrives.
    this.target.then((target) => target.close()).catch(() => {});
    bury(this, ['id', 'session']);
    // This also rejects loads and screenshots that are still waiting.
    this.emit('destroyed');
  }

  #tell<T extends keyof Protocol.CommandParameters>(
    method: T,
    params?: Protocol.CommandParameters[T],
  ): void {
    // Commands given before the page has opened wait for it and then go out in the order of the
    // calls. If it never opens, they are dropped quietly.
    this.target.then(({ session }) => session.tell(method, params)).catch(() => {});
  }
}
