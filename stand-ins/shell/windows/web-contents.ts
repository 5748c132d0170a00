import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { PrintToPDFOptions, Rectangle } from 'electron';
import type { Protocol, Session } from '../chromium/connection';
import type { Target } from '../chromium/targets';
import { ipcMain } from '../ipc-main';
import {
  BRIDGE_WORLD,
  type FromPage,
  type KeyQuestion,
  POST_BINDING,
  RECEIVE_FUNCTION,
  type ToPage,
} from '../page/messages';
import { settings } from '../run';
import type { Session as ShellSession } from '../session';
import { ShellEvent, strict, strictEmitter } from '../strict';
import { type NativeImage, nativeImage } from '../system/native-image';
import { fromWire, toWire } from '../wire';
import { FrameTree, type WebFrameMain } from './frames';
import { Navigation } from './navigation';
import { installPageScripts, type PreloadOptions } from './page-scripts';
import { printSettings } from './print-settings';
import { answerRequests } from './requests';

export interface PageOptions extends PreloadOptions {
  session: ShellSession;
  /** Off for a page that only shows something. */
  javascript: boolean;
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

type State = { kind: 'open' } | { kind: 'crashed' } | { kind: 'destroyed' };

/** One page in Chromium, as the core sees it. */
export class WebContents extends strictEmitter('webContents') {
  static #lastId = 0;
  static readonly #all = new Map<number, WebContents>();

  static getAllWebContents(): WebContents[] {
    return [...WebContents.#all.values()];
  }

  static fromId(id: number): WebContents | undefined {
    return WebContents.#all.get(id);
  }

  readonly id = ++WebContents.#lastId;
  readonly session: ShellSession;
  readonly frames = new FrameTree();
  readonly #navigation = new Navigation(this, this.frames);
  readonly #options: PageOptions;
  readonly target: Promise<Target>;
  /** The frames whose bridge can be reached, by the id of its script world. */
  readonly #bridges = new Map<number, WebFrameMain>();
  #pageSession: Session | undefined;
  #state: State = { kind: 'open' };
  #windowOpenHandler: WindowOpenHandler | undefined;
  #devToolsOpen = false;

  constructor(options: PageOptions) {
    super();
    WebContents.#all.set(this.id, this);
    this.#options = options;
    this.session = options.session;
    this.target = options.openTarget(this);
    // Whoever needs the page meets the failure there.
    this.target.catch(() => {});
  }

  get mainFrame(): WebFrameMain {
    return this.frames.main;
  }

  /** Called once by the opener of the page, before the page may load anything. */
  adopt(session: Session, mainFrameId: string): void {
    this.#pageSession = session;
    this.frames.nameMain(mainFrameId);
    session.tell('Page.enable');
    session.tell('Runtime.enable');
    session.tell('Inspector.enable');
    if (!this.#options.javascript) {
      session.tell('Emulation.setScriptExecutionDisabled', { value: true });
    }
    installPageScripts(session, this.#options);
    this.session.addPage(session);
    answerRequests(this, session);
    this.#navigation.watch(session);
    this.#navigation.watchMainDocument(session);
    this.#watchScripts(session);
    session.on('Page.windowOpen', ({ url, windowName, windowFeatures }) =>
      this.#refuseWindow(url, windowName, windowFeatures),
    );
    session.tell('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      filter: [{ type: 'iframe' }],
    });
    session.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      if (targetInfo.type === 'iframe') this.#adoptFrame(session.connection.session(sessionId));
    });
    session.on('Inspector.targetCrashed', () => this.reportGone('crashed', 5));
  }

  /** A frame from another site runs in a process of its own, with a session of its own. */
  #adoptFrame(session: Session): void {
    session.tell('Page.enable');
    installPageScripts(session, { subFrames: false });
    this.session.interceptRequests(session);
    answerRequests(this, session);
    this.#navigation.watch(session);
    session.tell('Runtime.runIfWaitingForDebugger');
  }

  // The page's address and its loading

  async loadURL(url: string): Promise<void> {
    this.#navigation.begin();
    const loaded = new Promise<void>((resolve, reject) => {
      const settle = () => {
        this.off('did-finish-load', finish);
        this.off('did-navigate-in-page', finish);
        this.off('did-fail-load', fail);
        this.off('destroyed', finish);
      };
      const finish = () => {
        settle();
        resolve();
      };
      const fail = (_event: unknown, code: number, description: string, address: string) => {
        settle();
        const error = new Error(`${description} (${code}) loading '${address}'`);
        reject(Object.assign(error, { code: description, errno: code, url: address }));
      };
      this.on('did-finish-load', finish);
      this.on('did-navigate-in-page', finish);
      this.on('did-fail-load', fail);
      this.on('destroyed', finish);
    });
    // A caller that doesn't wait hears of the failure through the event.
    loaded.catch(() => {});
    const { session } = await this.target;
    session.send('Page.navigate', { url }).then(
      ({ errorText }) => errorText && this.#navigation.fail(errorText, url),
      () => {},
    );
    return loaded;
  }

  loadFile(
    path: string,
    options: { query?: Record<string, string>; search?: string; hash?: string } = {},
  ): Promise<void> {
    const url = pathToFileURL(resolve(settings.appDir, path));
    url.search = options.search ?? String(new URLSearchParams(options.query ?? {}));
    url.hash = options.hash ?? '';
    return this.loadURL(url.href);
  }

  reload(): void {
    this.#tell('Page.reload');
    if (this.#state.kind === 'crashed') this.#state = { kind: 'open' };
  }

  getURL(): string {
    return this.frames.main.url;
  }

  getTitle(): string {
    return this.#navigation.title;
  }

  noteTitle(title: string): void {
    if (title === this.#navigation.title) return;
    this.#navigation.title = title;
    this.emit('page-title-updated', new ShellEvent(), title, true);
  }

  isLoading(): boolean {
    return this.#navigation.loading;
  }

  isLoadingMainFrame(): boolean {
    return this.#navigation.loadingMainFrame;
  }

  /** Whether a document may load. What it may do is settled on the way. */
  admits(frame: WebFrameMain, url: string): boolean {
    if (!this.#navigation.allows(frame, url)) return false;
    const browser = this.#pageSession?.connection.browser;
    if (browser) this.session.settlePermissions(this, frame, url, browser);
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
    if (answer?.action !== 'deny') {
      console.error(`The stand-in shell opens no windows for pages, so it refused ${url}`);
    }
  }

  // Messages and scripts

  send(channel: string, ...args: unknown[]): void {
    const message: ToPage = { kind: 'event', channel, args: toWire(args) };
    for (const [world, frame] of this.#bridges) {
      if (frame === this.frames.main) this.#post(world, message);
    }
  }

  async executeJavaScript(code: string): Promise<unknown> {
    const { session } = await this.target;
    if (this.isLoadingMainFrame() || !this.getURL()) {
      await new Promise((resolve) => this.once('did-stop-loading', resolve));
    }
    const { result, exceptionDetails } = await session.send('Runtime.evaluate', {
      expression: code,
      awaitPromise: true,
      returnByValue: true,
      userGesture: true,
    });
    if (!exceptionDetails) return result.value;
    throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
  }

  #watchScripts(session: Session): void {
    session.on('Runtime.executionContextCreated', ({ context }) => {
      const frame = this.frames.find((context.auxData as { frameId?: string }).frameId);
      if (context.name === BRIDGE_WORLD && frame) this.#bridges.set(context.id, frame);
    });
    session.on('Runtime.executionContextDestroyed', ({ executionContextId }) =>
      this.#bridges.delete(executionContextId),
    );
    session.on('Runtime.executionContextsCleared', () => this.#bridges.clear());
    session.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      if (name === POST_BINDING) this.#receive(executionContextId, JSON.parse(payload) as FromPage);
    });
    session.on('Runtime.consoleAPICalled', ({ type, args, stackTrace }) => {
      const place = stackTrace?.callFrames[0];
      this.#logged(levelOf(type), args.map(describe).join(' '), place?.lineNumber, place?.url);
    });
    session.on('Runtime.exceptionThrown', ({ exceptionDetails: { exception, text, ...place } }) =>
      this.#logged(
        'error',
        `Uncaught ${exception?.description ?? text}`,
        place.lineNumber,
        place.url,
      ),
    );
  }

  #receive(world: number, message: FromPage): void {
    const frame = this.#bridges.get(world);
    if (!frame) return;
    const sender = { contents: this, frame: () => this.#bridges.get(world) ?? null };
    switch (message.kind) {
      case 'send':
        ipcMain.deliver(sender, message);
        return;
      case 'invoke':
        ipcMain.answer(sender, message.channel, message.args).then((outcome) => {
          const { id } = message;
          const reply: ToPage = outcome.ok
            ? { kind: 'reply', id, value: outcome.value }
            : { kind: 'refusal', id, message: outcome.message };
          this.#post(world, reply);
        });
        return;
      case 'context-menu':
        this.emit('context-menu', new ShellEvent(), fromWire(message.params));
        return;
      case 'preload-error':
        this.emit(
          'preload-error',
          new ShellEvent(),
          this.#options.preload,
          fromWire(message.error),
        );
    }
  }

  #post(world: number, message: ToPage): void {
    this.#pageSession?.tell('Runtime.callFunctionOn', {
      executionContextId: world,
      functionDeclaration: `function (text) { ${RECEIVE_FUNCTION}(text); }`,
      arguments: [{ value: JSON.stringify(message) }],
    });
  }

  #logged(
    level: 'info' | 'warning' | 'error' | 'debug',
    message: string,
    lineNumber = 0,
    sourceId = '',
  ) {
    const frame = this.frames.main;
    const details = { level, message, lineNumber: lineNumber + 1, sourceId, frame };
    const rank = ['debug', 'info', 'warning', 'error'].indexOf(level);
    this.emit('console-message', ShellEvent.with(details), rank, message, lineNumber + 1, sourceId);
  }

  swallowsKey(input: KeyQuestion): boolean {
    const event = new ShellEvent();
    this.emit('before-input-event', event, input);
    return event.defaultPrevented;
  }

  // Developer tools have no picture here, only the fact that they are open.

  openDevTools(): void {
    if (this.#devToolsOpen) return;
    this.#devToolsOpen = true;
    setImmediate(() => this.emit('devtools-opened'));
  }

  closeDevTools(): void {
    if (!this.#devToolsOpen) return;
    this.#devToolsOpen = false;
    setImmediate(() => this.emit('devtools-closed'));
  }

  isDevToolsOpened(): boolean {
    return this.#devToolsOpen;
  }

  // How the page looks

  preferColorScheme(scheme: 'light' | 'dark'): void {
    const features = [{ name: 'prefers-color-scheme', value: scheme }];
    this.#tell('Emulation.setEmulatedMedia', { features });
  }

  async screenshot(area?: Rectangle): Promise<Buffer> {
    const { session } = await this.target;
    const { data } = await session.send('Page.captureScreenshot', {
      optimizeForSpeed: true,
      ...(area ? { clip: { ...area, scale: 1 } } : {}),
    });
    return Buffer.from(data, 'base64');
  }

  async capturePage(area?: Rectangle): Promise<NativeImage> {
    return nativeImage.createFromBuffer(await this.screenshot(area));
  }

  async printToPDF(options: PrintToPDFOptions): Promise<Buffer> {
    const { session } = await this.target;
    const { data } = await session.send('Page.printToPDF', printSettings(options));
    return Buffer.from(data, 'base64');
  }

  resize(width: number, height: number): void {
    const size = { width, height, deviceScaleFactor: 0, mobile: false };
    this.#tell('Emulation.setDeviceMetricsOverride', size);
  }

  // The end of the page

  forcefullyCrashRenderer(): void {
    this.#tell('Page.crash');
  }

  isCrashed(): boolean {
    return this.#state.kind === 'crashed';
  }

  isDestroyed(): boolean {
    return this.#state.kind === 'destroyed';
  }

  reportGone(reason: string, exitCode: number): void {
    if (this.#state.kind !== 'open') return;
    this.#state = { kind: 'crashed' };
    this.#bridges.clear();
    this.emit('render-process-gone', new ShellEvent(), { reason, exitCode });
  }

  destroy(): void {
    if (this.#state.kind === 'destroyed') return;
    this.#state = { kind: 'destroyed' };
    WebContents.#all.delete(this.id);
    this.frames.main.detached = true;
    this.#bridges.clear();
    if (this.#pageSession) this.session.removePage(this.#pageSession);
    this.target.then((target) => target.close()).catch(() => {});
    this.emit('destroyed');
  }

  #tell<T extends keyof Protocol.CommandParameters>(
    method: T,
    params?: Protocol.CommandParameters[T],
  ): void {
    this.target.then(({ session }) => session.tell(method, params)).catch(() => {});
  }
}

function levelOf(type: string): 'info' | 'warning' | 'error' | 'debug' {
  if (type === 'error' || type === 'assert') return 'error';
  if (type === 'warning' || type === 'debug') return type;
  return 'info';
}

function describe({ value, description, type }: Protocol.Runtime.RemoteObject): string {
  return value === undefined ? (description ?? type) : String(value);
}

export const webContents = strict('webContents', {
  getAllWebContents: WebContents.getAllWebContents,
  fromId: WebContents.fromId,
});
